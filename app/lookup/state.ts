import type { WordDetail } from "../words/word-records";

export interface LookupState {
  /** The last full entry loaded for each of the app's own words. */
  wordDetails: Map<string, WordDetail>;
  /** Rises with every word page and page change, so that a late entry is dropped. */
  wordDetailRequestID: number;
  /** The same for the sheets that show a tapped word. */
  wordPeekRequestID: number;
}

export const lookup: LookupState = {
  wordDetails: new Map(),
  wordDetailRequestID: 0,
  wordPeekRequestID: 0,
};
