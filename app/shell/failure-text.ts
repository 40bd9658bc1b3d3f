import { tr } from "./i18n";

/** Whether a request ended because the network or the server could not be reached. */
export const isLostConnection = (error: unknown): boolean =>
  error instanceof TypeError && /fetch|network|load failed/i.test(error.message);

/** What the learner reads about a failure. The browser's own words for a lost connection are not for readers. */
export function failureText(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return isLostConnection(error)
    ? tr(
        "网络请求失败，请检查网络后重试。",
        "No connection. Check your network and try again.",
        "Sem conexão. Verifique a rede e tente de novo.",
        "Sem ligação. Verifique a rede e tente de novo.",
      )
    : message;
}
