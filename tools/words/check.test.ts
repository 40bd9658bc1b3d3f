/*
 * Runs small vocabulary texts through parser and checks together: a sound entry must give no
 * faults, and each broken copy must give the expected one with its place.
 */
import { expect, it } from "vitest";
import { wordFaults } from "./check";
import { parseWords } from "./source";

const SOUND = `
casa  f A1 /ˈkazɐ/ house
房子；家
指供人居住的房屋。
- Minha *casa* fica perto. | 我家很近。
`;

function faultsOf(text: string): string[] {
  const { words, faults } = parseWords(text, "home.txt");
  return [...faults, ...wordFaults(words)];
}

it("names the place of each fault that would reach a learner", () => {
  expect(faultsOf(SOUND)).toEqual([]);
  // Each case spoils one spot of the sound entry. The last repeats it with a capital letter, which
  // must still count as the same headword.
  const cases: [broken: string, fault: string][] = [
    [SOUND.replace("  f A1", " f A1"), "the first line is not"],
    [SOUND.replace("f A1", "x A1"), 'the unknown part of speech "x"'],
    [SOUND.replace("A1", "A9"), 'the unknown level "A9"'],
    [SOUND.replace("房子；家", "house"), "has no Chinese meaning"],
    [SOUND.replace("。\n-", ".\n-"), "western punctuation"],
    [SOUND.replace("*casa*", "casa"), "is not marked in the example"],
    [SOUND.replace(" | 我家很近。", ""), "without a whole translation"],
    [`${SOUND}= lar\n`, 'names "lar", which has no entry'],
    [`${SOUND}\n${SOUND.replace("casa ", "Casa ")}`, "is already at home.txt:2"],
  ];
  for (const [broken, fault] of cases) {
    // Tests the start of the joined text, so it covers the place of the first fault.
    expect(faultsOf(broken).join("\n"), fault).toMatch(/^home\.txt:\d+: /);
    expect(faultsOf(broken).join("\n")).toContain(fault);
  }
});
