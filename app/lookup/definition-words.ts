/*
 * Turns the words of a definition that is already in a DOM tree into tappable spans. The text
 * nodes are gathered first, then `definitionWords` finds the words in each, and a node with words
 * gives way to spans with the text between them kept.
 */
import { canonicalDictionaryLanguageTag } from "../shared/learning-language";
import { definitionWords } from "./lookup-token";

const UNTOUCHED_PARENTS = new Set(["AUDIO", "CODE", "KBD", "PRE", "SAMP", "SCRIPT", "STYLE"]);
const DICTIONARY_LINKS = "[data-dictionary-entry], [data-dictionary-asset]";

function tapTarget(
  document: Document,
  word: string,
  languageTag: string,
  dictionaryID?: string,
): HTMLElement {
  const target = document.createElement("span");
  target.textContent = word;
  target.dataset.dictionaryEntry = word;
  target.dataset.action = "dictionary-cross-reference";
  target.dataset.word = word;
  target.dataset.language = languageTag;
  if (dictionaryID) target.dataset.dictionaryId = dictionaryID;
  target.setAttribute("role", "button");
  target.tabIndex = 0;
  return target;
}

/** Makes every word of a definition tappable, but for those that the dictionary itself links. */
export function makeDictionaryDefinitionWordsClickable(
  root: DocumentFragment | Element | undefined,
  language: string,
  dictionaryID?: string,
): void {
  if (!root) return;
  const document = root.ownerDocument;
  const languageTag = canonicalDictionaryLanguageTag(language);
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  // Gathered before anything is replaced, since the walker would lose its place once its current
  // node left the tree.
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  for (const text of texts) {
    const parent = text.parentElement;
    if (!text.data.trim() || (parent && UNTOUCHED_PARENTS.has(parent.tagName))) continue;
    if (parent?.closest(DICTIONARY_LINKS)) continue;
    const rebuilt: (string | HTMLElement)[] = [];
    let end = 0;
    for (const { word, start } of definitionWords(text.data, languageTag)) {
      // Skips a word that overlaps the previous one: after a word covering 0 to 5, one starting at
      // 3 would repeat text already placed.
      if (start < end) continue;
      rebuilt.push(text.data.slice(end, start), tapTarget(document, word, languageTag, dictionaryID));
      end = start + word.length;
    }
    if (rebuilt.length > 0) text.replaceWith(...rebuilt, text.data.slice(end));
  }
}
