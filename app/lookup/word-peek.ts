import { loadExactImportedDetailForWord } from "../dictionaries/imported-lookups";
import { endPlayerHold } from "../player/rate";
import { player } from "../player/state";
import type { VideoLookupContext } from "../player/subtitle-words";
import { dictionaryLearningLanguage, dictionaryPrimaryLanguage } from "../shared/learning-language";
import { accountContext, currentAccountContext } from "../shell/account-context";
import { $, $$, elementFromMarkup } from "../shell/dom";
import { failureText } from "../shell/failure-text";
import type { Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { attempt, isAbort } from "../shell/problems";
import { mountImportedDictionaryFrames } from "./dictionary-frames";
import type { OwnWordPayload, WordLookupPayload } from "./lookup-payload";
import { resolveVideoWordLookup } from "./lookup-resolver";
import { isASCIIEnglishLookupCandidate } from "./lookup-token";
import {
  type PeekContext,
  peekEntryHTML,
  peekFailureHTML,
  peekNotFoundHTML,
  unfinishedEntryHTML,
} from "./peek-markup";
import {
  contextOf,
  fillSheet,
  prepareWordPeek,
  removeSheet,
  SHEETS,
  scrollerOf,
  sheetOf,
  syncWordPeekStacking,
} from "./peek-sheet";
import { pausePlayerForPeek, resumePlayerAfterPeek } from "./player-pause";
import { scrollPlaceOf } from "./scroll-place";
import { populateImportedDictionarySlot } from "./source-sections";
import { lookup, type PeekOptions, type WordPeekEntry } from "./state";
import { stopDictionaryWordSpeech } from "./word-speech";

/**
 * The sheets that show a tapped word without leaving the screen. A word tapped inside a sheet opens over it, and
 * closing returns to the word before, where it was read. Over the player the sheet also pauses the video.
 */

/** Told of every lookup that fails or finds nothing. The sheet itself says so to the learner. */
export type FailureObserver = (error: unknown) => void;

interface PeekRequest extends WordPeekEntry {
  context: PeekContext;
  host: HTMLElement;
  enteredArea: string | undefined;
  subtitleSource: string | undefined;
  /** Whether the screen still stands that the word was tapped on. */
  ownerIsCurrent: () => boolean;
  onLookupFailure?: FailureObserver | undefined;
}

const HOSTS = [".reader-view", ".word-page", ".grammar-page", ".favorite-sentences-page"];

/** Shows an entry, and fills in what the imported dictionaries say once it is complete. */
function showPayload(
  sheet: HTMLElement,
  payload: WordLookupPayload,
  scrollTop: number,
  isCurrent: () => boolean,
): void {
  // The words of the entry are looked up in its language.
  sheet.dataset.dictionaryEntryLanguage = payload.resolvedLanguage;
  fillSheet(sheet, peekEntryHTML(payload, contextOf(sheet)), scrollTop);
  mountImportedDictionaryFrames(sheet);
  if (payload.imported || payload.bodyRequest || !payload.slotID) return;
  const { entry, resolvedLanguage, importedRequest } = payload;
  const request = importedRequest ?? loadExactImportedDetailForWord(entry.word, resolvedLanguage);
  populateImportedDictionarySlot(payload.slotID, request, isCurrent);
}

/** Loads the rest of an entry that shows with what was at hand. */
async function completePayload(
  sheet: HTMLElement,
  { bodyRequest, slotID }: OwnWordPayload,
  isCurrent: () => boolean,
): Promise<void> {
  if (!bodyRequest) return;
  sheet.setAttribute("aria-busy", "true");
  try {
    const complete = await bodyRequest();
    if (!isCurrent()) return;
    const payload = complete.imported || !slotID ? complete : { ...complete, slotID };
    showPayload(sheet, payload, scrollPlaceOf(scrollerOf(sheet)), isCurrent);
  } catch (error) {
    if (!isCurrent()) return;
    sheet.removeAttribute("aria-busy");
    scrollerOf(sheet)?.append(
      elementFromMarkup(unfinishedEntryHTML(isAbort(error) ? "" : failureText(error))),
    );
  }
}

async function openPeek(request: PeekRequest): Promise<boolean> {
  lookup.wordPeekRequestID += 1;
  const requestID = lookup.wordPeekRequestID;
  const account = accountContext();
  stopDictionaryWordSpeech();
  const sheet = prepareWordPeek(request.host, request.context, (opened) => closePlayerWordPeek(true, opened));
  const isCurrent = () =>
    requestID === lookup.wordPeekRequestID &&
    currentAccountContext(account) &&
    sheet.isConnected &&
    request.ownerIsCurrent();
  const fail = (error: unknown, message: Markup) => {
    attempt(() => request.onLookupFailure?.(error));
    if (!isAbort(error) && isCurrent()) fillSheet(sheet, message);
    return false;
  };
  try {
    const payload = await resolveVideoWordLookup(
      request.word,
      request.enteredArea,
      request.subtitleSource,
      isCurrent,
    );
    if (!isCurrent()) return true;
    if (!payload) {
      const text = tr(
        `词库中未找到“${request.word}”`,
        `“${request.word}” was not found in the dictionary`,
        `“${request.word}” não foi encontrado no dicionário`,
      );
      return fail(new Error(text), peekNotFoundHTML(text));
    }
    showPayload(sheet, payload, request.scrollTop, isCurrent);
    if (!payload.imported) completePayload(sheet, payload, isCurrent);
    return true;
  } catch (error) {
    return fail(error, peekFailureHTML(request.word, error));
  }
}

/** Keeps the open word, and where it was read, under the next one. */
function stackCurrent(context: PeekContext, next: WordPeekEntry): void {
  const series = lookup.peeks[context];
  if (series.current) {
    series.stack.push({ ...series.current, scrollTop: scrollPlaceOf(scrollerOf(sheetOf(context))) });
  }
  series.current = next;
}

/** The languages of the video that plays: where the learner entered, and what the subtitles are in. */
function sessionLanguages() {
  const { session } = player;
  return {
    enteredArea: session?.lookupEnteredArea || session?.preferredMediaLanguage,
    subtitleSource: session?.loadedSubtitleSourceLanguage,
    selection: session?.loadedSubtitleSelectionIdentity,
    episodeID: session?.episode.id,
  };
}

function showPlayerPeek(entry: WordPeekEntry): Promise<boolean> {
  const { session } = player;
  const host = $(".player-page");
  if (!session || !host) return Promise.resolve(false);
  endPlayerHold(session);
  pausePlayerForPeek(session);
  const languages = sessionLanguages();
  const asTapped = JSON.stringify(languages);
  return openPeek({
    ...entry,
    context: "player",
    host,
    enteredArea: languages.enteredArea,
    subtitleSource: languages.subtitleSource,
    ownerIsCurrent: () => session === player.session && JSON.stringify(sessionLanguages()) === asTapped,
  });
}

/** Shows a word of the subtitles over the player. False when nothing opened or nothing was found. */
export async function openPlayerWordPeek(tapped: string): Promise<boolean> {
  const word = tapped.trim();
  if (!word || !player.session || !$(".player-page")) return false;
  if (!player.session.wordPeekOpen) lookup.peeks.player = { current: undefined, stack: [] };
  const entry = { word, scrollTop: 0 };
  stackCurrent("player", entry);
  return showPlayerPeek(entry);
}

function showDictionaryPeek(entry: WordPeekEntry, onLookupFailure?: FailureObserver): Promise<boolean> {
  const host = HOSTS.map((selector) => $(selector)).find(Boolean) ?? document.body;
  const reader = $(".reader-view");
  const language = dictionaryLearningLanguage(entry.languageTag ?? "pt");
  const isPerhapsEnglish =
    dictionaryPrimaryLanguage(language) === "pt" && isASCIIEnglishLookupCandidate(entry.word);
  const { enteredArea, subtitleSource } = entry.videoLookupContext ?? {
    enteredArea: language,
    subtitleSource: isPerhapsEnglish ? "en" : undefined,
  };
  return openPeek({
    ...entry,
    context: "dictionary",
    host,
    enteredArea,
    subtitleSource,
    ownerIsCurrent: () => host.isConnected && (!reader || reader === $(".reader-view")),
    onLookupFailure,
  });
}

/** Shows a word over any page but the player. False when nothing opened or nothing was found. */
export async function openDictionaryWordPeek(
  tapped: string,
  options: PeekOptions = {},
  onLookupFailure?: FailureObserver,
): Promise<boolean> {
  const word = tapped.trim();
  if (!word) return false;
  const entry = { word, scrollTop: 0, ...options };
  stackCurrent("dictionary", entry);
  return showDictionaryPeek(entry, onLookupFailure);
}

const showAgain = (context: PeekContext, entry: WordPeekEntry): Promise<boolean> =>
  context === "player" ? showPlayerPeek(entry) : showDictionaryPeek(entry);

/** Looks the word of a sheet up once more, after a failure. */
export async function retryWordPeek(button: Element): Promise<void> {
  const sheet = button.closest<HTMLElement>(SHEETS);
  const context = sheet && contextOf(sheet);
  const entry = context && lookup.peeks[context].current;
  if (entry) await showAgain(context, entry);
}

/** Closes the top word of a sheet. The one under it comes back; after the last, playback does if it ran before. */
export function closePlayerWordPeek(resume = true, sheet = $(SHEETS)): void {
  lookup.wordPeekRequestID += 1;
  stopDictionaryWordSpeech();
  if (!sheet) return;
  const context = contextOf(sheet);
  const series = lookup.peeks[context];
  series.current = series.stack.pop();
  if (series.current) {
    showAgain(context, series.current);
    return;
  }
  removeSheet(sheet);
  if (context === "player") resumePlayerAfterPeek(resume);
}

/** Removes every sheet, because the page under it goes. What was paused stays paused. */
export function discardWordPeeks(): void {
  stopDictionaryWordSpeech();
  lookup.wordPeekRequestID += 1;
  for (const sheet of $$(SHEETS)) sheet.remove();
  syncWordPeekStacking();
  lookup.peeks = { player: { current: undefined, stack: [] }, dictionary: { current: undefined, stack: [] } };
  resumePlayerAfterPeek(false);
}

/** The topmost sheet. */
export const openWordPeek = (): HTMLElement | undefined => $$(SHEETS).at(-1);

/** The video context that a sheet's words pass on. */
export function peekLookupContext(element: Element): VideoLookupContext | undefined {
  return element.closest(".dictionary-word-peek")
    ? lookup.peeks.dictionary.current?.videoLookupContext
    : undefined;
}
