import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BrowserContext, type CDPSession, chromium, type Page } from "playwright-core";
import { inject, onTestFinished } from "vitest";
import type { BridgeFaults } from "../../platform/bridge/shell";
import { createServer, type PlatformServer } from "../../platform/server";
import type { Role } from "../../platform/server/accounts";
import { createTouch, type Touch } from "./touch";

export interface AppOptions {
  /** "phone" is 390×844, "tablet" 820×1180. */
  size?: "phone" | "tablet" | { width: number; height: number };
  /** Device pixels for each pixel of the page. */
  scale?: number;
  language?: "chinese" | "english" | "portugueseBR" | "portuguesePT";
  /** false for the plain browser; a record takes single operations out of the bridge or holds its answers. */
  bridge?: boolean | BridgeFaults;
  /**
   * Signed in as a new account of this role, or as an existing account of the server, by its e-mail. Without the
   * bridge no sign-in outlives a page, so a new account signs in through the form.
   */
  account?: Role | { email: string };
  /** Local storage before the first start; texts stand as they are, other values as JSON. */
  storage?: Record<string, unknown>;
  /** The server of another app, for a second device. */
  server?: PlatformServer;
  /** Work on the server before the page opens, such as faults or accounts. */
  before?: (server: PlatformServer, context: BrowserContext) => unknown;
  /** Address after the server's own, such as "?design". */
  path?: string;
}

export interface App {
  page: Page;
  context: BrowserContext;
  server: PlatformServer;
  touch: Touch;
  /** Presses the shell's Back key; false when the page had nothing to close. */
  back(): Promise<boolean>;
  /** Types with an input method into the focused field: each text replaces the one before, then the last is entered. */
  compose(...texts: string[]): Promise<void>;
  /** Writes .data/pictures/NAME.png. */
  screenshot(name: string): Promise<void>;
  /** Errors of the page so far. What is still in the list at the end fails the test. */
  errors: string[];
}

const sizes = { phone: { width: 390, height: 844 }, tablet: { width: 820, height: 1180 } };
let browser: ReturnType<typeof chromium.connect> | undefined;

/** Opens the app as a learner would, on a server with data of its own. Everything ends with the test. */
export async function openApp(options: AppOptions = {}): Promise<App> {
  const { size = "phone", bridge = true } = options;
  const server = options.server ?? (await startServer());
  browser ??= chromium.connect(inject("chromium"));
  const email = options.account && accountEmail(server, options.account);
  const account = email && bridge ? signIn(server, email) : undefined;

  const storage: Record<string, unknown> = {
    "veltrana.language": options.language,
    "veltrana.session": account?.session,
    ...options.storage,
  };
  const context = await (await browser).newContext({
    viewport: typeof size === "string" ? sizes[size] : size,
    deviceScaleFactor: options.scale ?? 1,
    isMobile: true,
    hasTouch: true,
    locale: "zh-CN",
    storageState: {
      cookies: account ? [secureCookie(server, account.token)] : [],
      origins: [
        {
          origin: server.origin,
          localStorage: Object.entries(storage)
            .filter(([, value]) => value !== undefined)
            .map(([name, value]) => ({
              name,
              value: typeof value === "string" ? value : JSON.stringify(value),
            })),
        },
      ],
    },
  });
  // Shorter than a test's own limit, so that the step which waits in vain is named.
  context.setDefaultTimeout(20_000);
  const errors: string[] = [];
  onTestFinished(async () => {
    await context.close();
    if (errors.length) throw new Error(`The page reported errors:\n${errors.join("\n")}`);
  });

  if (typeof bridge === "object")
    await context.addInitScript((faults) => {
      window.__bridgeFaults = faults;
    }, bridge);
  await options.before?.(server, context);
  const page = await context.newPage();
  page.on("pageerror", (error) => errors.push(error.stack ?? String(error)));
  await page.goto(`${server.origin}/${addressEnd(options.path, bridge)}`);
  if (email && !bridge) await signInByForm(page, email);
  const session = await context.newCDPSession(page);

  return {
    page,
    context,
    server,
    errors,
    touch: createTouch(session),
    back: () => page.evaluate(() => (window as unknown as BackKey).VeltranaNative.systemBack()),
    compose: (...texts) => compose(session, texts),
    screenshot: async (name) => void (await page.screenshot({ path: `.data/pictures/${name}.png` })),
  };
}

interface BackKey {
  VeltranaNative: { systemBack(): boolean };
}

/** A server with data of its own, closed and removed with the test. */
export async function startServer(): Promise<PlatformServer> {
  const dataDir = mkdtempSync(join(tmpdir(), "veltrana-test-"));
  const server = await createServer({ dataDir });
  onTestFinished(async () => {
    await server.close();
    rmSync(dataDir, { recursive: true, force: true });
  });
  return server;
}

const password = "correct horse";

function accountEmail(server: PlatformServer, account: Role | { email: string }): string {
  if (typeof account === "object") return account.email;
  const email = `${account}@example.com`;
  server.accounts.create({ email, password, displayName: "Lin Yue", role: account });
  return email;
}

function signIn(server: PlatformServer, email: string) {
  const { token, ...session } = server.accounts.signIn(email);
  return { token, session: { ...session, avatarData: "" } };
}

async function signInByForm(page: Page, email: string): Promise<void> {
  const tab = await page.locator(".bottom-nav .active").getAttribute("data-tab");
  await page.click('[data-tab="profile"]');
  await page.click('[data-action="open-auth"]');
  await page.click('[data-action="toggle-terms"]');
  await page.click('[data-action="auth-tab"][data-value="login"]');
  await page.fill('#login-form [name="email"]', email);
  await page.fill('#login-form [name="password"]', password);
  await page.click('#login-form [type="submit"]');
  await page.waitForSelector('[data-action="account-profile"]');
  await page.click(`[data-tab="${tab}"]`);
}

/** The bridge's secure storage as a former sign-in left it. */
function secureCookie(server: PlatformServer, token: string) {
  const { hostname, port } = new URL(server.origin);
  return {
    name: `bridge_${port}_access-token`,
    value: token,
    domain: hostname,
    path: "/",
    expires: Date.now() / 1000 + 86_400,
    httpOnly: false,
    secure: false,
    sameSite: "Strict" as const,
  };
}

function addressEnd(path = "", bridge: AppOptions["bridge"]): string {
  if (bridge !== false) return path;
  return `${path}${path.includes("?") ? "&" : "?"}bridge=off`;
}

async function compose(session: CDPSession, texts: string[]): Promise<void> {
  for (const text of texts)
    await session.send("Input.imeSetComposition", {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  await session.send("Input.insertText", { text: texts.at(-1) ?? "" });
}
