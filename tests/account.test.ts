/*
 * Follows accounts through the app in a browser: registration, sign-in, changes made on two
 * devices, a guest's data, sessions that end and a device that can't store anything. Devices that
 * share an account are separate pages opened against one server. The tests cut the connection,
 * hold or fail the server's answers, and read `localStorage` to see what a device keeps. `settled`
 * marks the point where queued changes have reached the server, so tests that check the server's
 * or another device's state wait for it first.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { PlatformServer } from "../platform/server";
import { type App, openApp } from "./support/open-app";

/**
 * Takes the six digits that end the server's last line, so call it before the server prints
 * anything else.
 */
const sentCode = (server: PlatformServer) => server.lines.at(-1)?.match(/\d{6}$/)?.[0] ?? "";
/**
 * Playwright refuses to click when several elements match, hence the first one.
 */
const action = (page: Page, name: string) => page.locator(`[data-action="${name}"]`).first();
const toast = (page: Page) => page.locator("#toast.show");
const profile = { "veltrana.tab": "profile" };

async function openForm(page: Page, tab: "login" | "register" | "reset"): Promise<void> {
  await action(page, "open-auth").click();
  // The consent holds until the page is loaded again.
  if (!(await page.locator(".terms-check.accepted").count())) await action(page, "toggle-terms").click();
  // The tabs share one action name and differ only in their value.
  await page.click(`[data-action="auth-tab"][data-value="${tab}"]`);
}

async function fill(page: Page, values: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(values)) await page.fill(`.modal [name="${name}"]`, value);
}

/**
 * Passes through two refusals on purpose before it succeeds, so each test that registers also
 * checks that a failed try leaves the form usable.
 */
async function register({ page, server }: App, email: string): Promise<void> {
  await openForm(page, "register");
  // The passwords differ already here: asking for a code must not depend on them.
  await fill(page, {
    email,
    displayName: "Ana",
    password: "muito segredo",
    passwordConfirmation: "outro segredo",
  });
  await action(page, "send-code").click();
  await expect.poll(() => toast(page).textContent()).toContain("60");
  // The passwords match this time, so that only the code can be the reason for the refusal.
  await fill(page, { code: "wrong!", passwordConfirmation: "muito segredo" });
  await page.click(".modal [type=submit]");
  await expect.poll(() => page.textContent(".auth-error")).toContain("This code is not right");
  // Now the code is right and the passwords differ. The last try sends the same code again, so
  // this refusal must not use it up.
  await fill(page, { code: sentCode(server), passwordConfirmation: "outro segredo" });
  await page.click(".modal [type=submit]");
  await expect.poll(() => page.textContent(".auth-error")).toBe("The passwords do not match");
  await fill(page, { passwordConfirmation: "muito segredo" });
  await page.click(".modal [type=submit]");
  await expect.poll(() => page.textContent(".account-card")).toContain(email);
}

// Runs once with the Android bridge and once without it, as the two keep the access token in
// different ways.
test.each([true, false])(
  "a learner registers, changes the profile, signs out and comes back (bridge: %s)",
  async (bridge) => {
    const app = await openApp({ language: "english", bridge, storage: profile });
    const { page, server } = app;
    await register(app, "ana@example.com");
    await action(page, "account-profile").click();
    await fill(page, { displayName: "Ana Lúcia" });
    await page.selectOption(".modal [name=language]", "portuguesePT");
    await page.click(".modal [type=submit]");
    // The new language applies at once: the toast for this very save is already in Portuguese.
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

    // Undefined without a bridge; then only the password is searched for below.
    const token = await page.evaluate(() => window.AndroidBridge?.secureGet?.("access-token"));
    const kept = await page.evaluate(() => JSON.stringify(localStorage) + document.documentElement.outerHTML);
    // Neither secret may show up in the local storage, in the page's markup or in what the server
    // printed.
    for (const secret of ["muito segredo", ...(token ? [token] : [])]) {
      expect((kept + server.lines.join()).includes(secret)).toBe(false);
    }
  },
);

