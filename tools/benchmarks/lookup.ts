/*
 * Measures word lookup with a large made-up vocabulary, first in this process and then in the
 * browser. The generated entries are merged and published as the index, and generated word forms
 * are resolved against it. The same entries are then added to the index file that the page loads,
 * and taps on words of an explanation are timed there. Times above a ceiling are marked in the
 * printed lines but stop nothing.
 */
import type { Browser } from "playwright-core";
import { resolveVideoWordLookup } from "../../app/lookup/lookup-resolver";
import { words } from "../../app/words/state";
import { publishWordIndex } from "../../app/words/word-index";
import { mergeWordIndex } from "../../app/words/word-index-merge";
import type { WordIndexEntry } from "../../app/words/word-records";
import { type Benchmark, median, milliseconds } from "./benchmark";

const vocabularySize = 13_000;
/**
 * This ceiling and the two below are in milliseconds.
 */
const readyCeiling = 200;
const resolveCeiling = 5;
const entryCeiling = 100;

/** Endings of headwords with forms of each, so that every rule gets its share of the work. */
const endings = [
  { tag: "动词", base: "ar", forms: ["amos", "ando", "á-lo", "ou"] },
  { tag: "动词", base: "er", forms: ["emos", "endo", "ê-las", "ia"] },
  { tag: "名词（阴性）", base: "ção", forms: ["ções"] },
  { tag: "名词（阳性）", base: "al", forms: ["ais"] },
  { tag: "形容词", base: "oso", forms: ["osas", "osos"] },
];
/**
 * There are 32 of them, the number that the stems below are counted in.
 */
const syllables =
  "ba ca da fa ga la ma na pa ra sa ta be ce de fe le me ne pe re se te bi di fi li mi ni ri ti vi".split(
    " ",
  );

function createVocabulary(): { entries: WordIndexEntry[]; forms: string[] } {
  const entries: WordIndexEntry[] = [];
  const forms: string[] = [];
  for (let number = 0; entries.length < vocabularySize; number++) {
    // Five numbers in a row share a stem and take one ending each, so no headword occurs twice.
    const ending = endings[number % endings.length] as (typeof endings)[number];
    const place = Math.floor(number / endings.length);
    // Writes the place as three digits in base 32, lowest first, with syllables for digits. Number
    // 165 has place 33, digits 1, 1 and 0, and so the stem "cacaba"; with its ending the word is
    // "cacabaar". The last place needed is 2599, whose third digit is 2, so the list isn't
    // overrun.
    const stem = [place % 32, Math.floor(place / 32) % 32, Math.floor(place / 1024)]
      .map((index) => syllables[index])
      .join("");
    const word = stem + ending.base;
    const id = `00000000-0000-4000-8000-${number.toString(16).padStart(12, "0")}`;
    entries.push({
      id,
      word,
      letter: "",
      tags: [ending.tag],
      levels: ["A1"],
      meaning: "词义",
      shard: id.slice(-2),
    });
    // 13 and 5 share no factor, so the chosen numbers 0, 13, 26, 39 and 52 meet all five endings.
    // That gives 1,000 headwords and, with their forms, 3,400 texts to look up.
    if (number % 13 === 0) forms.push(word, ...ending.forms.map((form) => stem + form));
  }
  return { entries, forms };
}

