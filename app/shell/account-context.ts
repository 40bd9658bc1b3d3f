import { type Session, shell } from "./state";

/**
 * An asynchronous step that belongs to an account captures this pair before it waits, and drops its result
 * when the pair is no longer current. The session is compared by identity: edits of the signed-in account
 * keep the context, a new sign-in does not, even with equal content.
 */
export interface AccountContext {
  readonly generation: number;
  readonly session: Session | undefined;
}

let generation = 1;
let token = "";

export const accountGeneration = (): number => generation;

export const accountContext = (): AccountContext => ({ generation, session: shell.session });

export function currentAccountContext(context: AccountContext): boolean {
  return context.generation === generation && context.session === shell.session;
}

/** Signs an account in or out: from here on, every reply for the former account is stale. */
export function replaceSession(session: Session | undefined): void {
  generation += 1;
  shell.session = session;
}

/** Without the native shell, the sign-in token lives here and nowhere else; a reload forgets it. */
export const webAccessToken = {
  get: (): string => token,
  set: (value: string): void => {
    token = value;
  },
};

interface StaleAccountError extends Error {
  staleSession: true;
}

export function staleAccountError(): StaleAccountError {
  return Object.assign(new Error("Account changed; stale response discarded"), {
    staleSession: true as const,
  });
}

/** Whether a failure only says that the account changed meanwhile; who receives it returns quietly. */
export function isStaleSession(error: unknown): error is StaleAccountError {
  return error instanceof Error && (error as Partial<StaleAccountError>).staleSession === true;
}