/**
 * The index starts at 0. Tests pass different ones to get different titles.
 */
const openTitle = async (page: Page, index: number) => {
  await page.click('[data-tab="video"]');
  await page.locator("#media-filtered-results .media-card").nth(index).click();
};

/**
 * Reads what this device has stored, which may be ahead of the server or behind it.
 */
const favorites = (page: Page) =>
  page.evaluate(() => JSON.parse(localStorage.getItem("veltrana.favoriteMedia") ?? "[]") as string[]);

/** Waits until the server has confirmed every change that this device has made. */
async function settled(page: Page): Promise<void> {
  const pending = () =>
    page.evaluate(() => {
      // The name of the record ends in 64 hexadecimal digits, so a queue filed under an e-mail is
      // not mistaken for it.
      const key = Object.keys(localStorage).find((name) => /accountSync\.v2\.[0-9a-f]{64}$/.test(name));
      const record = JSON.parse(localStorage.getItem(key ?? "") ?? "{}");
      // Gives the request under way if there is one, otherwise the number of waiting changes:
      // nothing under way and two waiting gives 2. Without a record the result is undefined, which
      // isn't 0 either, so the wait goes on until the record exists.
      return record.inFlight || record.operations?.length;
    });
  await expect.poll(pending).toBe(0);
}

async function rename(page: Page, displayName: string): Promise<void> {
  await page.click('[data-tab="profile"]');
  await action(page, "account-profile").click();
  await fill(page, { displayName });
  await page.click(".modal [type=submit]");
  // This toast comes without a connection too, so it doesn't prove that the server has the name.
  await expect.poll(() => toast(page).textContent()).toBe("Account saved");
}

test("two devices of a learner end with everything that either of them saved", async () => {
  const phone = await openApp({ language: "english", account: "learner" });
  const { server } = phone;
  const email = "learner@example.com";
  const tablet = await openApp({ language: "english", size: "tablet", server, account: { email } });
  await openTitle(phone.page, 0);
  await action(phone.page, "toggle-media-favorite").click();
  // Both devices must start from one shared favorite, so the phone's change has to arrive before
  // the tablet loads again.
  await settled(phone.page);
  await tablet.page.reload();
  await expect.poll(() => favorites(tablet.page)).toHaveLength(1);

  // From here each device works on its own copy, and neither can learn of the other's changes.
  for (const { context } of [phone, tablet]) await context.setOffline(true);
  await openTitle(phone.page, 1);
  await action(phone.page, "toggle-media-favorite").click();
  await rename(phone.page, "From the phone");
  await openTitle(tablet.page, 2);
  await action(tablet.page, "toggle-episode-favorite").click();
  await rename(tablet.page, "From the tablet");
  const wanted = new Set([...(await favorites(phone.page)), ...(await favorites(tablet.page))]);
  // The shared favorite, one added on the phone and one added on the tablet.
  expect(wanted.size).toBe(3);

  // The phone goes first, so its name is at the server when the tablet arrives with another one.
  // The tablet's name then gives way, which its toast reports, while the favorites of both are
  // joined.
  await phone.context.setOffline(false);
  await phone.page.reload();
  await settled(phone.page);
  await tablet.context.setOffline(false);
  await tablet.page.reload();
  await expect.poll(() => toast(tablet.page).textContent()).toContain("another device");
  // The phone has been in step since before the tablet came back, so it must load again to get the
  // tablet's favorite.
  await phone.page.reload();
  for (const { page } of [phone, tablet]) {
    // Compared as sets, because the order may differ between the devices.
    await expect.poll(async () => new Set(await favorites(page))).toEqual(wanted);
    await expect.poll(() => page.textContent(".account-card")).toContain("From the phone");
  }
});

