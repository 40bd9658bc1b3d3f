/*
 * Checks how the blocks of an explanation become markup and which blocks are left out. Renderers
 * are judged by their output as a string, searched with patterns or compared whole, and filters by
 * the blocks they return. The `text` helper builds a block with a single fragment.
 */
import { expect, test } from "vitest";
import type { WordDetailBlock } from "../words/word-records";
import {
  filteredWordDetailBlock,
  interactiveWordText,
  isAuxiliaryWordDetailBlock,
  renderNotionBlock,
  renderNotionBlocks,
  richText,
} from "./detail-blocks";

const text = (value: string, type = "text"): WordDetailBlock => ({ type, richText: [{ text: value }] });

test("every Latin word is one button, with the joiners inside it", () => {
  const words = (value: string) =>
    [
      ...interactiveWordText(value)
        .toString()
        .matchAll(/data-word="([^"]*)"/g),
    ].map((match) => match[1]);
  // Hyphens and apostrophes join only between letters, so the one after "os" stays outside. A long
  // dash separates words, Chinese gets no button, and the typed tag counts as text, leaving "b" as
  // a word.
  expect(words("guarda-chuva: d’água — casa—rua, 伞 os' <b>")).toEqual([
    "guarda-chuva",
    "d’água",
    "casa",
    "rua",
    "os",
    "b",
  ]);
  expect(interactiveWordText('<img src=x onerror="1">').toString()).not.toContain("<img");
});

test("no line begins with the punctuation behind a word", () => {
  expect(interactiveWordText("fui、foi").toString()).toContain("fui</button>、</span>");
  const sentence = [{ text: "Fico em " }, { text: "casa", bold: true }, { text: ". Tu" }];
  const markup = richText(sentence, true).toString();
  expect(markup).toContain("</strong>.</span> ");
  // The full stop moves from the third fragment to the second; comparing the bare text shows that
  // it is neither lost nor doubled.
  expect(markup.replace(/<[^>]*>/g, "")).toBe("Fico em casa. Tu");
});

test("formatting nests from strong to highlight, links stay text", () => {
  const fragment = {
    text: "a<b",
    bold: true,
    italic: true,
    color: "yellow_background",
    href: "https://x.example",
  };
  expect(richText([fragment]).toString()).toBe(
    '<mark class="word-rich-highlight"><em><strong>a&lt;b</strong></em></mark>',
  );
});

test("numbered steps count on until something else stands between them", () => {
  // The empty string becomes a divider, which sets the count back, so "três" is 1 again.
  const steps = ["um", "dois", "", "três"].map((step) => text(step, step ? "numbered_list" : "divider"));
  const markup = renderNotionBlocks(steps, { interactive: false }).toString();
  expect([...markup.matchAll(/start="(\d)"/g)].map((match) => match[1])).toEqual(["1", "2", "1"]);
});

test("cards are always tappable, pictures come from the app's folder", () => {
  const card = { type: "callout", richText: [{ text: "nota" }], children: [text("casa")] };
  expect(renderNotionBlock(card, { interactive: false }).toString()).toContain('data-word="casa"');
  const picture = renderNotionBlock({ type: "image", source: "/word-assets/a.jpg" }, { interactive: true });
  expect(picture.toString()).toContain('src="word-details/word-assets/a.jpg"');
  expect(renderNotionBlock(text("", "alias"), { interactive: true }).toString()).toBe("");
});

test("rows that the header repeats are left out, explanations stay", () => {
  const link = { text: "casarão", pageId: "1" };
  const auxiliary = [
    text("词性：名词"),
    text("Nível A1"),
    text(" "),
    { type: "text", richText: [link, { text: " " }] },
  ];
  expect(auxiliary.every(isAuxiliaryWordDetailBlock)).toBe(true);
  // The first row contains a label word, but not at its start, where the pattern looks.
  const kept = [
    text("表示等级的词"),
    text("词性", "quote"),
    { type: "text", richText: [link, { text: "大房子" }] },
  ];
  // `some` makes a single wrongly dropped row fail the test; `every` would let it pass.
  expect(kept.some(isAuxiliaryWordDetailBlock)).toBe(false);
});

test("language names vanish only from the entry that carries them", () => {
  const block = { type: "callout", children: [text("Inglês"), text("mosteiro")] };
  expect(filteredWordDetailBlock(block, true)?.children).toEqual([text("mosteiro")]);
  expect(filteredWordDetailBlock(text("Espanhol"), true)).toBeUndefined();
  expect(filteredWordDetailBlock(block)).toBe(block);
});
