import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { PlatformServer } from "../platform/server";
import { type App, openApp } from "./support/open-app";

const sentCode = (server: PlatformServer) => server.lines.at(-1)?.match(/\d{6}$/)?.[0] ?? "";
const action = (page: Page, name: string) => page.locator(`[data-action="${name}"]`).first();
const toast = (page: Page) => page.locator("#toast.show");
const profile = { "veltrana.tab": "profile" };

async function openForm(page: Page, tab: "login" | "register" | "reset"): Promise<void> {
  await action(page, "open-auth").click();
  // The consent holds until the page is loaded again.
  if (!(await page.locator(".terms-check.accepted").count())) await action(page, "toggle-terms").click();
  await page.click(`[data-action="auth-tab"][data-value="${tab}"]`);
}

async function fill(page: Page, values: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(values)) await page.fill(`.modal [name="${name}"]`, value);
}

async function register({ page, server }: App, email: string): Promise<void> {
  await openForm(page, "register");
  await fill(page, {
    email,
    displayName: "Ana",
    password: "muito segredo",
    passwordConfirmation: "outro segredo",
  });
  await action(page, "send-code").click();
  await expect.poll(() => toast(page).textContent()).toContain("60");
  await fill(page, { code: sentCode(server) });
  await page.click(".modal [type=submit]");
  await expect.poll(() => page.textContent(".auth-error")).toBe("The passwords do not match");
  await fill(page, { passwordConfirmation: "muito segredo" });
  await page.click(".modal [type=submit]");
  await expect.poll(() => page.textContent(".account-card")).toContain(email);
}

test.each([true, false])(
  "a learner registers, changes the profile, signs out and comes back (bridge: %s)",
  async (bridge) => {
    const app = await openApp({ language: "english", bridge, storage: profile });
    const { page, server } = app;
    page.setDefaultTimeout(4000);
    await register(app, "ana@example.com");
    await action(page, "account-profile").click();
    await page.screenshot({ path: ".data/pictures/account-page.png" });
    await fill(page, { displayName: "Ana Lúcia" });
    await page.selectOption(".modal [name=language]", "portuguesePT");
    await page.click(".modal [type=submit]");
    await expect.poll(() => toast(page).textContent()).toBe("Conta guardada");
    await expect.poll(() => page.textContent(".account-card")).toContain("Ana Lúcia");
    await page.click(".modal [data-action=sign-out]");
    await expect.poll(() => page.textContent(".account-card")).toContain("Iniciar sessão");

    await openForm(page, "login");
    await fill(page, { email: "ana@example.com", password: "errado errado" });
    await page.click(".modal [type=submit]");
    await expect.poll(() => page.textContent(".auth-error")).toContain("Google");
    await fill(page, { password: "muito segredo" });
    await page.click(".modal [type=submit]");
    await expect.poll(() => page.textContent(".account-card")).toContain("Ana Lúcia");
    expect(server.lines.join()).not.toContain("muito segredo");
  },
);
