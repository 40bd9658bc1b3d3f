/*
 * Assembles the HTTP server: it creates the store, clock, faults, accounts and files, puts them
 * into one platform object and hands that to the function that registers each family of routes.
 * Every request passes CORS, then the faults, then the saving step, then the routes, in the order
 * of registration. Refusals thrown anywhere below become JSON replies in the error handler. The
 * server listens only after all routes stand and the store has been saved once. The caller gets
 * the same objects that the routes use, so a test can read or change the server's state directly.
 */
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { createAdaptorServer } from "@hono/node-server";
import { Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { cors } from "hono/cors";
import { HTTPException } from "hono/http-exception";
import { registerAccountState } from "./account-state";
import { type Accounts, createAccounts } from "./accounts";
import { registerContentReports } from "./accounts-reports";
import { registerSignIn } from "./accounts-sign-in";
import { registerAnalytics } from "./analytics";
import { registerCatalog } from "./catalog";
import { type Clock, createClock } from "./clock";
import { createFaults, type Faults } from "./faults";
import { createFiles, type Files } from "./files";
import { registerLegalPages } from "./legal";
import { registerLexemes } from "./lexemes";
import { builtPage, type PageOptions, type PageSource } from "./page";
import type { Platform } from "./platform";
import { refuse } from "./replies";
import { openStore, type Store } from "./store";
import { registerWords } from "./words";

export interface ServerOptions {
  /** 0, the default, takes any free port. */
  port?: number;
  dataDir: string;
  /** Where the page comes from; without it, from the built files of the folder dist. */
  page?: (options: PageOptions, server: Server) => Promise<PageSource>;
  log?: (line: string) => void;
}

export interface PlatformServer {
  /** Such as "http://127.0.0.1:4173". */
  origin: string;
  accounts: Accounts;
  store: Store;
  files: Files;
  clock: Clock;
  faults: Faults;
  /** What the server logged so far. */
  lines: string[];
  close(): Promise<void>;
}

/**
 * 8 * 1024 * 1024 is 8,388,608 bytes; a larger body sent to an address under /api/ gets 413 before
 * its route runs.
 */
const JSON_LIMIT = 8 * 1024 * 1024;

/** Starts the app's server for one machine: it can be reached from this machine alone. */
export async function createServer(options: ServerOptions): Promise<PlatformServer> {
  const app = new Hono();
  const server = createAdaptorServer({ fetch: app.fetch }) as Server;
  // A function, because with port 0 the number is known only once the server listens; before that
  // address() gives null and this call would throw.
  const origin = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const store = openStore(options.dataDir);
  const clock = createClock();
  const faults = createFaults();
  const lines: string[] = [];

  app.use(cors({ origin: "*", exposeHeaders: ["Content-Range", "Content-Length", "ETag"] }));
  app.use(faults.middleware);
  app.use(async (c, next) => {
    // Hono turns a handler's exception into a reply inside next(), so the code after it, and with
    // it the save, runs for failed requests too.
    await next();
    // A reply that says "done" leaves only when what it reports is on the disk.
    if (!["GET", "HEAD", "OPTIONS"].includes(c.req.method)) store.save();
  });
  app.use(
    "/api/*",
    bodyLimit({ maxSize: JSON_LIMIT, onError: () => refuse(413, "The request is too large") }),
  );
  app.notFound((c) => c.json({ error: "There is nothing at this address" }, 404));
  app.onError((error, c) => {
    // refuse() throws this kind, whose message is meant for the caller. Other errors go to the log
    // with their stack, and the caller learns only that something failed.
    if (error instanceof HTTPException) return c.json({ error: error.message }, error.status);
    log(`${c.req.method} ${c.req.path} failed: ${error.stack ?? error}`);
    return c.json({ error: "The server has made a mistake; see its log" }, 500);
  });

  const log = (line: string) => {
    lines.push(line);
    options.log?.(line);
  };
  const accounts = createAccounts(store);
  const files = createFiles({ app, store, clock, dataDir: options.dataDir, origin });
  const platform: Platform = {
    app,
    store,
    files,
    clock,
    origin,
    accounts,
    log,
    findSession: accounts.find,
    // refuse() never returns, so the result is always an account.
    requireSession: (c) => accounts.find(c) ?? refuse(401, accounts.refusal(c)),
    requireReviewer(c) {
      const account = platform.requireSession(c);
      return account.role === "learner" ? refuse(403, "Only reviewers may do this") : account;
    },
  };

  registerSignIn(platform);
  registerAccountState(platform);
  registerContentReports(platform);
  registerAnalytics(platform);
  registerCatalog(platform);
  registerWords(platform);
  registerLexemes(platform);
  registerLegalPages(platform);
  store.save();

  const pageOptions: PageOptions = { settings: () => ({ mediaHost: "127.0.0.1" }) };
  // Must follow the API routes and precede "*": an unknown API address then gets the JSON 404 and
  // not the page.
  app.all("/api/*", (c) => c.notFound());
  app.get("*", options.page ? await options.page(pageOptions, server) : builtPage("dist", pageOptions));

  await new Promise<void>((resolve, reject) => {
    // A port already in use is reported as this event, which makes createServer reject.
    server.once("error", reject);
    server.listen(options.port ?? 0, "127.0.0.1", resolve);
  });
  return {
    origin: origin(),
    accounts,
    store,
    files,
    clock,
    faults,
    lines,
    async close() {
      faults.clear();
      // Connections kept alive by clients would otherwise hold up the close below.
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
