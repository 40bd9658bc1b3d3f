import { dictionaryLearningLanguage } from "../shared/learning-language";
import { storeText } from "../shell/storage";
import { words } from "./state";

/** Keeps a learning language for this and later starts. */
export function storeWordLanguage(tag: string): void {
  words.wordLanguageTag = dictionaryLearningLanguage(tag);
  storeText("veltrana.wordLanguageTag", words.wordLanguageTag);
}
