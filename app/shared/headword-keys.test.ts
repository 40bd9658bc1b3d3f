/*
 * Pins the keys by which headwords are compared, searched and identified, and the bounds within
 * which an imported ID exists. The expected hashes are fixed values, so a changed derivation step
 * shows up here as a different ID.
 */
import { expect, test } from "vitest";
import {
  normalizeWordSearch,
  videoDictionaryIdentity,
  videoTokenHeadwordIdentity,
  wordHeadwordIdentity,
} from "./headword-keys";

test("headword, search and token keys", () => {
  expect(wordHeadwordIdentity(" po\u0302r ")).toBe("p\u00f4r");
  expect(wordHeadwordIdentity("Casa  Grande")).toBe("casa  grande");
  expect(normalizeWordSearch("Ação")).toBe("acao");
  expect(normalizeWordSearch("Straße")).toBe("straße");
  expect(normalizeWordSearch(undefined)).toBe("");
  // The apostrophe is not among the stripped marks, so "'tis" keeps it. "casa ." keeps its blank
  // because trimming comes before the punctuation is cut.
  const tokens = { "¿Qué?": "qué", "(casa),": "casa", "“olá”": "olá", "'tis": "'tis", "casa .": "casa " };
  for (const [token, key] of Object.entries(tokens)) expect(videoTokenHeadwordIdentity(token)).toBe(key);
});

test("imported entries get the ID that the server derives", () => {
  const id = (word: string, tag: unknown) => videoDictionaryIdentity(word, tag)?.id;
  expect(videoDictionaryIdentity("abc", "en-US")).toEqual({
    languageTag: "en",
    headword: "abc",
    normalizedHeadword: "abc",
    id: "f34d8f84c2f4f76398743b1c5db6f9e5e6d7261111b258118f2274d45213636a",
  });
  expect(id("abc", "pt")).toBe("fa929ec2acbd321492418eb9710a3e7b44f9126e1806e5872237f8866716b699");
  // White space runs, letter case and the region after "-" or "_" don't count: both sides derive
  // from "en" and "ice cream".
  expect(id("Ice  Cream", "EN")).toBe(id("ice\tcream", "en_GB"));
  expect(id("ice cream", "es")).not.toBe(id("ice cream", "en"));
});

test("words and tags that can't have an imported ID", () => {
  const accepted = (word: string, tag: unknown) => videoDictionaryIdentity(word, tag) !== undefined;
  for (const tag of ["pt-x-foo", "x-abc", "", undefined, "e", "1"]) expect(accepted("casa", tag)).toBe(false);
  expect(accepted("casa", "por")).toBe(true);
  expect([accepted("ñ".repeat(320), "es"), accepted("ñ".repeat(321), "es")]).toEqual([true, false]);
  // The raw length is bounded before white space collapses: 1 + 2046 + 1 is 2048 and passes, one
  // blank more fails, though both would shrink to "a b".
  expect([accepted(`a${" ".repeat(2046)}b`, "en"), accepted(`a${" ".repeat(2047)}b`, "en")]).toEqual([
    true,
    false,
  ]);
  // A newline is not a refused control character; the last word fails because nothing is left
  // after trimming.
  for (const word of ["a\u0007", "a\u0000b", " \n "]) expect(accepted(word, "en")).toBe(false);
});
