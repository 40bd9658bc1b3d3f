import { isRecord } from "../shared/is-record";

/** A completed request that failed. */
export class ApiError extends Error {
  override readonly name = "ApiError";
  constructor(
    message: string,
    /** The HTTP status, or 0 when the shell could not complete the request. */
    readonly status: number,
    /** Through the native shell, the parsed body. */
    readonly data?: unknown,
  ) {
    super(message);
  }
}

export const isSuccess = (status: number): boolean => status >= 200 && status <= 299;

/** The JSON value of a body, the raw text when it is not JSON, nothing when it is empty. */
export function parseBody(rawBody: string): unknown {
  if (!rawBody) return undefined;
  try {
    return JSON.parse(rawBody);
  } catch {
    return rawBody;
  }
}

function field(body: unknown, name: string): string {
  const value = isRecord(body) && body[name];
  return value ? String(value) : "";
}

export function bridgeFailureMessage(body: unknown, rawBody: string, fallback: string): string {
  return field(body, "error") || field(body, "message") || rawBody || fallback;
}

export function webFailureMessage(body: unknown, rawBody: string, status: number): string {
  return field(body, "error") || rawBody || `HTTP ${status}`;
}

/** Whether the shell refused the connection because it does not trust the server's certificate. */
export function isUntrustedCertificate(status: number, message: string): boolean {
  if (status !== 0) return false;
  return (
    message === "API_CERTIFICATE_UNTRUSTED" ||
    /CertPathValidatorException|Trust anchor for certification path not found/i.test(message)
  );
}
