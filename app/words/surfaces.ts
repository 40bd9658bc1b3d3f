import { schedulePassiveRender } from "../shell/passive-render";
import { shell } from "../shell/state";
import { vocabularyPort } from "./ports";
import { words } from "./state";

/** Brings what shows the vocabulary or the dictionaries up to date, without moving it under the finger. */
export function refreshVocabularySurfaces(): void {
  if (shell.tab === "words" && words.wordSection !== "hub") vocabularyPort.refreshResults(true);
  else if (shell.tab === "words" || shell.tab === "profile") schedulePassiveRender();
  vocabularyPort.refreshSavedWords();
}
