import { $ } from "../shell/dom";
import { tr } from "../shell/i18n";
import { showToast } from "../shell/toast";

/** Writes into an error line; an empty message clears it. */
export function writeError(line: HTMLElement, message: string): void {
  line.textContent = message;
  line.classList.toggle("show", message !== "");
}

/** Shows a failed sign-in on the open sheet, else as a toast. */
export function showAuthError(message: string): void {
  const text =
    message ||
    tr(
      "登录失败，请重试",
      "Sign-in failed. Try again.",
      "Não foi possível entrar. Tente de novo.",
      "Não foi possível iniciar sessão. Tente de novo.",
    );
  const line = $("#auth-error-home") ?? $(".auth-error");
  if (line) writeError(line, text);
  else showToast(text);
}
