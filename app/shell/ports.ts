/**
 * A port lets an area call functions that a later area provides. The caller's area declares it with harmless
 * defaults and calls it like any object; the later area connects the real functions at start-up.
 */
const connected = new WeakMap<object, Set<PropertyKey>>();

export function definePort<T extends object>(defaults: T): T {
  const port = { ...defaults };
  connected.set(port, new Set());
  return port;
}

export function connectPort<T extends object>(port: T, functions: Partial<T>): void {
  const taken = connected.get(port);
  if (!taken) throw new Error("connectPort needs an object made by definePort");
  for (const name of Object.keys(functions)) {
    if (taken.has(name)) throw new Error(`The port function "${name}" is connected twice`);
    taken.add(name);
  }
  Object.assign(port, functions);
}
