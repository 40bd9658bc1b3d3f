import { isStaleSession } from "./account-context";
import { $ } from "./dom";
import { failureText } from "./failure-text";

const VISIBLE_MS = 2800;
let toastTimer: ReturnType<typeof setTimeout> | undefined;

/** Shows one status line. A new message replaces the old one and starts its time anew. */
export function showToast(message: string): void {
  const toast = $("#toast");
  if (!toast) return;
  toast.textContent = message;
  toast.classList.add("show");
  clearTimeout(toastTimer);
  toastTimer = setTimeout(() => toast.classList.remove("show"), VISIBLE_MS);
}

/** Tells the learner why something failed, unless the account changed meanwhile: then nobody waits for it. */
export function showFailure(error: unknown): void {
  if (!isStaleSession(error)) showToast(failureText(error));
}

/** Takes the status line away before its time, when what it said no longer holds. */
export function hideToast(): void {
  clearTimeout(toastTimer);
  $("#toast")?.classList.remove("show");
}
