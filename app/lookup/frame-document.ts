/*
 * Builds, as one string, the HTML document of a frame that shows a single dictionary definition.
 * The exported function maps the source's assets by key, sanitizes the definition, and passes the
 * resulting detached element through the steps that fill in media, make words tappable and set the
 * font. Sanitizing has to come first, because it strips the buttons and the src and style
 * attributes that later steps add. The finished markup is then serialized into a template with a
 * content policy and the frame's script.
 */
import DOMPurify from "dompurify";
import {
  type DictionaryAsset,
  type ImportedDictionarySource,
  signedDictionaryAssetURL,
} from "../dictionaries/lexeme-records";
import { canonicalDictionaryLanguageTag } from "../shared/learning-language";
import { bundledAppFontCSS, bundledAppFontURL } from "../shell/assets";
import { inlineSource } from "../shell/gestures/scroll-stop-guard";
import { escapeAttr, id } from "../shell/text";
import { makeDictionaryDefinitionWordsClickable } from "./definition-words";
import { frameScriptSource } from "./frame-script";

/** Elements that leave a definition with all that they hold; the last ones can hide markup from a parser. */
const REFUSED_ELEMENTS =
  "script, style, iframe, object, embed, form, input, textarea, button, select, option, link, meta, base, svg, math," +
  "noscript, noembed, noframes, template, xmp, plaintext, listing, frame, frameset, portal";
const REFUSED_ATTRIBUTES = ["src", "srcset", "href", "formaction", "poster", "background", "style"];

const FONT_FAMILY = '"VELTRANA Inter", "VELTRANA Noto SC", sans-serif';
/**
 * Used twice: with body ahead of the dictionary's stylesheets, and with the ID after them. The ID
 * outweighs a dictionary's !important rules that are built from classes and tag names alone.
 */
const FORCED_FONT = (root: string) =>
  `${root}, ${root} *:not(code):not(pre) { font-family: ${FONT_FAMILY} !important; }`;

// The margins of a definition count for its height only inside a block of their own.
const FRAME_STYLES = `
#dictionary-content { display: flow-root; }
html, body { margin: 0; background: transparent; -webkit-text-size-adjust: 100%; text-size-adjust: 100%; }
${FORCED_FONT("body")}
body { font-size: 13px; line-height: 1.42; overflow-wrap: anywhere; }
#dictionary-content > :first-child { margin-top: 0 !important; }
#dictionary-content > :last-child { margin-bottom: 0 !important; }
img { max-width: 100%; height: auto; }
table { max-width: 100%; border-collapse: collapse; }
audio, [data-dictionary-stylesheet] { display: none !important; }
.dictionary-audio-button { display: inline; padding: 0 2px; border: 0; background: none; font: inherit; cursor: pointer; }
.dictionary-audio-button:focus-visible { outline: 2px solid currentColor; }`;

interface LoadableAsset {
  url: string;
  mimeType: string;
}

/**
 * Keys become strings because they are matched against data attributes. If two assets share a key,
 * the later one wins. An asset without a URL keeps an empty one, which later steps skip.
 */
function loadableAssets(assets: readonly DictionaryAsset[] = []): Map<string, LoadableAsset> {
  return new Map(
    assets.map((asset) => [
      String(asset.key),
      { url: signedDictionaryAssetURL(asset) ?? "", mimeType: String(asset.mimeType ?? "").toLowerCase() },
    ]),
  );
}

/** The definition without anything that could run, load or navigate. Parsed where nothing of it is alive. */
function inertDefinition(source: ImportedDictionarySource): HTMLElement {
  const parsed = new DOMParser().parseFromString(source.definitionHTML || "<p></p>", "text/html");
  if (!source.definitionHTML && parsed.body.firstElementChild) {
    // Plain text goes in through textContent, so a less-than sign in it stays a character instead
    // of opening a tag.
    parsed.body.firstElementChild.textContent = source.definitionText ?? "";
  }
  // These go with all their contents before the sanitizer runs, since it can drop a tag and keep
  // the text inside.
  for (const element of parsed.querySelectorAll(REFUSED_ELEMENTS)) element.remove();
  return DOMPurify.sanitize(parsed.body.innerHTML, {
    RETURN_DOM: true,
    USE_PROFILES: { html: true },
    // Dictionaries style elements of their own; without a script such elements do nothing.
    CUSTOM_ELEMENT_HANDLING: { tagNameCheck: /^[a-z][a-z0-9]*(?:-[a-z0-9]+)+$/ },
    FORBID_ATTR: REFUSED_ATTRIBUTES,
  }) as HTMLElement;
}

function audioButton(document: Document, url: string): HTMLElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = "dictionary-audio-button";
  button.dataset.dictionaryAudioUrl = url;
  button.setAttribute("aria-label", "Play pronunciation");
  button.textContent = "🔊";
  return button;
}

