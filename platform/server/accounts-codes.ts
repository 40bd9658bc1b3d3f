import { randomInt, timingSafeEqual } from "node:crypto";
import type { Clock } from "./clock";

export type CodePurpose = "register" | "reset" | "bind";

const MINUTE_MS = 60_000;
export const RESEND_SECONDS = 60;
const LIFETIME_MS = 10 * MINUTE_MS;
const WRONG_TRIES = 5;
const CODES_PER_HOUR = 6;

interface SentCode {
  code: string;
  sentAt: number;
  triesLeft: number;
}

export interface Codes {
  /** A new code for an e-mail, or why it has to wait. */
  draw(purpose: CodePurpose, email: string): { code: string } | { refused: "codeTooSoon" | "tooManyCodes" };
  /** Uses a code up when it is right; otherwise says what is wrong with it. */
  use(purpose: CodePurpose, email: string, code: string): "wrongCode" | "deadCode" | undefined;
}

/** The codes that prove an e-mail. They live in memory: a restart of the server makes all of them void. */
export function createCodes(clock: Clock): Codes {
  const sent = new Map<string, SentCode>();
  const times = new Map<string, number[]>();

  return {
    draw(purpose, email) {
      const now = clock.now();
      const recent = (times.get(email) ?? []).filter((time) => time > now - 60 * MINUTE_MS);
      const last = sent.get(`${purpose} ${email}`);
      if (last && last.sentAt > now - RESEND_SECONDS * 1000) return { refused: "codeTooSoon" };
      if (recent.length >= CODES_PER_HOUR) return { refused: "tooManyCodes" };
      times.set(email, [...recent, now]);
      const code = String(randomInt(1_000_000)).padStart(6, "0");
      sent.set(`${purpose} ${email}`, { code, sentAt: now, triesLeft: WRONG_TRIES });
      return { code };
    },
    use(purpose, email, given) {
      const key = `${purpose} ${email}`;
      const known = sent.get(key);
      if (!known || known.triesLeft === 0 || known.sentAt + LIFETIME_MS <= clock.now()) return "deadCode";
      if (!/^\d{6}$/.test(given) || !timingSafeEqual(Buffer.from(given), Buffer.from(known.code))) {
        known.triesLeft -= 1;
        return known.triesLeft === 0 ? "deadCode" : "wrongCode";
      }
      sent.delete(key);
      return undefined;
    },
  };
}
