/** Inflected forms of English words: the irregular ones from a list, the others by rule. */

export interface EnglishForms {
  /** Base form to its past tense and past participle. */
  verbs: Map<string, [past: string, participle: string]>;
  plurals: Map<string, string>;
  /** Base form to forms that follow no rule at all. */
  others: Map<string, string[]>;
}

export function parseEnglishForms(text: string): EnglishForms {
  const forms: EnglishForms = { verbs: new Map(), plurals: new Map(), others: new Map() };
  for (const line of text.split("\n")) {
    if (!line.trim() || line.startsWith("#")) continue;
    const [base = "", second = "", third = "", ...rest] = line.trim().split(" ");
    if (second === "=") forms.plurals.set(base, third);
    else if (second === "<") forms.others.set(base, [third, ...rest].filter(Boolean));
    else forms.verbs.set(base, [second, third]);
  }
  return forms;
}

/** "stop" doubles its last letter, "look" and "listen" don't. */
const DOUBLING = /^(?:(?:[^aeiou]|qu)*[aeiou][bdglmnprt]|begin|forget)$/;
const doubled = (word: string): string => (DOUBLING.test(word) ? word + word.at(-1) : word);

function withEnding(word: string, ending: "ed" | "er" | "est"): string {
  if (word.endsWith("e")) return word + ending.slice(1);
  return doubled(word.replace(/(?<=[^aeiou])y$/, "i")) + ending;
}

function withS(word: string): string {
  if (/[^aeiou]y$/.test(word)) return `${word.slice(0, -1)}ies`;
  return word + (/(?:[sxzo]|[cs]h)$/.test(word) ? "es" : "s");
}

function withIng(word: string): string {
  if (word.endsWith("ie")) return `${word.slice(0, -2)}ying`;
  const stem = /[^eoy]e$/.test(word) ? word.slice(0, -1) : doubled(word);
  return `${stem}ing`;
}

/** All forms but the base itself. `parts` are the codes of the dictionary's sources. */
export function englishFormsOf(word: string, parts: Iterable<string>, irregular: EnglishForms): string[] {
  const forms = [...(irregular.others.get(word) ?? [])];
  if (/^[a-z]+$/.test(word)) {
    for (const part of parts) {
      if (part === "v" && !irregular.others.has(word)) {
        const past = irregular.verbs.get(word) ?? [withEnding(word, "ed")];
        forms.push(...past, word === "have" ? "has" : withS(word), withIng(word));
      } else if (part === "n") {
        forms.push(irregular.plurals.get(word) ?? withS(word));
      } else if (
        part === "adj" &&
        !irregular.others.has(word) &&
        /^[^aeiou]*[aeiou]{1,2}[^aeiou]*(?:[ey]|$)$/.test(word)
      ) {
        forms.push(withEnding(word, "er"), withEnding(word, "est"));
      }
    }
  }
  return [...new Set(forms)].filter((form) => form !== word);
}
