/*
 * Keeps the inner shapes of the app's icons in one table and wraps a chosen one in a shared svg
 * element. svgIcon looks a name up and hands its shapes to iconOf, which sets them in the 24 by 24
 * frame and returns them as Markup. iconOf can also be called directly with a drawing from
 * elsewhere; it puts that text into the markup as it stands, so pass it only shapes written in
 * code, never user text. The svg is hidden from screen readers, so a button that shows only an
 * icon needs its own label, as backButton in modal.ts has.
 */
import { type Markup, rawMarkup } from "./html";

// One grid of 24 by 24, one stroke of 1.8 with round ends; shapes keep 3 units from the edge.
// "solid" marks the few shapes that are filled instead of drawn.
const DRAWINGS = {
  star: '<path d="m12 3.4 2.65 5.37 5.93.86-4.29 4.18 1.01 5.9L12 16.92l-5.3 2.79 1.01-5.9-4.29-4.18 5.93-.86z"/>',
  clock: '<circle cx="12" cy="12" r="8.6"/><path d="M12 7.2V12l3.2 2"/>',
  book: '<path d="M12 6.6C10.2 5.2 7.4 4.5 3.6 4.6v13.2c3.8-.1 6.6.6 8.4 2 1.8-1.4 4.6-2.1 8.4-2V4.6c-3.8-.1-6.6.6-8.4 2zM12 6.6v13.2"/>',
  search: '<circle cx="10.8" cy="10.8" r="6.8"/><path d="m15.8 15.8 4.6 4.6"/>',
  volume:
    '<path d="M4 9.4v5.2h3.4l4.6 3.8V5.6L7.4 9.4z"/><path d="M15.4 9.2a4.2 4.2 0 0 1 0 5.6M18 6.6a7.8 7.8 0 0 1 0 10.8"/>',
  volumeMuted:
    '<path d="M4 9.4v5.2h3.4l4.6 3.8V5.6L7.4 9.4z"/><path d="m15.8 9.6 4.8 4.8M20.6 9.6l-4.8 4.8"/>',
  trash: '<path d="M4 6.8h16M9.2 6.6V4h5.6v2.6M6 6.8l.9 13.2h10.2L18 6.8M10.2 10.8v5.4M13.8 10.8v5.4"/>',
  pencil:
    '<path d="M4 20l.9-4.3L16.4 4.2a1.7 1.7 0 0 1 2.4 0l1 1a1.7 1.7 0 0 1 0 2.4L8.3 19.1zM14.2 6.4l3.4 3.4"/>',
  document: '<path d="M5.6 3.6h8l4.8 4.8v12H5.6zM13.4 3.8v4.8h4.8M8.8 12.4h6.4M8.8 16h6.4"/>',
  image:
    '<rect x="3.6" y="4.6" width="16.8" height="14.8" rx="2.4"/><circle cx="8.6" cy="9.4" r="1.5"/><path d="m4 17 4.8-4 3 2.4 4.2-4.4 4.2 4.2"/>',
  filter: '<circle cx="12" cy="12" r="8.6"/><path d="M7.8 9.2h8.4M9.4 12.4h5.2M11 15.6h2"/>',
  chevronLeft: '<path d="m14.6 5.6-6.4 6.4 6.4 6.4"/>',
  chevronRight: '<path d="m9.4 5.6 6.4 6.4-6.4 6.4"/>',
  chevronDown: '<path d="m5.6 9.4 6.4 6.4 6.4-6.4"/>',
  play: '<path class="solid" d="M7.4 4.9v14.2L18.9 12z"/>',
  pause: '<path class="solid" d="M7 5.4h2.8v13.2H7zM14.2 5.4H17v13.2h-2.8z"/>',
  episodeList: '<path d="M8.8 6.4h11.6M8.8 12h11.6M8.8 17.6h11.6M4.2 6.4h.01M4.2 12h.01M4.2 17.6h.01"/>',
  fullscreen: '<path d="M14.2 4h5.8v5.8M20 4l-6.6 6.6M9.8 20H4v-5.8M4 20l6.6-6.6"/>',
  waveform: '<path d="M3.6 10.4v3.2M7 7.6v8.8M10.4 4.4v15.2M13.8 8.4v7.2M17.2 6v12M20.6 10v4"/>',
  repeatOne:
    '<path d="M4 11.4V10a3.6 3.6 0 0 1 3.6-3.6H19M16 3.4l3 3-3 3M20 12.6V14a3.6 3.6 0 0 1-3.6 3.6H5M8 20.6l-3-3 3-3M10.9 10.7l1.5-1v4.7"/>',
  bell: '<path d="M5 16.8c1.4-1.5 1.6-3.2 1.6-6a5.4 5.4 0 0 1 10.8 0c0 2.8.2 4.5 1.6 6zM10 19.8a2.3 2.3 0 0 0 4 0"/>',

  quote:
    '<path d="M10.2 7C6.6 7.6 4.4 10 4.4 13.8v3.2h5.2v-5.2H6.8M20 7c-3.6.6-5.8 3-5.8 6.8v3.2h5.2v-5.2h-2.8"/>',
  upload: '<path d="M12 15.4V4.2M7.6 8.4 12 4l4.4 4.4M4 15.4v4.4h16v-4.4"/>',
  captions:
    '<rect x="3.6" y="5" width="16.8" height="14" rx="2.4"/><path d="M7 11.4h4.2M14 11.4h3M7 15h2.6M12.4 15h4.6"/>',

  video: '<rect x="3.6" y="5" width="16.8" height="14" rx="2.8"/><path d="m10.2 9.2 4.8 2.8-4.8 2.8z"/>',
  podcast:
    '<rect x="9" y="3.4" width="6" height="10.6" rx="3"/><path d="M5.4 11.2a6.6 6.6 0 0 0 13.2 0M12 17.8v2.8M8.8 20.6h6.4"/>',
  profile: '<circle cx="12" cy="8.2" r="4"/><path d="M4.4 20c.8-3.8 3.6-5.8 7.6-5.8s6.8 2 7.6 5.8"/>',
} as const;

/**
 * Follows the table's keys, so a new drawing extends the type by itself. svgIcon accepts other
 * strings as well, so a misspelt name there still compiles and draws an empty svg. Its
 * Object.hasOwn test keeps inherited names such as "toString" from being taken for drawings.
 */
type IconName = keyof typeof DRAWINGS;

/** An inline icon in the colour of the text around it. */
export const iconOf = (drawing: string): Markup =>
  rawMarkup(
    `<svg class="icon" width="24" height="24" viewBox="0 0 24 24" aria-hidden="true" focusable="false">${drawing}</svg>`,
  );

/** An icon of the app's own set; any other name gives an empty drawing. */
export const svgIcon = (name: IconName | (string & {})): Markup =>
  iconOf(Object.hasOwn(DRAWINGS, name) ? DRAWINGS[name as IconName] : "");

/**
 * Object.keys is typed as string[], hence the cast. The names come in the order of the table, from
 * "star" to "profile".
 */
export const ICON_NAMES = Object.keys(DRAWINGS) as IconName[];
