/*
 * Drives the app in a browser through two long paths: an account that begins with Google and gains
 * a photo, an e-mail and a password, and a catalog that shrinks after a report and a block. The
 * steps of a test rely on the page that the former steps left, so their order matters. Results are
 * polled, because the page changes some time after a click.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { PlatformServer } from "../platform/server";
import { openApp } from "./support/open-app";

/**
 * Matches only while the toast is shown, so the text of a hidden one doesn't count.
 */
const toast = (page: Page) => page.locator("#toast.show");
const submit = (page: Page) => page.click(".modal [type=submit]");

/** Asks for a code in the open form and enters the one that the server has "sent". */
async function proveEmail(page: Page, server: PlatformServer): Promise<void> {
  await page.click('.modal [data-action="send-code"]');
  // The toast tells that the request for a code is through. Only then is the server's last line
  // sure to be the one with the code.
  await expect.poll(() => toast(page).textContent()).toContain("Code sent");
  await page.fill(".modal [name=code]", server.lines.at(-1)?.match(/\d{6}$/)?.[0] ?? "");
}

/** A drawn picture of 1000 by 750 pixels, clear at its right side. */
const picture = (page: Page) =>
  page.evaluate(() => {
    // Columns 0 to 699 are painted black and the rest stays transparent, which the check of the
    // scaled photo needs.
    const canvas = Object.assign(document.createElement("canvas"), { width: 1000, height: 750 });
    canvas.getContext("2d")?.fillRect(0, 0, 700, 750);
    // Cuts off the "data:image/png;base64," part, since `Buffer.from` is to get the bare base64
    // text.
    return canvas.toDataURL("image/png").replace(/^.*,/, "");
  });

test("Google, a linked e-mail and a new password lead to one account with its photo", async () => {
  const { page, server } = await openApp({ language: "english", storage: { "veltrana.tab": "profile" } });
  const card = page.locator(".account-card");
  await page.click('[data-action="open-auth"]');
  await page.click('[data-action="toggle-terms"]');
  await page.click('[data-action="google-login"]');
  // Giving up first shows that the page reports it and that the same button still works
  // afterwards.
  await page.click('google-accounts button:has-text("Cancel")');
  await expect.poll(() => page.textContent("#auth-error-home")).toBe("Google sign-in was not completed");
  await page.click('[data-action="google-login"]');
  await page.click('google-accounts button:has-text("Rafael")');
  await expect.poll(() => card.textContent()).toContain("Rafael Moura");

  await page.click('[data-action="account-profile"]');
  const buffer = Buffer.from(await picture(page), "base64");
  await page.setInputFiles("#account-avatar-input", { name: "photo.png", mimeType: "image/png", buffer });
  const preview = page.locator("#account-avatar-preview");
  // The file was a PNG, so a JPEG address proves that the page has already converted it.
  await expect.poll(() => preview.getAttribute("src")).toContain("data:image/jpeg");
  const corner = await preview.evaluate(async (image: HTMLImageElement) => {
    // Without waiting for the decoding, `drawImage` could draw nothing and the pixel would be
    // empty.
    await image.decode();
    const pen = document.createElement("canvas").getContext("2d");
    // Shifted 500 pixels to the left, so that column 500 of the photo lies at column 0 of this
    // small canvas.
    pen?.drawImage(image, -500, 0);
    return [image.naturalWidth, image.naturalHeight, ...(pen?.getImageData(0, 0, 1, 1).data ?? [])];
  });
  // The width shrinks from 1000 to 512, so the height becomes 750 × 0.512 = 384. The black part
  // ends near column 358, which puts column 500 in the formerly clear part. JPEG has no
  // transparency, and the four 255s say that this part became opaque white rather than black.
  expect(corner).toEqual([512, 384, 255, 255, 255, 255]);
  await submit(page);
  await expect.poll(() => toast(page).textContent()).toBe("Account saved");

  await page.click('[data-action="bind-email"]');
  await page.fill(".modal [name=email]", "rafa@example.com");
  await proveEmail(page, server);
  await page.fill(".modal [name=password]", "primeira senha");
  await submit(page);
  await expect.poll(() => card.textContent()).toContain("rafa@example.com");
  // Linking the e-mail must keep the photo that was saved before it.
  expect(await card.locator("img").getAttribute("src")).toContain("data:image/jpeg");

  await page.click('[data-action="account-profile"]');
  await page.click('[data-action="profile-reset-password"]');
  await proveEmail(page, server);
  for (const name of ["password", "passwordConfirmation"])
    await page.fill(`.modal [name=${name}]`, "segunda senha");
  await submit(page);
  // The reset leads to the login form, so the new password has to prove itself in a real sign-in.
  await page.locator("#login-form").waitFor();
  await page.fill(".modal [name=email]", "rafa@example.com");
  await page.fill(".modal [name=password]", "segunda senha");
  await submit(page);
  await expect.poll(() => page.locator(".modal").count()).toBe(0);
  expect(await card.textContent()).toContain("rafa@example.com");
});

test("a reported title and a blocked uploader leave the catalog, and the uploader can come back", async () => {
  const { page } = await openApp({ language: "english", account: "learner" });
  const cards = page.locator("#media-filtered-results .media-card");
  const openMenu = async () => {
    await cards.first().click();
    await page.click('[data-action="toggle-media-more"]');
  };
  await openMenu();
  // Counted after `openMenu`, whose click waits for the first card; a count taken sooner could
  // meet a list that is still empty.
  const all = await cards.count();
  await page.click('[data-action="report-media"]');
  await page.check('.modal [value="copyright"]');
  await submit(page);
  await expect.poll(() => toast(page).textContent()).toBe("Report submitted");
  await expect.poll(() => cards.count()).toBeLessThan(all);

  // The number after the report and before the block, which the end of the test compares with.
  const left = await cards.count();
  await openMenu();
  await page.click('[data-action="request-block-uploader"]');
  await page.click('[data-action="confirm-block-uploader"]');
  await expect.poll(() => cards.count()).toBeLessThan(left);
  await page.click('[data-tab="profile"]');
  await page.click('[data-action="show-blocked-users"]');
  await page.click('[data-action="unblock-user"]');
  await expect.poll(() => page.textContent(".modal")).toContain("No blocked users");
  await page.click('[data-action="close-modal"]');
  await page.click('[data-tab="video"]');
  // Unblocking brings back the uploader's titles but not the reported one, so the count returns to
  // `left` and not to `all`.
  await expect.poll(() => cards.count()).toBe(left);
});
