import type { Browser } from "playwright-core";
import type { PlatformServer } from "../../platform/server";

/** Measures one thing against the built app and gives the lines to print. */
export type Benchmark = (given: { server: PlatformServer; browser: Browser }) => Promise<string[]>;

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = Math.floor(sorted.length / 2);
  const upper = sorted[middle] ?? Number.NaN;
  return sorted.length % 2 ? upper : (upper + (sorted[middle - 1] ?? Number.NaN)) / 2;
}

export const milliseconds = (value: number): string => `${value.toFixed(1)} ms`;
export const kilobytes = (bytes: number): string => `${(bytes / 1024).toFixed(1)} KB`;
