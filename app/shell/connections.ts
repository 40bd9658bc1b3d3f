import { definePort } from "./ports";

/** What the frame asks of the areas. Each port answers harmlessly until its area connects it. */

export const accountPort = definePort({
  /** Whether a sign-in token is held, by the native shell or in this page's memory. */
  hasSecureToken: (): boolean => false,
  /** The device as the server knows it. */
  device: (): { platform: string; appVersion: string } => ({ platform: "Android", appVersion: "" }),
  /** An authenticated request was answered with 401: the session is over. */
  sessionExpired: (_message: string): void => {},
});

export const mediaPort = definePort({
  refreshCatalog: async (_force: boolean): Promise<void> => {},
});

export const wordEntryPort = definePort({
  /** Closes an editor shown inside the full-page word entry; false when none is open. */
  closeEditor: (): boolean => false,
  /** Looks a word up inside the full-page word entry that holds the pressed element. */
  lookUpInside: async (_element: HTMLElement): Promise<void> => {},
});

export const grammarPort = definePort({
  /** A grammar page opened over a book covers the bottom navigation; one opened from a tab does not. */
  openedFromReader: (): boolean => false,
});

export const wordsPort = definePort({
  /** Section, picture scene and learning language of the words tab: another of them is another page. */
  pageScope: (): string[] => ["", "", ""],
});
