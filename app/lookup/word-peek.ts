import { loadExactImportedDetailForWord } from "../dictionaries/imported-lookups";
import { endPlayerHold } from "../player/rate";
import { player } from "../player/state";
import type { VideoLookupContext } from "../player/subtitle-words";
import { dictionaryLearningLanguage, dictionaryPrimaryLanguage } from "../shared/learning-language";
import { accountContext, currentAccountContext } from "../shell/account-context";
import { $, $$, elementFromMarkup, setMarkup } from "../shell/dom";
import { failureText } from "../shell/failure-text";
import { installBottomSheetGesture } from "../shell/gestures/sheet-drag";
import { html } from "../shell/html";
import { tr } from "../shell/i18n";
import { isAbort } from "../shell/problems";
import { id } from "../shell/text";
import { mountImportedDictionaryFrames } from "./dictionary-frames";
import { fitWordEntryTitles } from "./entry-header";
import type { WordLookupPayload } from "./lookup-payload";
import { resolveVideoWordLookup } from "./lookup-resolver";
import { isASCIIEnglishLookupCandidate } from "./lookup-token";
import { type PeekContext, peekEntryHTML, peekErrorHTML, peekLoadingHTML } from "./peek-markup";
import { pausePlayerForPeek, resumePlayerAfterPeek } from "./player-pause";
import { populateImportedDictionarySlot } from "./source-sections";
import { lookup, type PeekOptions, type WordPeekEntry } from "./state";
import { stopDictionaryWordSpeech } from "./word-speech";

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
}

const SHEETS = ".player-word-peek";
const HOSTS = [".reader-view", ".word-page", ".grammar-page", ".favorite-sentences-page"];
const contextOf = (sheet: HTMLElement): PeekContext =>
  sheet.dataset.peekContext === "player" ? "player" : "dictionary";

const sheetOf = (context: PeekContext) => $(`${SHEETS}[data-peek-context="${context}"]`);
const scrollerOf = (sheet: Element | undefined) => sheet && $(".player-word-peek-scroll", sheet);

/** A content page with a sheet on it rises above the bottom navigation. */
function syncWordPeekStacking(): void {
  for (const backdrop of $$(".content-page-backdrop")) {
    backdrop.classList.toggle(
      "word-peek-active",
      $(`${SHEETS}.dictionary-word-peek`, backdrop) !== undefined,
    );
  }
}

/** The sheet to fill. One that is open keeps showing its word, at its height, until the next is ready. */
function prepareWordPeek(host: HTMLElement, context: PeekContext): HTMLElement {
  stopDictionaryWordSpeech();
  let sheet = sheetOf(context);
  if (sheet && sheet.parentElement !== host) {
    sheet.remove();
    sheet = undefined;
  }
  if (!sheet) {
    sheet = elementFromMarkup(html`<div id="${context}-word-peek-${lookup.wordPeekRequestID}-${id()}"
      class="player-word-peek ${context === "dictionary" && "dictionary-word-peek"}" data-peek-context="${context}">
      <section role="dialog" aria-label="${tr("词条详情", "Word details", "Detalhes da palavra")}" tabindex="-1">${peekLoadingHTML()}</section>
    </div>`);
    host.append(sheet);
    const opened = sheet;
    installBottomSheetGesture(sectionOf(opened), () => closePlayerWordPeek(context === "player", opened));
    sectionOf(opened).focus({ preventScroll: true });
  }
  sheet.setAttribute("aria-busy", "true");
  const section = sectionOf(sheet);
  section.style.minHeight = `${section.offsetHeight}px`;
  syncWordPeekStacking();
  return sheet;
}

const sectionOf = (sheet: HTMLElement): HTMLElement => sheet.firstElementChild as HTMLElement;

function finishWordPeek(sheet: HTMLElement, scrollTop = 0): void {
  sheet.removeAttribute("aria-busy");
  sectionOf(sheet).style.removeProperty("min-height");
  const scroller = scrollerOf(sheet);
  if (scroller) scroller.scrollTop = scrollTop;
  fitWordEntryTitles(sheet);
}

