import { type Markup, noMarkup } from "../shell/html";
import { definePort } from "../shell/ports";

/** What the surfaces of a word ask of files and areas that build on them. */

export const crossReferencePort = definePort({
  /** Opens a word that was tapped in a definition, in the right place for the surface it was tapped on. */
  open: (_word: string, _languageTag: string, _origin: HTMLElement): void => {},
});

export const wordImagePort = definePort({
  /** Shows a picture over the whole screen. */
  open: (_url: string, _alt: string): void => {},
});

export const wordVideosPort = definePort({
  /** The button that plays the word in scenes of the videos. */
  button: (_headword: string, _languageTag: string): Markup => noMarkup,
});

export const fullEntryPort = definePort({
  /** The footer of a sheet that opens its entry as a full page; nothing where the sheet itself is all there is. */
  footer: (_entryID: string, _context: "player" | "dictionary"): Markup => noMarkup,
});

export const wordEditorPort = definePort({
  /** What reviewers can do with an entry, for the row of actions of its header. */
  tools: (_entryID: string): Markup => noMarkup,
});

export const importedPagePort = definePort({
  /** Opens the page of an imported entry; false where there is none, and a sheet shows the word instead. */
  open: (_id: string): boolean => false,
});
