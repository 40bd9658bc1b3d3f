import { assembly } from "../assembly";

/** Closes the topmost open layer. False when nothing is open: the native shell then handles Back itself. */
export function systemBack(): boolean {
  const layer = assembly().layers.find((candidate) => candidate.isOpen());
  layer?.close();
  return layer !== undefined;
}
