import { $ } from "./dom";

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

/** Takes the status line away before its time, when what it said no longer holds. */
export function hideToast(): void {
  clearTimeout(toastTimer);
  $("#toast")?.classList.remove("show");
}
