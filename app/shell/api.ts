/*
 * Sends requests through the native shell where it offers that, and by fetch otherwise; both ways
 * resolve with the parsed body of a successful reply. A bridged request waits in a map under its
 * ID until the shell answers, the timeout fires or the bridge call throws, and whichever comes
 * first removes the entry. Both ways capture the account before they wait and refuse an
 * authenticated reply once that account is no longer current. Only after this check can a 401 end
 * the session.
 */
import {
  type AccountContext,
  accountContext,
  currentAccountContext,
  staleAccountError,
  webAccessToken,
} from "./account-context";
import {
  ApiError,
  bridgeFailureMessage,
  isSuccess,
  isUntrustedCertificate,
  parseBody,
  webFailureMessage,
} from "./api-reply";
import { accountPort } from "./connections";
import { pageLanguage, tr } from "./i18n";
import { type AndroidBridge, NATIVE } from "./native";
import { API_BASE } from "./settings";
import { shell } from "./state";
import { id } from "./text";

export { ApiError } from "./api-reply";

interface ApiOptions {
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  body?: unknown;
  /** Sends the sign-in token along. A 401 then ends the session. */
  auth?: boolean;
}

const BRIDGE_TIMEOUT_MS = 125_000;

interface PendingRequest {
  resolve(body: unknown): void;
  reject(error: Error): void;
  authenticated: boolean;
  /**
   * The account at the time of sending, compared with the current one when the answer arrives.
   */
  context: AccountContext;
  timer: ReturnType<typeof setTimeout>;
}

const pendingApi = new Map<string, PendingRequest>();

/** The one call of the app's server. Resolves with the parsed body of a successful reply. */
export function api<T = unknown>(path: string, options: ApiOptions = {}): Promise<T> {
  const bridge = NATIVE;
  // The cast is the caller's claim about the reply; nothing here checks the body against T.
  return (
    bridge?.apiRequest ? requestThroughBridge(bridge, path, options) : requestOverHTTP(path, options)
  ) as Promise<T>;
}

/**
 * Nothing is reported when nobody is signed in any more, as when several refused requests come
 * back after one another.
 */
function endSession(authenticated: boolean, status: number, message: string): void {
  if (status === 401 && authenticated && shell.session) accountPort.sessionExpired(message);
}

function requestThroughBridge(bridge: AndroidBridge, path: string, options: ApiOptions): Promise<unknown> {
  const { method = "GET", body, auth = false } = options;
  return new Promise((resolve, reject) => {
    const requestId = id();
    const timer = setTimeout(() => {
      // Deleting returns false when the request is already settled, and then the timeout has
      // nothing to do.
      if (!pendingApi.delete(requestId)) return;
      const message = tr("请求超时", "Request timed out", "A solicitação expirou", "O pedido expirou");
      // Named, since callers treat it like a lost connection.
      reject(Object.assign(new Error(message), { name: "TimeoutError" }));
    }, BRIDGE_TIMEOUT_MS);
    // Registered before the bridge is called, so that an answer given during the call already
    // finds its entry.
    pendingApi.set(requestId, { resolve, reject, authenticated: auth, context: accountContext(), timer });
    try {
      // The bridge takes text, so an absent body travels as an empty string, while a null body is
      // sent as the JSON text "null".
      bridge.apiRequest?.(requestId, path, method, body === undefined ? "" : JSON.stringify(body), auth);
    } catch (error) {
      // Without this cleanup the timer and the entry would stay for the full 125 seconds after a
      // call that has already failed.
      clearTimeout(timer);
      pendingApi.delete(requestId);
      reject(error as Error);
    }
  });
}

/** The native shell's answer to a bridged request. Unknown, answered and timed-out requests are ignored. */
export function resolveApi(requestId: string, status: number, rawBody: string): void {
  const pending = pendingApi.get(requestId);
  if (!pending) return;
  // Removed before it is settled, so a second answer with the same ID is ignored.
  pendingApi.delete(requestId);
  clearTimeout(pending.timer);
  // Requests sent without authentication skip this check and finish even after the account has
  // changed.
  if (pending.authenticated && !currentAccountContext(pending.context)) {
    pending.reject(staleAccountError());
    return;
  }
  const body = parseBody(rawBody);
  if (isSuccess(status)) {
    pending.resolve(body);
    return;
  }
  const message = bridgeFailureMessage(
    body,
    rawBody,
    tr("网络请求失败", "Network request failed", "Falha na solicitação de rede", "Falha no pedido de rede"),
  );
  const shown = isUntrustedCertificate(status, message)
    ? tr(
        "无法验证安全连接，请尝试切换网络后重试。",
        "Could not verify a secure connection. Try switching networks and try again.",
        "Não foi possível verificar uma conexão segura. Troque de rede e tente novamente.",
        "Não foi possível verificar uma ligação segura. Mude de rede e tente novamente.",
      )
    : message;
  pending.reject(new ApiError(shown, status, body));
  // Rejecting only queues the caller's handlers, so the end of the session is reported before they
  // run. It gets the message as received, not the certificate advice.
  endSession(pending.authenticated, status, message);
}

async function requestOverHTTP(path: string, options: ApiOptions): Promise<unknown> {
  const { method = "GET", body, auth = false } = options;
  const context = accountContext();
  // The server words its refusals for the learner, so it is told the app's language.
  const headers: Record<string, string> = { Accept: "application/json", "Accept-Language": pageLanguage() };
  if (body !== undefined) headers["Content-Type"] = "application/json";
  if (auth && webAccessToken.get()) headers.Authorization = `Bearer ${webAccessToken.get()}`;
  // The path is appended to the base as it is, so a leading slash is dropped: "/api/x" and "api/x"
  // reach the same address.
  const response = await fetch(API_BASE + path.replace(/^\//, ""), {
    method,
    headers,
    ...(body === undefined ? {} : { body: JSON.stringify(body) }),
  });
  const rawBody = await response.text();
  // Checked after the body has been read, since the account can change during either of the two
  // waits.
  if (auth && !currentAccountContext(context)) throw staleAccountError();
  const parsed = parseBody(rawBody);
  if (isSuccess(response.status)) return parsed;
  const message = webFailureMessage(parsed, rawBody, response.status);
  endSession(auth, response.status, message);
  throw new ApiError(message, response.status);
}
