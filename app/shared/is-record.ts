/** Whether a value from a store, a message or a request is a record. Its members are still unchecked. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);
