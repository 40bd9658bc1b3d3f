import type { Context } from "hono";
import { HTTPException } from "hono/http-exception";
import type { ContentfulStatusCode } from "hono/utils/http-status";
import { isRecord } from "../../app/shared/is-record";

/** Ends the request with {error: message}, which the page shows as it stands. */
export function refuse(status: ContentfulStatusCode, message: string): never {
  throw new HTTPException(status, { message });
}

/** The request's body as a JSON record; its members are still unchecked. */
export async function readRecord(c: Context): Promise<Record<string, unknown>> {
  let value: unknown;
  try {
    value = await c.req.json();
  } catch (error) {
    if (error instanceof SyntaxError) refuse(400, "The request is not valid JSON");
    throw error;
  }
  return isRecord(value) ? value : refuse(400, "The request must be a JSON record");
}

/** A text member of a record, trimmed; "" when it is missing or no text. */
export function textOf(record: Record<string, unknown>, name: string): string {
  const value = record[name];
  return typeof value === "string" ? value.trim() : "";
}
