import { isStaleSession } from "../account-context";
import { isAbort, reportProblem } from "../problems";

/** Runs what an area does on an event. What newer work or another account has overtaken ends quietly. */
export async function runHandler(act: () => void | Promise<void>): Promise<void> {
  try {
    await act();
  } catch (error) {
    if (!isStaleSession(error) && !isAbort(error)) reportProblem(error);
  }
}
