import { expect, test } from "vitest";
import { openApp } from "./support/open-app";

test("the update page leads from the check to the installer, and progress never takes a button away", async () => {
  const { page, touch } = await openApp({ language: "english" });
  await page.waitForSelector("#bottom-nav .active");
  await page.evaluate(() => {
    document
      .querySelector("#app")
      ?.insertAdjacentHTML("beforeend", '<section id="app-update-card"></section>');
    window.__bridge?.answer("appUpdateState", { status: "idle", currentVersionCode: 41 });
  });
  await page.tap('#app-update-card [data-action="app-update-check"]');
  const sheet = page.locator(".app-update-page");
  await sheet.getByRole("button", { name: "Download update" }).tap();

  const cancel = sheet.getByRole("button", { name: "Cancel download" });
  const box = await cancel.boundingBox();
  await touch.down({ x: (box?.x ?? 0) + 20, y: (box?.y ?? 0) + 20 });
  await page.evaluate(async () => {
    for (let downloadedBytes = 1; downloadedBytes <= 50; downloadedBytes++) {
      window.__bridge?.answer("appUpdateState", {
        status: "downloading",
        currentVersionCode: 41,
        release: { enabled: true, versionCode: 42, sizeBytes: 100 },
        downloadedBytes,
      });
      await new Promise(requestAnimationFrame);
    }
  });
  await touch.up();
  await expect.poll(() => sheet.innerText()).toContain("cancelled");

  for (const nonsense of [null, [], "ready", { status: 7, release: { enabled: "yes" } }, { release: [] }])
    await page.evaluate((value) => window.__bridge?.answer("appUpdateState", value), nonsense);
  await expect.poll(() => sheet.innerText()).toContain("Use an Android app version");
});
