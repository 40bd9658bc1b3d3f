/*
 * Checks the update page in a real browser, with raw touches in place of simulated clicks. Both
 * tests start from one helper that pushes an update state through the page's bridge and waits for
 * the download button. One then holds a finger down while new states arrive, the other pulls the
 * sheet by its handle.
 */
import { expect, test } from "vitest";
import { release } from "../platform/bridge/updater";
import { openApp } from "./support/open-app";

/** Opens the update page from a card like the one on the profile tab, and waits for the offered version. */
async function openUpdatePage() {
  const app = await openApp({ language: "english" });
  const { page } = app;
  await page.waitForSelector("#bottom-nav .active");
  await page.evaluate(() => {
    document
      .querySelector("#app")
      ?.insertAdjacentHTML("beforeend", '<section id="app-update-card"></section>');
    window.__bridge?.answer("appUpdateState", { status: "idle", currentVersionCode: 41 });
  });
  await page.tap('#app-update-card [data-action="app-update-check"]');
  const sheet = page.locator(".app-update-page");
  const download = sheet.getByRole("button", { name: "Download update" });
  await download.waitFor();
  return { ...app, sheet, download };
}

test("the update page leads on from the check, and progress never takes a button away", async () => {
  const { page, touch, sheet, download } = await openUpdatePage();
  await download.tap();
  const cancel = sheet.getByRole("button", { name: "Cancel download" });
  // A trial tap presses nothing: it waits until the button is visible and still, so the box
  // measured next is where the finger really lands.
  await cancel.tap({ trial: true });
  const box = await cancel.boundingBox();
  await touch.down({ x: (box?.x ?? 0) + 20, y: (box?.y ?? 0) + 20 });
  // Fast enough that the finger still taps: held for half a second, it would ask for a menu.
  await page.evaluate(async (offered) => {
    for (let downloadedBytes = 1; downloadedBytes <= 50; downloadedBytes++) {
      const progress = { currentVersionCode: 41, release: offered, downloadedBytes };
      window.__bridge?.answer("appUpdateState", { status: "downloading", ...progress });
      // The empty timeout ends the task after each state, so the page can redraw between two of
      // them while the finger is down.
      await new Promise((resolve) => setTimeout(resolve));
    }
  }, release);
  // The lift only becomes a tap on the button if the one touched at the start outlived all fifty
  // states.
  await touch.up();
  await expect.poll(() => sheet.innerText()).toContain("cancelled");

  for (const nonsense of [null, [], "ready", { status: 7, release: { enabled: "yes" } }, { release: [] }])
    await page.evaluate((value) => window.__bridge?.answer("appUpdateState", value), nonsense);
  await expect.poll(() => sheet.innerText()).toContain("Use an Android app version");
});

test("a sheet follows the finger on its handle and goes when it is dragged far enough", async () => {
  const { touch, sheet } = await openUpdatePage();
  const handle = sheet.locator(".sheet-drag-handle");
  const top = async () => Math.round((await sheet.boundingBox())?.y ?? 0);
  const rest = await top();
  const { x, y } = (await handle.boundingBox()) ?? { x: 0, y: 0 };

  await touch.down({ x: x + 100, y: y + 10 });
  await touch.move({ x: x + 100, y: y + 70 });
  // From y + 10 to y + 70 the finger covers 60 pixels, and the sheet must follow exactly.
  expect(await top()).toBe(rest + 60);
  // Resting first takes the speed out of the lift, so 60 pixels alone decide and the sheet
  // returns.
  await new Promise((resolve) => setTimeout(resolve, 150));
  await touch.up();
  await expect.poll(top).toBe(rest);
  await touch.drag(handle, { x: 0, y: 100 });
  await expect.poll(() => sheet.count()).toBe(0);
});
