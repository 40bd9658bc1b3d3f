/*
 * Speaks dictionary words and builds the markup for an entry's pronunciation. Speech goes to the
 * native shell where there is one, else to the browser's speechSynthesis, and one shared owner
 * variable tells a later stop which of the two to silence. The markup side makes the language tag
 * canonical first, then either extracts labelled spellings from English definitions or chooses the
 * buttons, whose data attributes carry the word and locale to speak.
 */
import { canonicalDictionaryLanguageTag, dictionaryPrimaryLanguage } from "../shared/learning-language";
import { html, type Markup, noMarkup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import { NATIVE } from "../shell/native";
import { shell } from "../shell/state";

/** Who speaks at the moment: the native shell, or an utterance of the web view. */
let dictionaryWordSpeechOwner: "native" | SpeechSynthesisUtterance | undefined;

/** Speaks a word. What was spoken before ends. */
export function speakDictionaryWord(word: string, locale?: string): void {
  const language = locale || (shell.language === "portuguesePT" ? "pt-PT" : "pt-BR");
  if (NATIVE) {
    dictionaryWordSpeechOwner = "native";
    NATIVE.speak?.(word, language);
  } else if ("speechSynthesis" in globalThis) {
    stopDictionaryWordSpeech();
    const utterance = new SpeechSynthesisUtterance(word);
    utterance.lang = language;
    const release = () => {
      // Cancelling can deliver the old utterance's end or error event after a new one has become
      // owner. The comparison keeps that late event from clearing the new owner.
      if (dictionaryWordSpeechOwner === utterance) dictionaryWordSpeechOwner = undefined;
    };
    utterance.onend = release;
    utterance.onerror = release;
    dictionaryWordSpeechOwner = utterance;
    speechSynthesis.speak(utterance);
  }
}

export function stopDictionaryWordSpeech(): void {
  const owner = dictionaryWordSpeechOwner;
  // Cleared before the cancel, so the utterance's own release finds nothing to do and a second
  // stop has no effect.
  dictionaryWordSpeechOwner = undefined;
  if (owner === "native") NATIVE?.stopSpeech?.();
  else if (owner) speechSynthesis.cancel();
}

interface PronouncedSource {
  definitionHTML?: string;
  definitionText?: string;
}

export interface ImportedPronunciation {
  label: "BrE" | "NAmE";
  phonetic: string;
}

/** The phonetic spellings that English dictionaries write into their definitions; at most two. */
export function importedDictionaryPronunciations(
  sources: readonly PronouncedSource[] = [],
): ImportedPronunciation[] {
  const found = new Map<string, ImportedPronunciation>();
  for (const source of sources) {
    // Tags and the written-out forms of the non-breaking space become plain spaces, because the
    // pattern below allows only white space between label and slash. A label in bold followed by
    // &nbsp; thus still meets its spelling.
    const text = (source.definitionHTML || source.definitionText || "")
      .replace(/<[^>]*>/g, " ")
      .replace(/&nbsp;|&#160;|&#x0*a0;/gi, " ");
    // Takes 1 to 80 characters between slashes, without a line break, so a stray slash can't
    // swallow the text up to a distant one.
    for (const [, label = "", spelling = ""] of text.matchAll(/(BrE|NAmE)\s*(\/[^/\r\n<>]{1,80}\/)/gi)) {
      const pronunciation: ImportedPronunciation = {
        label: label.toLowerCase() === "bre" ? "BrE" : "NAmE",
        phonetic: spelling.replace(/\s+/g, ""),
      };
      // White space is already gone, so "BrE /ˈwɔː tə/" and "BrE /ˈwɔːtə/" share one key. The
      // limit of two counts different pairs of label and spelling, so both results may be BrE.
      found.set(`${pronunciation.label} ${pronunciation.phonetic}`, pronunciation);
      if (found.size === 2) return [...found.values()];
    }
  }
  return [...found.values()];
}

interface SpeechButton {
  locale: string;
  label: string;
  code?: string;
  isActive?: boolean;
}

function speechButtons(languageTag: string): SpeechButton[] {
  switch (dictionaryPrimaryLanguage(languageTag)) {
    case "pt": {
      // Expects the canonical tag with a hyphen. Every other Portuguese tag, plain "pt" included,
      // makes the Brazilian button active.
      const isEuropean = languageTag.toLowerCase() === "pt-pt";
      return [
        { locale: "pt-BR", label: "🇧🇷", code: "PT-BR", isActive: !isEuropean },
        { locale: "pt-PT", label: "🇵🇹", code: "PT-PT", isActive: isEuropean },
      ];
    }
    case "en":
      return [
        { locale: "en-US", label: "🇺🇸 EN-US" },
        { locale: "en-GB", label: "🇬🇧 EN-GB" },
      ];
    case "es":
      return [{ locale: "es-ES", label: "🇪🇸 ES" }];
    default:
      return [{ locale: languageTag, label: languageTag }];
  }
}

interface PronouncedDetail {
  languageTag?: string;
  headword?: string;
  sources?: readonly PronouncedSource[];
}

/** The pronunciation line of an entry ("text"), or the buttons that speak its headword ("buttons"). */
export function importedDictionaryPronunciationsHTML(
  detail: PronouncedDetail,
  part: "text" | "buttons",
): Markup {
  const languageTag = canonicalDictionaryLanguageTag(detail.languageTag);
  const language = dictionaryPrimaryLanguage(languageTag);
  if (part === "text") {
    const pronunciations = language === "en" ? importedDictionaryPronunciations(detail.sources) : [];
    if (pronunciations.length === 0) return noMarkup;
    return html`<div class="imported-pronunciation-row">${pronunciations.map(
      ({ label, phonetic }) => html`<span><b>${label}</b> ${phonetic}</span>`,
    )}</div>`;
  }
  const spanish = tr("朗读西语", "Listen in Spanish", "Ouvir em espanhol");
  return html`${speechButtons(languageTag).map(
    ({ locale, label, code, isActive }) => html`<button type="button"
      class="speech-pill ${language === "es" && "spanish-pronunciation-pill"} ${isActive && "active"}"
      data-action="speak-word" data-word="${detail.headword}" data-locale="${locale}"
      aria-label="${language === "es" ? spanish : `${detail.headword ?? ""} ${locale}`}">
      ${svgIcon("volume")}<span>${label}${code && html`<small>${code}</small>`}</span></button>`,
  )}`;
}
