const holdsOne = (text: string, names: readonly string[]): boolean =>
  names.some((name) => text.includes(name));

const FULL_SCREEN = [
  "auth-sheet",
  "word-page",
  "editor-page",
  "resource-page",
  "study-page",
  "media-page",
  "report-page",
  "player-page",
  "grammar-page",
  "customer-service-page",
  "account-profile-page",
];
const BELOW_NAVIGATION = ["word-page", "study-page", "media-page", "report-page"];
const OVER_NAVIGATION = ["reader-word-page", "favorite-word-detail-page"];
const FAVORITES = [
  "favorite-words-page",
  "favorite-word-detail-page",
  "favorites-hub-page",
  "favorite-sentences-page",
];

/**
 * The kind classes of a backdrop, by the class names of its page. A name counts when the class text contains
 * it: "favorite-media-page" is a "media-page" too.
 */
export function backdropClasses(className: string, grammarOverReader: boolean): string[] {
  const isReaderSearch = className.includes("reader-search-sheet");
  const showsNavigation =
    !holdsOne(className, OVER_NAVIGATION) &&
    (holdsOne(className, BELOW_NAVIGATION) || (className.includes("grammar-page") && !grammarOverReader));
  const kinds: [string, boolean][] = [
    ["full-screen", holdsOne(className, FULL_SCREEN) && !isReaderSearch],
    ["content-page-backdrop", showsNavigation],
    ["native-player-backdrop", className.includes("player-page")],
    ["reader-search-backdrop", isReaderSearch],
    ["favorite-words-backdrop", holdsOne(className, FAVORITES)],
  ];
  return kinds.filter(([, holds]) => holds).map(([name]) => name);
}

const SCROLLED_PAGES = [
  "word-page",
  "editor-page",
  "study-page",
  "media-page",
  "report-page",
  "grammar-page",
  "customer-service-page",
  "account-profile-page",
];

/** The inner scrollers of full pages. A newly opened page starts at its top. */
export const PAGE_SCROLLERS = [
  ".word-detail-scroll",
  ".editor-scroll",
  ".study-scroll",
  ".media-detail-scroll",
  ".report-scroll",
  ".grammar-page-scroll",
  ".grammar-detail-scroll",
  ".customer-service-scroll",
  ".account-profile-scroll",
].join(", ");

export const startsAtTop = (className: string): boolean => holdsOne(className, SCROLLED_PAGES);
