import { html, type Markup, type MarkupValue } from "../shell/html";
import { player } from "./state";

/** Where a sentence outside the player came from; it decides the lookup languages of its words. */
export interface VideoLookupContext {
  enteredArea?: string | undefined;
  subtitleSource?: string | undefined;
}

const WORD =
  /[A-Za-z\u00C0-\u00D6\u00D8-\u00F6\u00F8-\u00FF][A-Za-z\u00C0-\u00D6\u00D8-\u00F6\u00F8-\u00FF\p{M}'\u2019-]*/gu;

function sessionSubtitleLanguage(): string {
  const session = player.session;
  const language = session?.loadedSubtitleSourceLanguage ?? session?.preferredMediaLanguage;
  if (language === "EN") return "en";
  return language === "ES" ? "es" : "pt";
}

/** A subtitle text whose words are buttons that look the word up; everything between them stays text. */
export function interactiveSubtitleHTML(
  text: string,
  sourceLanguageTag?: string,
  videoLookupContext?: VideoLookupContext,
): Markup {
  const language = sourceLanguageTag || sessionSubtitleLanguage();
  const context =
    videoLookupContext &&
    html` data-video-area="${videoLookupContext.enteredArea ?? ""}" data-video-source="${videoLookupContext.subtitleSource ?? ""}"`;
  const wordButton = (word: string) =>
    html`<button type="button" class="subtitle-word" data-action="subtitle-word" data-word="${word}" data-language="${language}"${context}>${word}</button>`;
  return html`${text.split(/(\s+)/).map((chunk) => wordsOfChunk(chunk, wordButton))}`;
}

/** The words between two blanks, with what adheres to them: a line must not break before a full stop. */
function wordsOfChunk(chunk: string, wordButton: (word: string) => Markup): MarkupValue {
  const pieces: MarkupValue[] = [];
  let end = 0;
  for (const match of chunk.matchAll(WORD)) {
    if (match.index > end) pieces.push(chunk.slice(end, match.index));
    pieces.push(wordButton(match[0]));
    end = match.index + match[0].length;
  }
  if (end < chunk.length) pieces.push(chunk.slice(end));
  return end > 0 && pieces.length > 1 ? html`<span class="subtitle-chunk">${pieces}</span>` : pieces;
}
