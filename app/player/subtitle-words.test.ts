/*
 * Checks which parts of a subtitle text become word buttons and which data attributes those
 * buttons carry, by comparing the generated markup as a string.
 */
import { expect, test } from "vitest";
import { interactiveSubtitleHTML } from "./subtitle-words";

/** Buttons in brackets, so that a sentence shows at a glance where it can be tapped. */
const tappable = (text: string) =>
  String(interactiveSubtitleHTML(text))
    .replace(/<button[^>]*>(.*?)<\/button>/g, "[$1]")
    .replace(/<\/?span[^>]*>/g, "");

test("words are buttons, all the rest is escaped text", () => {
  // Digits end a word, an apostrophe can't begin one, and a combining accent stays with its
  // letter. The œ lies outside the accepted letter ranges, so it splits "cœur" in two.
  const lines: [string, string][] = [
    ["Não, obrigado!", "[Não], [obrigado]!"],
    ["guarda-chuva d'água", "[guarda-chuva] [d&#039;água]"],
    ["B2 em 2024 'cê", "[B]2 [em] 2024 &#039;[cê]"],
    ["cafe\u0301 <b> & 你好", "[cafe\u0301] &lt;[b]&gt; &amp; 你好"],
    ["cœur", "[c]œ[ur]"],
  ];
  for (const [text, expected] of lines) expect(tappable(text)).toBe(expected);
});

test("a word carries what its lookup needs, escaped", () => {
  const markup = String(interactiveSubtitleHTML("d'água", "es", { enteredArea: '"BR' }));
  expect(markup).toContain(
    'data-word="d&#039;água" data-language="es" data-video-area="&quot;BR" data-video-source=""',
  );
  // Without a lookup context both video attributes are left out, not written empty.
  expect(String(interactiveSubtitleHTML("oi"))).not.toContain("data-video");
});