/** Shows an entry, and fills in what the imported dictionaries say once it is complete. */
function showPayload(
  sheet: HTMLElement,
  payload: WordLookupPayload,
  scrollTop: number,
  isCurrent: () => boolean,
): void {
  setMarkup(sectionOf(sheet), peekEntryHTML(payload, contextOf(sheet)));
  finishWordPeek(sheet, scrollTop);
  mountImportedDictionaryFrames(sheet);
  if (payload.imported || payload.bodyRequest || !payload.slotID) return;
  const { entry, resolvedLanguage, importedRequest } = payload;
  const request = importedRequest ?? loadExactImportedDetailForWord(entry.word, resolvedLanguage);
  void populateImportedDictionarySlot(payload.slotID, request, isCurrent);
}

async function completePayload(
  sheet: HTMLElement,
  bodyRequest: () => Promise<WordLookupPayload>,
  isCurrent: () => boolean,
): Promise<void> {
  sheet.setAttribute("aria-busy", "true");
  try {
    const complete = await bodyRequest();
    if (isCurrent()) showPayload(sheet, complete, scrollerOf(sheet)?.scrollTop ?? 0, isCurrent);
  } catch (error) {
    if (!isCurrent()) return;
    sheet.removeAttribute("aria-busy");
    const text = tr(
      "完整解释暂时无法加载，请重新打开查词。",
      "The full explanation could not load. Reopen the word lookup.",
      "Não foi possível carregar a explicação completa. Abra a consulta novamente.",
      "Não foi possível carregar a explicação completa. Volte a abrir a consulta.",
    );
    const reason = isAbort(error) ? "" : failureText(error);
    scrollerOf(sheet)?.append(
      elementFromMarkup(html`<p class="field-hint" role="status">${text} ${reason}</p>`),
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
  try {
    const payload = await resolveVideoWordLookup(
      request.word,
      request.enteredArea,
      request.subtitleSource,
      isCurrent,
    );
    if (!isCurrent()) return true;
    if (!payload) {
      throw new Error(
        tr(
          `词库中未找到“${request.word}”`,
          `“${request.word}” was not found in the dictionary`,
          `“${request.word}” não foi encontrado no dicionário`,
        ),
      );
    }
    showPayload(sheet, payload, request.scrollTop, isCurrent);
    if (!payload.imported && payload.bodyRequest) void completePayload(sheet, payload.bodyRequest, isCurrent);
    return true;
  } catch (error) {
    if (!isAbort(error) && isCurrent()) {
      setMarkup(sectionOf(sheet), peekErrorHTML(failureText(error)));
      finishWordPeek(sheet);
    }
    return false;
  }
}

/** Keeps the open word, and where it was read, under the next one. */
function stackCurrent(context: PeekContext, next: WordPeekEntry): void {
  const series = lookup.peeks[context];
  if (series.current) {
    series.stack.push({ ...series.current, scrollTop: scrollerOf(sheetOf(context))?.scrollTop ?? 0 });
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

function showDictionaryPeek(entry: WordPeekEntry): Promise<boolean> {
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
  });
}

/** Shows a word over any page but the player. False when nothing opened or nothing was found. */
export async function openDictionaryWordPeek(tapped: string, options: PeekOptions = {}): Promise<boolean> {
  const word = tapped.trim();
  if (!word) return false;
  const entry = { word, scrollTop: 0, ...options };
  stackCurrent("dictionary", entry);
  return showDictionaryPeek(entry);
}

/** Closes the top word of a sheet. The one under it comes back; after the last, playback does if it ran before. */
export function closePlayerWordPeek(resume = true, sheet = $(SHEETS)): void {
  lookup.wordPeekRequestID += 1;
  stopDictionaryWordSpeech();
  if (!sheet) return;
  const context = contextOf(sheet);
  const series = lookup.peeks[context];
  const parent = series.stack.pop();
  series.current = parent;
  if (parent) {
    void (context === "player" ? showPlayerPeek(parent) : showDictionaryPeek(parent));
    return;
  }
  sheet.remove();
  syncWordPeekStacking();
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

export const openWordPeek = (): HTMLElement | undefined => $$(SHEETS).at(-1);

/** The video context that a sheet's words pass on. */
export function peekLookupContext(element: Element): VideoLookupContext | undefined {
  return element.closest(".dictionary-word-peek")
    ? lookup.peeks.dictionary.current?.videoLookupContext
    : undefined;
}
