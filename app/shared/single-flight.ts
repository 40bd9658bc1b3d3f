/** Joins the work that runs under a key, or starts it. */
export function joinOrStart<T>(
  running: Map<string, Promise<T>>,
  key: string,
  start: () => Promise<T>,
): Promise<T> {
  const joined = running.get(key);
  if (joined) return joined;
  const work = start().finally(() => running.delete(key));
  running.set(key, work);
  return work;
}
