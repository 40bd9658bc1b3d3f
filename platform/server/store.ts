import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * The server's whole state: one record in memory with a section for each family of endpoints, saved as one
 * file. The server saves after every request that may have changed something, before its answer leaves.
 */
export interface Store {
  /** The live record of one family. Change it in place; members missing in an older file get their default. */
  section<T extends object>(name: string, defaults: T): T;
  /** Writes the state when it differs from the file. Only work outside a request needs to call it. */
  save(): void;
}

export function openStore(dataDir: string): Store {
  mkdirSync(dataDir, { recursive: true });
  const file = join(dataDir, "state.json");
  let saved = readState(file);
  const state = JSON.parse(saved) as Record<string, object>;
  return {
    section<T extends object>(name: string, defaults: T): T {
      const section = state[name] ?? {};
      state[name] = Object.assign(section, { ...defaults, ...section });
      return section as T;
    },
    save() {
      const text = JSON.stringify(state);
      if (text === saved) return;
      // A crash while writing leaves the former file whole.
      writeFileSync(`${file}.new`, text, { flush: true, mode: 0o600 });
      renameSync(`${file}.new`, file);
      saved = text;
    },
  };
}

function readState(file: string): string {
  try {
    return readFileSync(file, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return "{}";
    throw error;
  }
}
