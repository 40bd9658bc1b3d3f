/*
 * Checks how dictionary tags fold into vocabularies: Portuguese, English and Spanish lose their
 * region, other languages keep it, a private-use tag stays whole, and absent or malformed tags
 * count as Portuguese.
 */
import { expect, test } from "vitest";
import { dictionaryLearningLanguage, dictionaryPrimaryLanguage } from "./learning-language";

test("every tag leads to the vocabulary it belongs to", () => {
  const languages: [unknown, string][] = [
    ["pt_PT", "pt"],
    ["PT-pt", "pt"],
    ["es-419", "es"],
    ["en-GB", "en"],
    ["fr-CA", "fr-CA"],
    ["pt-x-legal", "pt-x-legal"],
    ["", "pt"],
    [undefined, "pt"],
    [7, "pt"],
    ["not a tag", "pt"],
  ];
  for (const [tag, language] of languages)
    expect(dictionaryLearningLanguage(tag), String(tag)).toBe(language);
  expect(dictionaryPrimaryLanguage("pt-x-legal")).toBe("pt");
});