/** The vocabulary of a grown app: how soon words can be looked up, and what a tap then costs. */
export const benchmark: Benchmark = async ({ server, browser }) => {
  const { entries, forms } = createVocabulary();
  const readyTimes: number[] = [];
  for (let run = 0; run < 9; run++) {
    // A fresh copy in another order for each run, made before the clock starts, so no run gets
    // objects that an earlier one has touched.
    const items = structuredClone(entries).sort(() => Math.random() - 0.5);
    const start = performance.now();
    publishWordIndex(mergeWordIndex(items).values());
    // The lookup is within the measured time, so work that publishing puts off until the first use
    // would be counted too.
    await resolveVideoWordLookup(items[0]?.word ?? "", "BR");
    readyTimes.push(performance.now() - start);
  }

  // The floor to compare with: one exact get, which finds headwords but not their inflected forms.
  // The resolver works on the index that the last run above published.
  const exact = new Map(entries.map((entry) => [entry.word, entry]));
  const resolveTimes: number[] = [];
  const mapTimes: number[] = [];
  let missing = 0;
  for (const form of forms) {
    let start = performance.now();
    const found = await resolveVideoWordLookup(form, "BR");
    resolveTimes.push(performance.now() - start);
    if (!found) missing++;
    start = performance.now();
    exact.get(form);
    mapTimes.push(performance.now() - start);
  }
  const ready = median(readyTimes);
  // With 3,400 times this takes the one at index 3366, so about one lookup in a hundred is as slow
  // or slower.
  const slowest =
    resolveTimes.toSorted((a, b) => a - b)[Math.floor(resolveTimes.length * 0.99)] ?? Number.NaN;
  const taps = await measureTaps(browser, server.origin, entries);
  // A value equal to its ceiling passes; 6 against 5 adds ", OVER 5.0 ms".
  const over = (value: number, ceiling: number) => (value > ceiling ? `, OVER ${milliseconds(ceiling)}` : "");
  return [
    `index of ${words.words.length} words, first lookup included  ${milliseconds(ready)}${over(ready, readyCeiling)}`,
    `tapped form to entry  ${milliseconds(median(resolveTimes))}, slowest of a hundred ${milliseconds(slowest)}${over(slowest, resolveCeiling)}`,
    `plain map             ${milliseconds(median(mapTimes))}`,
    `${forms.length} forms, ${missing} not found`,
    `tap to sheet ${milliseconds(taps.sheet)}, to entry ${milliseconds(taps.entry)}${over(taps.entry, entryCeiling)}`,
  ];
};

/** From the tap on a word of an explanation to the painted sheet, and to the painted entry in it. */
async function measureTaps(browser: Browser, origin: string, more: WordIndexEntry[]) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true });
  const page = await context.newPage();
  // Set before the page opens, so its first load already gets the larger index. The app's own
  // items stay in it, as the search below needs a real word with an explanation.
  await page.route("**/word-index-all.json", async (route) => {
    const file = await (await route.fetch()).json();
    await route.fulfill({ json: { items: [...file.items, ...more] } });
  });
  await page.goto(`${origin}/?bridge=off`);
  await page.locator("[data-action=global-search]").first().click();
  await page.locator("#global-search-input").fill("padaria");
  await page.locator("#global-search-results .word-row-open").first().click();
  await page.locator(".word-page .notion .inline-word-lookup").first().waitFor();

  const times: { sheet: number; entry: number }[] = [];
  // Four words, then the same again and the first a third time, so the median covers both first
  // and repeated openings.
  for (const index of [0, 1, 2, 3, 0, 1, 2, 3, 0]) {
    times.push(await page.evaluate(tapWord, index));
    // A sheet left open would be found at once by the next tap and give a false short time.
    await page.locator("[data-action=close-player-word-peek]").first().click();
  }
  await context.close();
  return { sheet: median(times.map(({ sheet }) => sheet)), entry: median(times.map(({ entry }) => entry)) };
}

/** Runs in the page. */
async function tapWord(index: number): Promise<{ sheet: number; entry: number }> {
  // The function is sent to the page as source text, so it can use its argument and the page's
  // globals but nothing from this module.
  const start = performance.now();
  document.querySelectorAll<HTMLElement>(".word-page .notion .inline-word-lookup")[index]?.click();
  const times: number[] = [];
  // Both times count from the same click, so the time of the entry includes that of the sheet.
  for (const selector of [".dictionary-word-peek", ".dictionary-word-peek .notion"]) {
    // The frame that follows the one in which the element is found shows it.
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    times.push(performance.now() - start);
  }
  return { sheet: times[0] ?? Number.NaN, entry: times[1] ?? Number.NaN };
}
