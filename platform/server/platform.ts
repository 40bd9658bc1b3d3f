import type { Context, Hono } from "hono";
import type { Account, Accounts } from "./accounts";
import type { Clock } from "./clock";
import type { Files } from "./files";
import type { Store } from "./store";

/** What each family of endpoints gets to register its routes and do its work. */
export interface Platform {
  app: Hono;
  store: Store;
  files: Files;
  clock: Clock;
  accounts: Accounts;
  /** A line for whoever runs the server; codes "sent by e-mail" appear here. */
  log(line: string): void;
  /** The server's own address, without a slash at the end. */
  origin(): string;
  /** The account whose token the request carries, if any: for what guests may do too. */
  findSession(c: Context): Account | undefined;
  /** The account whose token the request carries; without one the request ends with 401. */
  requireSession(c: Context): Account;
  /** The same for an account that may review; any other account gets 403. */
  requireReviewer(c: Context): Account;
}
