import type { BrowserContext, Frame, Page } from "playwright-core";
import { expect, test } from "vitest";
import type { ImportedLexemeDetail } from "../app/dictionaries/lexeme-records";
import { openApp } from "./support/open-app";
import { tapWord } from "./support/words";

/** Changes the entries that the server sends. */
async function rewriteEntries(context: BrowserContext, rewrite: (entry: ImportedLexemeDetail) => void) {
  await context.route(/\/api\/native\/lexemes\/[0-9a-f]{64}/, async (route) => {
    const response = await route.fetch();
    const entry = await response.json();
    if (response.ok()) rewrite(entry);
    await route.fulfill({ response, json: entry });
  });
}

/** The document of the definition that shows, once it has told the page its height. */
async function definitionFrame(page: Page): Promise<Frame> {
  const element = page.locator(".imported-dictionary-frame").first();
  await element.and(page.locator('[style*="height"]')).waitFor();
  const frame = await (await element.elementHandle())?.contentFrame();
  if (!frame) throw new Error("The definition has no frame");
  return frame;
}

const foreign = "https://foreign.example";
const runs = "parent.postMessage('ran', '*')";

/** Every way to run something, to load something or to lead the learner away that a definition may try. */
const hostile = `
  <sense-group class="sense" onclick="${runs}">own element</sense-group>
  <p onclick="${runs}" tabindex="0">plain</p><p><a href="${foreign}/leave" target="_top">bread</a></p>
  <p><a href="javascript:${runs}">butter</a></p>
  <script>${runs}</script><script src="${foreign}/script.js"></script>
  <img src="${foreign}/picture.png" srcset="${foreign}/large.png 2x" onerror="${runs}">
  <img data-dictionary-asset="foreign" onload="${runs}"><img src="data:," onerror="${runs}">
  <noscript><p title="</noscript><img src=x onerror=${runs}>"></noscript>
  <template><img src="x" onerror="${runs}"></template><xmp><p title="</xmp><img src=x onerror=${runs}>"></xmp>
  <!--><img src=x onerror=${runs}>-->
  <svg onload="${runs}"><script>${runs}</script><a xlink:href="${foreign}/svg"><text>drawn</text></a></svg>
  <math><mtext><table><mglyph><style><img src=x onerror="${runs}"></style></mglyph></table></mtext></math>
  <style>@import "${foreign}/sheet.css"; p { background: url("${foreign}/style.png") }</style>
  <link rel="stylesheet" href="${foreign}/link.css"><meta http-equiv="refresh" content="0;url=${foreign}/meta">
  <base href="${foreign}/"><iframe srcdoc="<script>${runs}</script>"></iframe><object data="${foreign}/object"></object>
  <video poster="${foreign}/poster.png" src="${foreign}/film.mp4" autoplay></video><audio src="${foreign}/sound.mp3" autoplay></audio>
  <table background="${foreign}/table.png" style="background: url(${foreign}/inline.png)"><tr><td>cell</td></tr></table>
  <form action="${foreign}/form"><button autofocus onfocus="${runs}">send</button></form>`;

test("a hostile definition runs nothing, asks no foreign host and leads nowhere but to words", async () => {
  const asked: string[] = [];
  const { page, errors } = await openApp({
    language: "english",
    before: async (_, context) => {
      await context.route(/foreign/, (route) => {
        asked.push(route.request().url());
        return route.abort();
      });
      await rewriteEntries(context, (entry) => {
        for (const source of entry.sources ?? []) {
          source.definitionHTML = hostile;
          source.assets = [
            { key: "foreign", url: "http://foreign.example/asset.png", mimeType: "image/png" },
            { key: "secret", url: "https://name:password@foreign.example/asset.css", mimeType: "text/css" },
            ...(source.assets ?? []),
          ];
        }
      });
      await context.route(/dictionary\.css/, (route) =>
        route.fulfill({
          contentType: "text/css",
          body: `@import "${foreign}/import.css"; main { background: url("${foreign}/background.png") }`,
        }),
      );
    },
  });
  await page.evaluate(() => {
    const ran: unknown[] = [];
    Object.assign(window, { ran });
    window.addEventListener("message", ({ data }) => data === "ran" && ran.push(data));
  });
  await tapWord(page, "water", "en");
  const frame = await definitionFrame(page);
  expect(await frame.locator("main").innerText()).toContain("plain");
  expect(await frame.locator("sense-group.sense:not([onclick])").innerText()).toBe("own element");
  await frame.getByText("bread").click();
  await page.getByRole("heading", { name: "bread" }).waitFor();
  await definitionFrame(page);

  expect(await page.evaluate(() => "ran" in window && window.ran)).toEqual([]);
  expect(asked).toEqual([]);
  expect(errors).toEqual([]);
});

test("a frame is heard only when it speaks for itself, and gets the height that it needs", async () => {
  const { page } = await openApp({ language: "english" });
  await tapWord(page, "water", "en");
  const frame = await definitionFrame(page);
  const element = page.locator(".imported-dictionary-frame");
  const shown = () => element.evaluate((each) => [each.style.height, each.getAttribute("scrolling")]);
  const say = (from: Frame | Page, message: object) =>
    from.evaluate(
      async ([frameID, said]) => {
        parent.postMessage({ type: "veltrana-dictionary-frame", frameID, ...said }, "*");
        await new Promise((resolve) => setTimeout(resolve, 50));
      },
      [frameID, message] as const,
    );
  const frameID = await element.getAttribute("data-dictionary-frame-id");
  const [height] = await shown();
  expect(await frame.evaluate(() => document.documentElement.scrollHeight)).toBeLessThanOrEqual(
    Number.parseInt(height ?? "", 10),
  );

  await say(page, { kind: "height", height: 900 });
  await say(page, { kind: "word", word: "bread" });
  await say(frame, { kind: "height", height: "tall" });
  await say(frame, { kind: "height", height: -3 });
  await say(frame, { kind: "word", word: "葡萄" });
  expect(await shown()).toEqual([height, "no"]);
  await say(frame, { kind: "height", height: 10 });
  expect(await shown()).toEqual(["80px", "no"]);
  await say(frame, { kind: "height", height: 59_998 });
  expect(await shown()).toEqual(["60000px", "no"]);
  await say(frame, { kind: "height", height: 59_999 });
  expect(await shown()).toEqual(["60000px", "yes"]);
  expect(await page.locator(".word-entry-title").innerText()).toBe("water");
});

test("pictures, styles, fonts and sounds of a dictionary reach its frame", async () => {
  const { page } = await openApp({ language: "chinese" });
  await tapWord(page, "gato", "es");
  const frame = await definitionFrame(page);
  const found = () =>
    frame.evaluate(() => {
      const picture = document.querySelector("img");
      return {
        hasPicture: (picture?.naturalWidth ?? 0) > 0,
        isStyled: picture && getComputedStyle(picture).float,
        hasFonts: [...document.fonts].some((font) => font.status === "loaded"),
      };
    });
  await expect.poll(found).toEqual({ hasPicture: true, isStyled: "right", hasFonts: true });
  const sound = page.waitForResponse(/\.mp3/);
  await frame.getByRole("button", { name: "Play pronunciation" }).click();
  expect((await sound).ok()).toBe(true);
});
