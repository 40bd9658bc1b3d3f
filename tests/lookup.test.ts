/*
 * Tests how a tapped word is resolved to a dictionary entry, and how definitions are read out of
 * markup, by calling the module's functions directly inside the page. The module is bundled once
 * and injected into an opened app, where it is reached through window.underTest. The find helper
 * turns each outcome into a short string, so that a hit, a miss and a failure can all be compared
 * in the same way.
 */
import { expect, test } from "vitest";
import { bundleModule } from "./support/module";
import { type AppOptions, openApp } from "./support/open-app";

type Lookup = typeof import("./support/lookup-module");
declare global {
  interface Window {
    underTest: Lookup;
  }
}

/**
 * Holds the promise rather than the text: bundling starts once when the tests load, and each
 * openLookup awaits the same result.
 */
const script = bundleModule("tests/support/lookup-module.ts");

async function openLookup(options: AppOptions = {}) {
  // The bridge answers the page's own modules, not this second copy of them.
  const app = await openApp({ language: "english", bridge: false, ...options });
  await app.page.addScriptTag({ content: await script });
  /** What a tap on the word shows: headword, language and whether it is the whole entry, or the failure. */
  const find = (word: string, area: string) =>
    app.page.evaluate(
      ([surface = "", entered]) =>
        window.underTest.resolveVideoWordLookup(surface, entered).then(
          (found) => {
            // A miss becomes "nothing" and a rejection becomes its message, so find itself
            // resolves in these cases. A hit gives headword and language, such as "casa pt".
            if (!found) return "nothing";
            const word = found.imported ? found.detail.headword : found.detail.item.word;
            return `${word} ${found.resolvedLanguage}`;
          },
          (error: Error) => error.message,
        ),
      [word, area],
    );
  return { ...app, find };
}

test("the app's own words open before the server has answered", async () => {
  const { server, find, page } = await openLookup({
    // The held request stays unanswered until clear is called. The void keeps the hold's return
    // value from being handed back to openApp.
    before: (server) => void server.faults.hold("GET api/native/words"),
  });
  // The tapped text still carries its comma and plural ending; both have to be dealt with to
  // arrive at "casa".
  expect(await find("casas,", "BR")).toBe("casa pt");
  // Proves that the answer above came while the word request was still pending, not after a quick
  // reply.
  expect(await page.evaluate(() => window.underTest.words.loadingWords)).toBe(true);
  // Only the server knows this one.
  expect(await find("cafunés", "BR")).toBe("nothing");
  server.faults.clear();
  await expect.poll(() => find("cafunés", "BR")).toBe("cafuné pt");
});

test("English and Spanish forms lead to the dictionaries by the app's own data files", async () => {
  const { find } = await openLookup();
  expect(await find("children’s", "EN")).toBe("child en");
  expect(await find("¿tienes?", "ES")).toBe("tener es");
  expect(await find("xyzzy", "EN")).toBe("nothing");
  // The small dictionary lacks it; that doesn't make it a form of casar.
  expect(await find("case", "EN")).toBe("nothing");
  // The surface comes from a Brazilian title, yet the result is English: the area does not limit
  // the language of the entry.
  expect(await find("books", "BR")).toBe("book en");
});

test("without the server its own words still open, the others say what is wrong", async () => {
  const { find } = await openLookup({
    before: (server) => server.faults.fail("api/native/*", 503, "The server has a rest"),
  });
  expect(await find("comprá-lo", "BR")).toBe("comprar pt");
  expect(await find("children", "EN")).toBe("The server has a rest");
});

test("definitions are read from markup that never comes alive", async () => {
  const { page } = await openLookup();
  const found = await page.evaluate(() => {
    const definitionHTML = `<img src="x" onerror="window.ran = true"><script>window.ran = true</script>
      <p class="definition"> a   house 🔊</p><div class="example"><p class="definition">not this</p></div>`;
    const source = { id: "1", dictionaryID: "d", definitionHTML };
    // The same source is passed twice but one definition is expected, so repeats have to collapse.
    // Extra spaces, the speaker sign and the paragraph inside the example must be gone too.
    return window.underTest.definitions({ id: "1", sources: [source, source] }, document);
  });
  expect(found).toEqual(["a house"]);
  // Both the image's error handler and the script would set window.ran if the markup were brought
  // to life in the page.
  expect(await page.evaluate(() => "ran" in window)).toBe(false);
});
