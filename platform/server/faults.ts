import { RESPONSE_ALREADY_SENT } from "@hono/node-server/utils/response";
import type { Context, MiddlewareHandler } from "hono";
import type { ContentfulStatusCode } from "hono/utils/http-status";

/** "GET api/native/auth/session"; "*" stands for any text. Without a method, any method matches. */
export type RequestPattern = string;

export interface Held {
  /** Resolves when a request has been worked on and its reply waits here. */
  arrived: Promise<void>;
  /** Lets the waiting reply and all later ones go. */
  release(): void;
}

/** Misbehaviour that a test asks for. It exists only in the process of the server, never over HTTP. */
export interface Faults {
  /** The next replies (all, without `times`) leave this much later. */
  delay(pattern: RequestPattern, milliseconds: number, times?: number): void;
  /** Does the work, but keeps the replies until they are released. */
  hold(pattern: RequestPattern): Held;
  /** Answers with this failure; the request does nothing. */
  fail(pattern: RequestPattern, status: ContentfulStatusCode, message?: string, times?: number): void;
  /** Does the work, then cuts the connection: the reply is lost on its way. */
  lose(pattern: RequestPattern, times?: number): void;
  /** Cuts the connection before any work, as a server that is not there. */
  cut(pattern: RequestPattern, times?: number): void;
  /** Everything answers normally again. */
  clear(): void;
}

interface Fault {
  matches: RegExp;
  left: number;
  before?(c: Context): Response;
  after?(c: Context): Promise<Response | undefined>;
}

export function createFaults(): Faults & { middleware: MiddlewareHandler } {
  let faults: Fault[] = [];
  let held: Held[] = [];

  function add(pattern: RequestPattern, left: number, parts: Omit<Fault, "matches" | "left">): void {
    faults.push({ matches: patternExpression(pattern), left, ...parts });
  }

  return {
    delay(pattern, milliseconds, times = Number.POSITIVE_INFINITY) {
      add(pattern, times, {
        async after() {
          await new Promise((resolve) => setTimeout(resolve, milliseconds));
          return undefined;
        },
      });
    },
    hold(pattern) {
      const reached = signal();
      const released = signal();
      add(pattern, Number.POSITIVE_INFINITY, {
        async after() {
          reached.give();
          await released.given;
          return undefined;
        },
      });
      const hold = { arrived: reached.given, release: released.give };
      held.push(hold);
      return hold;
    },
    fail(pattern, status, message = "The server is out of order", times = Number.POSITIVE_INFINITY) {
      add(pattern, times, { before: (c) => c.json({ error: message }, status) });
    },
    lose(pattern, times = Number.POSITIVE_INFINITY) {
      add(pattern, times, { after: async (c) => cutConnection(c) });
    },
    cut(pattern, times = Number.POSITIVE_INFINITY) {
      add(pattern, times, { before: cutConnection });
    },
    clear() {
      faults = [];
      for (const hold of held) hold.release();
      held = [];
    },
    async middleware(c, next) {
      const request = `${c.req.method} ${c.req.path.slice(1)}`;
      const fault = faults.find((candidate) => candidate.left > 0 && candidate.matches.test(request));
      if (!fault) return next();
      fault.left -= 1;
      if (fault.before) return fault.before(c);
      await next();
      const response = await fault.after?.(c);
      if (response) c.res = response;
    },
  };
}

function cutConnection(c: Context): Response {
  c.env.outgoing.destroy();
  return RESPONSE_ALREADY_SENT;
}

function patternExpression(pattern: RequestPattern): RegExp {
  const text = pattern.replace(/[.+?^${}()|[\]\\]/g, "\\$&").replaceAll("*", ".*");
  return new RegExp(/^[A-Z]+ /.test(pattern) ? `^${text}$` : `^[A-Z]+ ${text}$`);
}

function signal(): { given: Promise<void>; give(): void } {
  let give = () => {};
  const given = new Promise<void>((resolve) => {
    give = resolve;
  });
  return { given, give };
}
