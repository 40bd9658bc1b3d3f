import type { ImportedDictionarySource } from "../dictionaries/lexeme-records";
import { canonicalDictionaryLanguageTag } from "../shared/learning-language";
import { $$ } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { importedDictionaryFrameDocument } from "./frame-document";
import type { DictionaryFrameMessage } from "./frame-script";
import { dictionaryLookupTokenAllowed } from "./lookup-token";
import { crossReferencePort, wordImagePort } from "./ports";

/**
 * Every definition of an imported dictionary shows in a sandboxed frame of its own. The frame tells the page how
 * high its content is and what was tapped in it; it can do nothing else.
 */

const SMALLEST_PX = 80;
const TALLEST_PX = 60_000;
const FRAMES = "iframe.imported-dictionary-frame[data-dictionary-frame-id]";

let frameSequence = 0;
let isListening = false;
/** Documents of frames whose markup is built and that are not in the page yet. */
const pendingDocuments = new Map<string, string>();

/** The markup of a frame. Once it is in the page, `mountImportedDictionaryFrames` gives it its content. */
export function importedDictionaryDefinitionHTML(
  source: ImportedDictionarySource,
  languageTag: string,
): Markup {
  frameSequence += 1;
  const frameID = `dictionary-frame-${frameSequence}`;
  pendingDocuments.set(frameID, importedDictionaryFrameDocument(source, languageTag, frameID));
  const title = source.dictionaryName || tr("词典解释", "Dictionary definition", "Definição do dicionário");
  return html`<iframe class="imported-dictionary-frame" title="${title}" sandbox="allow-scripts"
    referrerpolicy="no-referrer" scrolling="no" data-dictionary-frame-id="${frameID}"
    data-dictionary-language="${canonicalDictionaryLanguageTag(languageTag)}"
    data-dictionary-id="${source.dictionaryID}"></iframe>`;
}

export function mountImportedDictionaryFrames(root: Document | Element = document): void {
  ensureImportedDictionaryFrameBridge();
  for (const frame of $$<HTMLIFrameElement>(FRAMES, root)) {
    const frameID = frame.dataset.dictionaryFrameId ?? "";
    const content = pendingDocuments.get(frameID);
    if (frame.dataset.dictionaryMounted || content === undefined) continue;
    frame.dataset.dictionaryMounted = "true";
    frame.srcdoc = content;
    pendingDocuments.delete(frameID);
  }
}

/** Unloads the frames under a root that is about to be replaced; sounds that play in them end. */
export function cleanupImportedDictionaryFrames(root: Element): void {
  for (const frame of $$<HTMLIFrameElement>(FRAMES, root)) {
    pendingDocuments.delete(frame.dataset.dictionaryFrameId ?? "");
    frame.removeAttribute("srcdoc");
  }
}

/** Drops the documents of frame markup that never reaches the page. */
export function discardFrameMarkup(markup: Markup): void {
  for (const [, frameID = ""] of markup.toString().matchAll(/data-dictionary-frame-id="([^"]+)"/g)) {
    pendingDocuments.delete(frameID);
  }
}

/** Markup for comparing: two renderings of the same definitions differ only in their frame IDs. */
export const withoutFrameIDs = (markup: Markup): string =>
  markup.toString().replace(/data-dictionary-frame-id="[^"]*"/g, "");

function resize(frame: HTMLIFrameElement, reported: unknown): void {
  const measured = Number(reported);
  if (!Number.isFinite(measured) || measured <= 0) return;
  const full = Math.max(Math.ceil(measured) + 2, SMALLEST_PX);
  frame.style.height = `${Math.min(full, TALLEST_PX)}px`;
  frame.setAttribute("scrolling", full > TALLEST_PX ? "yes" : "no");
}

function receive(event: MessageEvent): void {
  const message = event.data as Partial<DictionaryFrameMessage> | null;
  if (typeof message !== "object" || message?.type !== "veltrana-dictionary-frame" || !message.frameID)
    return;
  // A sandboxed frame has no origin to check: the window that sent the message must be the frame's own.
  const frame = $$<HTMLIFrameElement>(FRAMES).find(
    (candidate) =>
      candidate.dataset.dictionaryFrameId === String(message.frameID) &&
      candidate.contentWindow === event.source,
  );
  if (!frame) return;
  if (message.kind === "height") resize(frame, message.height);
  if (message.kind === "image") wordImagePort.open(String(message.url ?? ""), String(message.alt ?? ""));
  if (message.kind === "word") {
    const word = String(message.word ?? "").trim();
    const language = frame.dataset.dictionaryLanguage ?? "";
    if (!dictionaryLookupTokenAllowed(word, language)) return;
    crossReferencePort.open(word, language, frame);
  }
}

export function ensureImportedDictionaryFrameBridge(): void {
  if (isListening) return;
  isListening = true;
  window.addEventListener("message", receive);
}