test("the star of an open title follows the account, so that no press undoes what was saved", async () => {
  const first = await openApp({ account: "learner" });
  const { server } = first;
  await openTitle(first.page, 0);
  await action(first.page, "toggle-media-favorite").click();
  await settled(first.page);

  const answers: { release(): void }[] = [];
  const { page } = await openApp({
    server,
    account: { email: "learner@example.com" },
    // The hold has to stand before the page first asks for the account's state, or the answer
    // could win the race.
    before: () => void answers.push(server.faults.hold("GET api/native/account-state")),
  });
  await openTitle(page, 0);
  const isSaved = () => action(page, "toggle-media-favorite").getAttribute("aria-pressed");
  // The title is open while the answer is still held, so the star can't know of the favorite yet.
  expect(await isSaved()).toBe("false");
  for (const answer of answers) answer.release();
  await expect.poll(isSaved).toBe("true");
  // The server now refuses the session. Pressing the other star sends a request that meets this
  // refusal, and the title's star must go out along with the account's data.
  server.faults.fail("api/native/*", 401);
  await action(page, "toggle-episode-favorite").click();
  await expect.poll(isSaved).toBe("false");
});

test("an answer that comes after the sign-out changes nothing, and the change is not sent twice", async () => {
  const { page, server } = await openApp({ language: "english", account: "learner" });
  const held = server.faults.hold("PUT api/native/account-state");
  await openTitle(page, 0);
  await action(page, "toggle-media-favorite").click();
  // Signing out before the request has reached the server would test a change that was never sent.
  await held.arrived;
  await page.click('[data-tab="profile"]');
  await action(page, "sign-out").click();
  // Lifted only after the sign-out, so the answer comes to a page that no longer has a learner.
  server.faults.clear();
  await openForm(page, "login");
  expect(await favorites(page)).toEqual([]);
  await fill(page, { email: "learner@example.com", password: "correct horse" });
  await page.click(".modal [type=submit]");
  await settled(page);
  expect(await favorites(page)).toHaveLength(1);
  const { states } = server.store.section("accountStates", { states: {} });
  // Revision 1 means that the server took the change once, although the learner signed in again
  // after a sending whose answer came too late. The defaults in the call above only fill in
  // missing members, so reading the section this way alters no state.
  expect(Object.values(states)).toMatchObject([{ revision: 1 }]);
});

test("changes queued before the account was known reach it, also after a restart", async () => {
  const { page } = await openApp({ language: "english", account: "learner" });
  await settled(page);
  // The queue is filed under the encoded e-mail, where "@" becomes "%40".
  const key = "veltrana.accountSync.v2.pending.learner%40example.com";
  await page.evaluate((name) => {
    // The record written with this change names no account, unlike the foreign one below, so the
    // learner's account may take it over.
    const operation = { field: "favoriteMedia", key: "film", value: "film", previous: null, baseRevision: 0 };
    localStorage.setItem(name, JSON.stringify({ format: 2, operations: [operation] }));
  }, key);
  await page.reload();
  await expect.poll(() => favorites(page)).toEqual(["film"]);
  await settled(page);
  // Once taken over, the queue must be gone, or the next start would apply it again.
  expect(await page.evaluate((name) => localStorage.getItem(name), key)).toBeNull();

  // The same e-mail may have belonged to another account, whose queue is not this one's to take or to remove.
  const foreign = JSON.stringify({ format: 2, accountID: "f".repeat(64), operations: [] });
  // `evaluate` passes a single argument to the page, so the key and the text travel as a pair.
  await page.evaluate(([name, text]) => localStorage.setItem(name, text), [key, foreign] as const);
  await page.reload();
  await openTitle(page, 0);
  await action(page, "toggle-media-favorite").click();
  // A full round of saving gives the page every chance to touch the foreign queue before the
  // check.
  await settled(page);
  expect(await page.evaluate((name) => localStorage.getItem(name), key)).toBe(foreign);
});

