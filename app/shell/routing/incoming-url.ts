import { mediaPort } from "../connections";
import { tr } from "../i18n";
import { showToast } from "../toast";

/** How long after starting an authorization its return may bring a text of its own. */
const AUTHORIZATION_MS = 15 * 60_000;
let authorizationStartedAt = Number.NEGATIVE_INFINITY;

/** To be called when the page sends the learner to the network drive's authorization page. */
export function expectAuthorizationReturn(now = Date.now()): void {
  authorizationStartedAt = now;
}

/** The text that an authorization brought back ("" for none); undefined for every other address. */
export function authorizationMessage(value: string): string | undefined {
  let url: URL;
  try {
    url = new URL(value);
  } catch {
    return undefined;
  }
  // Older web views leave the host of an app's own scheme empty, so it is read from the text.
  const host = /^[^:]+:\/\/([^/?#]*)/.exec(value.trim())?.[1]?.toLowerCase();
  if (url.protocol.toLowerCase() !== "veltrana:" || host !== "baidu") return undefined;
  return url.searchParams.get("message") ?? "";
}

/** An address of the app's own scheme, which any page or app on the device may open. */
export function handleIncomingURL(value: string): void {
  const message = authorizationMessage(value);
  if (message === undefined) return;
  const isExpected = Date.now() - authorizationStartedAt < AUTHORIZATION_MS;
  authorizationStartedAt = Number.NEGATIVE_INFINITY;
  showToast(
    (isExpected && message) ||
      tr(
        "百度网盘授权已返回，请刷新资源",
        "Baidu authorization returned; refresh resources",
        "A autorização do Baidu voltou; atualize os recursos",
        "A autorização do Baidu regressou; atualize os recursos",
      ),
  );
  mediaPort.refreshCatalog(true);
}
