import { loadExactImportedDetailForWord } from "../dictionaries/imported-lookups";
import { endPlayerHold } from "../player/rate";
import { player } from "../player/state";
import type { VideoLookupContext } from "../player/subtitle-words";
import { dictionaryLearningLanguage, dictionaryPrimaryLanguage } from "../shared/learning-language";
import { accountContext, currentAccountContext } from "../shell/account-context";
import { $, $$, elementFromMarkup, setMarkup } from "../shell/dom";
import { failureText } from "../shell/failure-text";
import { rememberFocus } from "../shell/focus";
import { installBottomSheetGesture } from "../shell/gestures/sheet-drag";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { isAbort } from "../shell/problems";
import { id } from "../shell/text";
import { mountImportedDictionaryFrames } from "./dictionary-frames";
import { fitWordEntryTitles } from "./entry-header";
import type { OwnWordPayload, WordLookupPayload } from "./lookup-payload";
import { resolveVideoWordLookup } from "./lookup-resolver";
import { isASCIIEnglishLookupCandidate } from "./lookup-token";
import {
  type PeekContext,
  peekEntryHTML,
  peekFailureHTML,
  peekLoadingHTML,
  peekNotFoundHTML,
  unfinishedEntryHTML,
} from "./peek-markup";
import { pausePlayerForPeek, resumePlayerAfterPeek } from "./player-pause";
import { returnToPlace, scrollPlaceOf } from "./scroll-place";
import { populateImportedDictionarySlot } from "./source-sections";
import { lookup, type PeekOptions, type WordPeekEntry } from "./state";
import { stopDictionaryWordSpeech } from "./word-speech";

/** Told of every lookup that fails or finds nothing. The sheet itself says so to the learner. */
export type FailureObserver = (error: unknown) => void;

/**
 * The sheets that show a tapped word without leaving the screen. A word tapped inside a sheet opens over it, and
 * closing returns to the word before, where it was read. Over the player the sheet also pauses the video.
 */

interface PeekRequest extends WordPeekEntry {
  context: PeekContext;
  host: HTMLElement;
  enteredArea: string | undefined;
  subtitleSource: string | undefined;
  /** Whether the screen still stands that the word was tapped on. */
  ownerIsCurrent: () => boolean;
  onLookupFailure?: FailureObserver | undefined;
}

const SHEETS = ".player-word-peek";
const HOSTS = [".reader-view", ".word-page", ".grammar-page", ".favorite-sentences-page"];
const contextOf = (sheet: HTMLElement): PeekContext =>
  sheet.dataset.peekContext === "player" ? "player" : "dictionary";

const sheetOf = (context: PeekContext) => $(`${SHEETS}[data-peek-context="${context}"]`);
const scrollerOf = (sheet: Element | undefined) => sheet && $(".player-word-peek-scroll", sheet);
const sectionOf = (sheet: HTMLElement): HTMLElement => sheet.firstElementChild as HTMLElement;

/** Gives the focus back to what opened a sheet. */
const openers = new WeakMap<HTMLElement, () => boolean>();
/** What each sheet was last filled with: the same content is not drawn again. */
const filledWith = new WeakMap<HTMLElement, string>();

/** A content page with a sheet on it rises above the bottom navigation. */
function syncWordPeekStacking(): void {
  for (const backdrop of $$(".content-page-backdrop")) {
    backdrop.classList.toggle(
      "word-peek-active",
      $(`${SHEETS}.dictionary-word-peek`, backdrop) !== undefined,
    );
  }
}

/** The sheet to fill. One that is open keeps showing its word until the next is ready. */
function prepareWordPeek(host: HTMLElement, context: PeekContext): HTMLElement {
  stopDictionaryWordSpeech();
  let sheet = sheetOf(context);
  if (sheet && sheet.parentElement !== host) {
    sheet.remove();
    sheet = undefined;
  }
  if (sheet) sheet.classList.add("awaits-word");
  else sheet = openSheet(host, context);
  sheet.setAttribute("aria-busy", "true");
  syncWordPeekStacking();
  return sheet;
}

function openSheet(host: HTMLElement, context: PeekContext): HTMLElement {
  const sheet = elementFromMarkup(html`<div id="${context}-word-peek-${lookup.wordPeekRequestID}-${id()}"
    class="player-word-peek ${context === "dictionary" && "dictionary-word-peek"}" data-peek-context="${context}"
    data-action="leave-word-peek">
    <section role="dialog" aria-modal="true" aria-label="${tr("词条详情", "Word details", "Detalhes da palavra")}" tabindex="-1">${peekLoadingHTML()}</section>
  </div>`);
  const giveFocusBack = rememberFocus(document.body);
  if (giveFocusBack) openers.set(sheet, giveFocusBack);
  host.append(sheet);
  const section = sectionOf(sheet);
  installBottomSheetGesture(section, () => closePlayerWordPeek(true, sheet));
  section.focus({ preventScroll: true });
  return sheet;
}

function removeSheet(sheet: HTMLElement): void {
  sheet.remove();
  syncWordPeekStacking();
  openers.get(sheet)?.();
}

function fillSheet(sheet: HTMLElement, content: Markup, scrollTop = 0): void {
  sheet.classList.remove("awaits-word");
  sheet.removeAttribute("aria-busy");
  const text = content.toString();
  if (filledWith.get(sheet) === text) return;
  filledWith.set(sheet, text);
  const section = sectionOf(sheet);
  const hadFocus = section.contains(document.activeElement);
  const keepFocus = rememberFocus(section);
  setMarkup(section, content);
  if (hadFocus && !keepFocus?.()) section.focus({ preventScroll: true });
  const scroller = scrollerOf(sheet);
  if (scroller) returnToPlace(scroller, scrollTop);
  fitWordEntryTitles(sheet);
}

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
  void populateImportedDictionarySlot(payload.slotID, request, isCurrent);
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
  const sheet = prepareWordPeek(request.host, request.context);
  const isCurrent = () =>
    requestID === lookup.wordPeekRequestID &&
    currentAccountContext(account) &&
    sheet.isConnected &&
    request.ownerIsCurrent();
  const fail = (error: unknown, message: Markup) => {
    request.onLookupFailure?.(error);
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
    if (!payload.imported) void completePayload(sheet, payload, isCurrent);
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
    void showAgain(context, series.current);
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
