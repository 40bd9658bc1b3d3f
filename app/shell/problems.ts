/** Reports a failure that nobody waits for: to the console and the page's error event, never to the learner. */
export function reportProblem(error: unknown): void {
  if (typeof globalThis.reportError === "function") globalThis.reportError(error);
  else console.error(error);
}

/** Runs a step whose failure must not stop the steps after it. */
export function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    reportProblem(error);
  }
}

/** Work that was overtaken by newer work ends with this error; who receives it returns quietly. */
export function isAbort(error: unknown): boolean {
  return error instanceof Error && error.name === "AbortError";
}

export function abortError(): Error {
  const error = new Error("CANCELLED");
  error.name = "AbortError";
  return error;
}
