/*
 * Checks the markup builder through its finished strings: what is escaped, what is joined and what
 * vanishes.
 */
import { describe, expect, it } from "vitest";
import { html, noMarkup, rawMarkup } from "./html";

describe("html", () => {
  it("escapes every value, also inside attributes, and an ampersand that already begins an entity", () => {
    // The value's own `&amp;` must come out as `&amp;amp;`, because escaping doesn't look for
    // existing entities.
    const title = `<b>&amp; "it's"`;
    expect(html`<i title="${title}">${title}</i>`.toString()).toBe(
      '<i title="&lt;b&gt;&amp;amp; &quot;it&#039;s&quot;">&lt;b&gt;&amp;amp; &quot;it&#039;s&quot;</i>',
    );
  });

  it("nests its own results and joins lists, whose texts are escaped too", () => {
    const rows = ["a", "<"].map((word) => html`<li>${word}</li>`);
    expect(html`<ul>${rows}${[1, "&"]}</ul>`.toString()).toBe("<ul><li>a</li><li>&lt;</li>1&amp;</ul>");
  });

  it("writes 0 and leaves nothing for what isn't there", () => {
    // `true` is written out, since only false, null and undefined are dropped; `noMarkup` is empty
    // markup.
    expect(html`${0}|${""}|${false}|${null}|${undefined}|${noMarkup}|${true}`.toString()).toBe("0||||||true");
  });

  it("lets raw markup in by its one door", () => {
    expect(html`<p>${rawMarkup("<em>x</em>")}</p>`.toString()).toBe("<p><em>x</em></p>");
  });
});
