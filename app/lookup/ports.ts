import { definePort } from "../shell/ports";

/** What the dictionary frames and word surfaces ask of files that build on them. */
export const lookupPort = definePort({
  /** Opens a word that was tapped in a definition in the right place for the surface it was tapped on. */
  openDictionaryCrossReference: (
    _word: string,
    _languageTag: string,
    _dictionaryID: string,
    _origin: HTMLElement,
  ): void => {},
  /** Shows a picture over the whole screen. */
  openImage: (_url: string, _alt: string): void => {},
});