test("a guest's favorites wait for whoever claims them, and a learner's leave with the learner", async () => {
  const { page, server } = await openApp({ language: "english" });
  // Playwright dismisses dialogs that have no listener, which would answer a question of the page
  // with no.
  page.on("dialog", (dialog) => dialog.accept());
  server.accounts.create({ email: "bia@example.com", password: "correct horse" });
  await openTitle(page, 0);
  await action(page, "toggle-media-favorite").click();
  await page.click('[data-tab="profile"]');
  await openForm(page, "login");
  await fill(page, { email: "bia@example.com", password: "correct horse" });
  await page.click(".modal [type=submit]");
  await page.locator(".preserved-data").waitFor();
  // Signing in alone must not mix the guest's favorite into the account; it waits until the
  // learner claims it.
  expect(await favorites(page)).toEqual([]);
  await action(page, "import-legacy-account").click();
  await expect.poll(() => favorites(page)).toHaveLength(1);
  await settled(page);

  await action(page, "sign-out").click();
  // Loading again shows that nothing returns from the device's storage, neither the learner's
  // favorites nor the guest's claimed one.
  await page.reload();
  await action(page, "open-auth").waitFor();
  expect(await page.locator(".profile .media-card").count()).toBe(0);
  expect(await favorites(page)).toEqual([]);
});

test("a sign-in on another phone ends this session once, with its reason", async () => {
  const app = await openApp({ language: "english", storage: profile });
  const { page, server } = app;
  await register(app, "caio@example.com");
  await settled(page);
  await page.evaluate(() => {
    const toast = document.querySelector("#toast") as HTMLElement;
    const notices: string[] = [];
    // Notes the text whenever the toast's content is replaced, so a second notice counts even if
    // it repeats the first.
    new MutationObserver(() => notices.push(toast.textContent ?? "")).observe(toast, { childList: true });
    Object.assign(window, { notices });
  });
  const body = JSON.stringify({
    email: "caio@example.com",
    password: "muito segredo",
    device: { kind: "phone" },
  });
  // The other phone is just this request; it needs no page of its own.
  await fetch(`${server.origin}/api/native/auth/login`, { method: "POST", body });
  // Tells the page that the app is in front again, which makes it find out that its session has
  // ended.
  await page.evaluate(() => (window as unknown as Native).VeltranaNative.appResumed());
  await action(page, "open-auth").waitFor();
  await expect.poll(() => toast(page).textContent()).toContain("signed in on another device");
  // A second notice could come a moment later, and counting at once would miss it.
  await page.waitForTimeout(300);
  expect(await page.evaluate(() => (window as unknown as { notices: string[] }).notices)).toHaveLength(1);
  expect(await page.evaluate(() => localStorage.getItem("veltrana.session"))).toBeNull();
});

/**
 * The part of the page's global object that the test calls.
 */
interface Native {
  VeltranaNative: { appResumed(): void };
}

test("with a full store a learner still signs in, saves, signs out and deletes the account", async () => {
  const app = await openApp({ language: "english", storage: profile });
  const { page, server } = app;
  page.on("dialog", (dialog) => dialog.accept());
  await page.evaluate(() => {
    // Replaced on the prototype, so local and session storage both throw. Loading the page again
    // would bring the real method back, so this test never does.
    Storage.prototype.setItem = () => {
      throw new DOMException("The store is full", "QuotaExceededError");
    };
  });
  await register(app, "duda@example.com");
  await rename(page, "Duda");
  await page.click(".modal [data-action=sign-out]");
  // The sign-out must go through and still say that something could not be kept.
  await expect.poll(() => toast(page).textContent()).toContain("were not kept");
  await openForm(page, "login");
  await fill(page, { email: "duda@example.com", password: "muito segredo" });
  await page.click(".modal [type=submit]");
  await expect.poll(() => page.textContent(".account-card")).toContain("duda@example.com");
  await action(page, "account-profile").click();
  await page.click(".modal [data-action=delete-account]");
  await expect.poll(() => toast(page).textContent()).toBe("Account deleted");
  await action(page, "open-auth").waitFor();
  // Searches the text of the whole section, so the e-mail may not remain in any record of it.
  expect(JSON.stringify(server.store.section("accounts", {}))).not.toContain("duda");
});
