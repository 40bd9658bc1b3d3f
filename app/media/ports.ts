import type { Markup } from "../shell/html";
import { definePort } from "../shell/ports";

/** What the media library asks of later areas. Until they connect, each answers as if its feature were empty. */

export const playerPort = definePort({
  /** Whether something is being played: then the catalog is left alone. */
  isOpen: (): boolean => false,
  /** Plays an episode of a variant: the one with the ID, else the one at the index. */
  playEpisode: async (
    _seriesID: string,
    _index: number,
    _variantID: string,
    _episodeID: string | undefined,
  ): Promise<void> => {},
});

export const wordsPort = definePort({
  /** "loading" while the word list is on its way, "ready" when it can be searched. */
  wordListState: (): "idle" | "loading" | "ready" => "idle",
  loadWords: async (): Promise<void> => {},
  /** The rows of the first entries whose word, tags or levels contain the query, in the list's order. */
  findWords: (_query: string, _limit: number): Markup[] => [],
});

export const wordVideosPort = definePort({
  /** The catalog may have changed: look when there is time. */
  scheduleWordVideoIndexCatalog: (): void => {},
  /** The catalog has changed: follow it now. */
  syncWordVideoIndexCatalog: (): void => {},
});

export const readerPort = definePort({
  /** Whether the book over which words are searched is still open. */
  isOpen: (): boolean => true,
});
