import type { AndroidBridge } from "../../app/shell/native";

/**
 * What every family of operations gets. As in the native shell, an answer reaches the page through
 * `VeltranaNative` and always in a later task, never inside the call that asked for it.
 */
export interface Shell {
  answer(callback: string, ...values: unknown[]): void;
  settings: { apiBase: string };
}

export type Operations = Partial<AndroidBridge>;

/** Misbehaviour chosen for a page before it loads, or later through `window.__bridge`. */
export interface BridgeFaults {
  /** Operations that this shell lacks. */
  without?: (keyof AndroidBridge)[];
  /** Operations that throw. */
  broken?: (keyof AndroidBridge)[];
  /** Callbacks of `VeltranaNative` whose answers wait for `release`. */
  held?: string[];
}

/** The test's handle on the bridge. The page itself never uses it. */
export interface BridgeHandle {
  remove(...names: (keyof AndroidBridge)[]): void;
  break(...names: (keyof AndroidBridge)[]): void;
  /** Puts removed and broken operations back. */
  repair(): void;
  hold(...callbacks: string[]): void;
  /** Sends the held answers of these callbacks (of all, without a name) and holds no more. */
  release(...callbacks: string[]): void;
  /** Sends an answer that nobody asked for, or one for the second time. */
  answer(callback: string, ...values: unknown[]): void;
  /** Every call that the page made. */
  calls: { name: string; values: unknown[] }[];
}

type Callbacks = Record<string, ((...values: unknown[]) => unknown) | undefined>;

export function createShell(apiBase: string): {
  shell: Shell;
  registerOperations(operations: Operations): void;
  bridge: Operations;
  handle: BridgeHandle;
} {
  const whole: Operations = {};
  const bridge: Operations = {};
  const calls: BridgeHandle["calls"] = [];
  const waiting: { callback: string; values: unknown[] }[] = [];
  const held = new Set<string>();

  function answer(callback: string, ...values: unknown[]): void {
    if (held.has(callback)) waiting.push({ callback, values });
    else
      setTimeout(() => {
        const page = (window as { VeltranaNative?: Callbacks }).VeltranaNative;
        page?.[callback]?.(...values);
      });
  }

  const handle: BridgeHandle = {
    remove(...names) {
      for (const name of names) delete bridge[name];
    },
    break(...names) {
      for (const name of names)
        Object.assign(bridge, {
          [name]: () => {
            throw new Error(`${name} is out of order`);
          },
        });
    },
    repair: () => void Object.assign(bridge, whole),
    hold(...callbacks) {
      for (const callback of callbacks) held.add(callback);
    },
    release(...callbacks) {
      const names = new Set(callbacks.length ? callbacks : held);
      for (const name of names) held.delete(name);
      const ready = waiting.filter(({ callback }) => names.has(callback));
      waiting.splice(0, waiting.length, ...waiting.filter(({ callback }) => !names.has(callback)));
      for (const { callback, values } of ready) answer(callback, ...values);
    },
    answer,
    calls,
  };

  return {
    shell: { answer, settings: { apiBase } },
    registerOperations(operations) {
      for (const [name, operation] of Object.entries(operations) as [
        string,
        (...values: never[]) => unknown,
      ][])
        Object.assign(whole, {
          [name]: (...values: never[]) => {
            calls.push({ name, values });
            return operation(...values);
          },
        });
      Object.assign(bridge, whole);
    },
    bridge,
    handle,
  };
}
