import type { VideoLookupContext } from "../player/subtitle-words";
import type { WordDetail } from "../words/word-records";

export interface PeekOptions {
  languageTag?: string | undefined;
  /** Where a sentence outside the player came from; it decides the languages and passes on to nested words. */
  videoLookupContext?: VideoLookupContext | undefined;
}

/** One open or stacked word of the sheets. */
export interface WordPeekEntry extends PeekOptions {
  word: string;
  scrollTop: number;
}

/** The word that a sheet shows, and those under it that closing returns to, oldest first. */
export interface WordPeekSeries {
  current: WordPeekEntry | undefined;
  stack: WordPeekEntry[];
}

export interface LookupState {
  /** The last full entry loaded for each of the app's own words. */
  wordDetails: Map<string, WordDetail>;
  /** Rises with every word page and page change, so that a late entry is dropped. */
  wordDetailRequestID: number;
  /** The same for the sheets that show a tapped word. */
  wordPeekRequestID: number;
  peeks: Record<"player" | "dictionary", WordPeekSeries>;
}

export const lookup: LookupState = {
  wordDetails: new Map(),
  wordDetailRequestID: 0,
  wordPeekRequestID: 0,
  peeks: { player: { current: undefined, stack: [] }, dictionary: { current: undefined, stack: [] } },
};