/** Puts the dictionary's own sounds and pictures in the places that refer to them. */
function fillReferences(root: HTMLElement, assets: Map<string, LoadableAsset>): void {
  const loadable = (key: string | undefined, kind: string): LoadableAsset | undefined => {
    const asset = key ? assets.get(key) : undefined;
    return asset?.url && asset.mimeType.startsWith(kind) ? asset : undefined;
  };
  for (const element of root.querySelectorAll<HTMLElement>("*")) {
    const { dictionaryAudio, dictionaryAsset, dictionaryEntry } = element.dataset;
    const isMedia = element.tagName === "AUDIO" || element.tagName === "SOURCE";
    if (dictionaryAudio) {
      const sound = loadable(dictionaryAudio, "audio/");
      if (sound) element.replaceWith(audioButton(root.ownerDocument, sound.url));
      else element.remove();
      continue;
    }
    if (dictionaryAsset) {
      const sound = isMedia || element.tagName === "A" ? loadable(dictionaryAsset, "audio/") : undefined;
      if (sound) {
        // The first playable source replaces the whole audio element. A second source is still
        // visited, as the node list is fixed, but its audio parent is already detached, so
        // replaceWith does nothing and one button results.
        const player = element.tagName === "SOURCE" ? element.closest("audio") : undefined;
        (player ?? element).replaceWith(audioButton(root.ownerDocument, sound.url));
        continue;
      }
      if (isMedia) {
        element.remove();
        continue;
      }
      const picture = loadable(dictionaryAsset, "image/");
      if (picture && element instanceof HTMLImageElement) element.setAttribute("src", picture.url);
    }
    // Makes the reference reachable by keyboard; the frame script's keydown handler answers Enter
    // and Space on it.
    if (dictionaryEntry?.trim()) {
      element.setAttribute("role", "button");
      element.tabIndex = 0;
    }
  }
}

/**
 * Inline !important declarations outrank !important rules in stylesheets, and they are serialized
 * along with the markup. The root is left out because only its contents are copied into the
 * document.
 */
function forceFont(root: HTMLElement): void {
  for (const element of root.querySelectorAll<HTMLElement>("*")) {
    if (!/^(CODE|PRE)$/.test(element.tagName)) {
      element.style.setProperty("font-family", FONT_FAMILY, "important");
    }
  }
}

/** Nothing loads but the dictionary's files and the app's fonts; nothing runs but the script with the nonce. */
function contentPolicy(assetOrigins: string, nonce: string): string {
  const fonts = new URL(bundledAppFontURL("InterVariable.woff2")).origin;
  // Without asset origins, media-src falls back to 'none', while pictures may still be data URLs.
  // Styles need 'unsafe-inline' for the style elements and for the attributes that forceFont
  // writes.
  return [
    "default-src 'none'",
    `img-src data: ${assetOrigins}`,
    `media-src ${assetOrigins || "'none'"}`,
    `style-src 'unsafe-inline' ${assetOrigins}`,
    `font-src data: ${fonts}`,
    `script-src 'nonce-${nonce}'`,
    "base-uri 'none'",
    "form-action 'none'",
  ].join("; ");
}

/** The whole document of the frame that shows one definition. */
export function importedDictionaryFrameDocument(
  source: ImportedDictionarySource,
  languageTag: string,
  frameID: string,
): string {
  const assets = loadableAssets(source.assets);
  const content = inertDefinition(source);
  fillReferences(content, assets);
  makeDictionaryDefinitionWordsClickable(content, languageTag, source.dictionaryID);
  // Runs last so that the audio buttons added above get the font too.
  forceFont(content);

  const addresses = [...assets.values()].flatMap((asset) => (asset.url ? [new URL(asset.url).origin] : []));
  // The policy and the script tag must carry the same value, or the browser refuses to run the
  // script.
  const nonce = id();
  // Goes into the lang attribute unescaped, so only letters, digits and hyphens may remain; an
  // empty result becomes "und", the tag for an undetermined language.
  const language = canonicalDictionaryLanguageTag(languageTag).replace(/[^A-Za-z0-9-]/g, "") || "und";
  const links = [...assets].flatMap(([key, asset]) =>
    asset.url && asset.mimeType.startsWith("text/css")
      ? `<link rel="stylesheet" href="${escapeAttr(asset.url)}" data-dictionary-injected-stylesheet="${escapeAttr(key)}">`
      : [],
  );
  const identity = { frameID, language, dictionaryID: source.dictionaryID ?? "" };
  // The policy stands before the styles and links because a meta policy doesn't cover what
  // precedes it. The script comes last because it looks up the main element as soon as it runs.
  return `<!doctype html>
<html lang="${language}"><head><meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${escapeAttr(contentPolicy([...new Set(addresses)].sort().join(" "), nonce))}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<style>${bundledAppFontCSS()}${FRAME_STYLES}</style>
${links.join("\n")}
<style>${FORCED_FONT("#dictionary-content")}</style></head>
<body><main id="dictionary-content">${content.innerHTML}</main>
<script nonce="${nonce}">${inlineSource()}
${frameScriptSource(identity)}</script></body></html>`;
}
