/*
 * Builds a modal list of episodes inside a given root and keeps its state in the closure of
 * `create`. Each change of season, order or pending row goes through `update`, which draws the
 * whole panel anew from that state and puts scroll place and focus back. Clicks arrive from
 * outside through `handleAction`, keys through a listener on the document. The caller's
 * `isCurrent` is asked before each of these acts, and the panel removes itself once the answer is
 * false. A counter tells a running selection whether it is still wanted.
 */
import { $, $$, elementFromMarkup, setMarkup } from "../shell/dom";
import { rememberFocus, trapTab } from "../shell/focus";
import { html, type Markup } from "../shell/html";
import type { EpisodePickerGroup, EpisodePickerRow } from "./episode-groups";
import type { EpisodePicker } from "./types";

/** A panel that lists episodes by season and starts the chosen one. It knows nothing of sessions or catalogs. */

export interface PickerLabels {
  title(count: number): string;
  close: string;
  current: string;
  ascending: string;
  descending: string;
  seasons: string;
}

interface PickerOptions {
  root: HTMLElement;
  groups: readonly EpisodePickerGroup[];
  activeGroupID: string;
  currentKey: string;
  /** Gets the focus back. */
  trigger?: HTMLElement | undefined;
  /** False once the panel must go away. */
  isCurrent(): boolean;
  labels: PickerLabels;
  /** Starts the chosen episode; true when it has taken over. */
  onSelect(row: EpisodePickerRow, isCurrent: () => boolean): Promise<boolean>;
  onClose(): void;
}

interface ListedRow extends EpisodePickerRow {
  /** The place over all groups: what the row's button carries. */
  canonicalIndex: number;
}

/**
 * All that one drawing depends on; `render` reads nothing of the panel's state beyond this.
 */
interface PickerView {
  groups: readonly { label: string; rows: readonly ListedRow[] }[];
  groupIndex: number;
  descending: boolean;
  pendingIndex: number | undefined;
  currentKey: string;
  labels: PickerLabels;
}

/** 7 → "0:07", 3723 → "1:02:03"; nothing for an unknown length. */
export function duration(seconds: number): string {
  const whole = Math.floor(seconds);
  // Rounding down comes first, so half a second also counts as unknown and gives an empty text.
  if (!Number.isFinite(whole) || whole <= 0) return "";
  const two = (value: number) => String(value).padStart(2, "0");
  const minutes = Math.floor(whole / 60);
  if (minutes < 60) return `${minutes}:${two(whole % 60)}`;
  return `${Math.floor(minutes / 60)}:${two(minutes % 60)}:${two(whole % 60)}`;
}

/**
 * A thumbnail path needs no file ending, but other pictures do. Folder names may not contain a
 * dot: "/covers/a.png" matches, "/my.covers/a.png" does not.
 */
const APP_FILE = /^\/(?:__cover_thumbnail__\/[\w-]+|(?:[\w-]+\/)*[\w.-]+\.(?:png|jpe?g|webp|gif|avif))$/i;

/** The address of a picture if it may stand in the page: https, or a file of the page's own home. */
export function imageURL(value: string, pageURL: string): string {
  const text = value.trim();
  if (!text || text.length > 16_384) return "";
  let url: URL;
  let page: URL;
  try {
    page = new URL(pageURL);
    // A relative address takes the page's scheme and host here, so the checks below see the full
    // address.
    url = new URL(text, page);
  } catch {
    return "";
  }
  if (url.username || url.password) return "";
  if (url.protocol === "https:") return url.href;
  if (url.protocol === "veltrana-app:") {
    const isOwn = page.protocol === url.protocol && page.host === "local" && url.host === "local";
    return isOwn && APP_FILE.test(url.pathname) ? url.href : "";
  }
  // Plain http passes only when the text itself had no scheme or host. "/a.png" on an http page is
  // accepted, while the same picture written out with its origin gives an empty text.
  const isRelative = !/^(?:[a-z][a-z\d+.-]*:|\/\/)/i.test(text);
  return url.protocol === "http:" && isRelative && url.origin === page.origin ? url.href : "";
}

function rowHTML(row: ListedRow, { currentKey, pendingIndex, labels }: PickerView): Markup {
  const isCurrent = row.key === currentKey;
  // The pending place is undefined while nothing is starting, and so equals no row.
  const isPending = row.canonicalIndex === pendingIndex;
  const cover = imageURL(row.coverURL, document.baseURI);
  const time = duration(row.duration);
  return html`<button type="button" class="player-episode-picker-row ${isCurrent && "current"} ${isPending && "pending"}" data-action="player-episode-picker-select" data-value="${row.canonicalIndex}"${isCurrent && html` aria-current="true"`}${isPending && html` aria-busy="true"`}>
    <span class="player-episode-picker-picture"><span aria-hidden="true">▶</span>${cover && html`<img src="${cover}" alt="" loading="lazy" decoding="async">`}</span>
    <span class="player-episode-picker-number">${row.number}</span>
    <span class="player-episode-picker-copy"><b>${row.title}</b>${time && html`<small>${time}</small>`}</span>
    <span class="player-episode-picker-state">${isCurrent ? labels.current : isPending && "…"}</span>
  </button>`;
}

export function render(view: PickerView): Markup {
  const { groups, groupIndex, descending, labels } = view;
  const group = groups[groupIndex];
  // The title counts the rows of the shown group, not those of all seasons.
  const rows = group?.rows ?? [];
  return html`<button type="button" class="layer player-episode-picker-backdrop" data-action="close-player-episode-picker" aria-label="${labels.close}" tabindex="-1"></button>
    <section class="player-episode-picker-panel" role="dialog" aria-modal="true" aria-labelledby="player-episode-picker-title">
      <header><h2 id="player-episode-picker-title">${labels.title(rows.length)}</h2><button type="button" class="modal-close" data-action="close-player-episode-picker" aria-label="${labels.close}">×</button></header>
      <div class="player-episode-picker-toolbar"><b>${group?.label}</b><button type="button" data-action="player-episode-picker-order" aria-pressed="${descending}">${descending ? labels.descending : labels.ascending}</button></div>
      ${
        groups.length > 1 &&
        html`<div class="player-episode-picker-seasons scroll-row" role="group" aria-label="${labels.seasons}">${groups.map(
          ({ label }, index) =>
            html`<button type="button" class="chip ${index === groupIndex && "active"}" data-action="player-episode-picker-season" data-value="${index}" aria-pressed="${index === groupIndex}">${label}</button>`,
        )}</div>`
      }
      <div class="player-episode-picker-list">${(descending ? [...rows].reverse() : rows).map((row) => rowHTML(row, view))}</div>
    </section>`;
}

/**
 * Must run after each drawing, since the listeners belong to the image elements of that drawing.
 */
function watchPictures(element: HTMLElement): void {
  for (const image of $$<HTMLImageElement>("img", element)) {
    // A cached picture may have finished before the listener is added, and would then fire no
    // further load event. A width of zero marks one that is complete but has no image.
    if (image.complete && image.naturalWidth) image.classList.add("loaded");
    image.addEventListener("load", () => image.classList.add("loaded"));
    image.addEventListener("error", () => {
      image.hidden = true;
    });
  }
}

/** Opens the panel; none when there is nothing to list. */
export function create(options: PickerOptions): EpisodePicker | undefined {
  const { root, currentKey, labels } = options;
  let count = 0;
  // Numbers run on across the groups: with three and two rows they are 0 to 2 and 3 to 4. Empty
  // groups are left out first, so a season button's index fits this filtered list.
  const groups = options.groups
    .filter(({ rows }) => rows.length > 0)
    .map((group) => ({ ...group, rows: group.rows.map((row) => ({ ...row, canonicalIndex: count++ })) }));
  if (!groups.length) return undefined;

  // Must be read before the panel takes the focus, or the close button would be remembered as the
  // trigger.
  const trigger = options.trigger ?? (document.activeElement as HTMLElement | null) ?? undefined;
  const element = elementFromMarkup(
    html`<div id="player-episode-picker" class="layer player-episode-picker-overlay"></div>`,
  );
  let closed = false;
  let descending = false;
  let pendingIndex: number | undefined;
  /** Raised by everything that makes a running selection unwanted. */
  let request = 0;
  // An unknown active group gives -1, which is raised to 0, the first group.
  let groupIndex = Math.max(
    0,
    groups.findIndex(({ id }) => id === options.activeGroupID),
  );

  const isOpen = () => !closed;
  // Also false before the element is in the page, so `update` may run only after it has been
  // appended.
  const isCurrent = () => !closed && element.isConnected && options.isCurrent();
  const list = () => $(".player-episode-picker-list", element);

  // May be called repeatedly; only the first call has an effect, so `onClose` runs once. The flag
  // is set before anything else, which keeps a call made from within `onClose` from starting over.
  function destroy(restoreFocus = true): void {
    if (closed) return;
    closed = true;
    request += 1;
    document.removeEventListener("keydown", handleKey, true);
    element.remove();
    options.onClose();
    if (restoreFocus && trigger?.isConnected) trigger.focus({ preventScroll: true });
  }

  function update(fromTop = false): void {
    if (!isCurrent()) {
      destroy(false);
      return;
    }
    // Read before the markup is replaced, because the new list element starts at the top.
    const offset = fromTop ? 0 : (list()?.scrollTop ?? 0);
    const restoreFocus = rememberFocus(element);
    setMarkup(element, render({ groups, groupIndex, descending, pendingIndex, currentKey, labels }));
    watchPictures(element);
    const scroller = list();
    if (scroller) scroller.scrollTop = offset;
    restoreFocus?.();
  }

  function showCurrentRow(): void {
    const scroller = list();
    const row = $(".player-episode-picker-row.current", element);
    if (!scroller || !row) return;
    const distance = row.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
    // Centres the row. If it lies 500 pixels below the list's top, in a list 300 high with rows of
    // 60, the list scrolls by 500 - 120 = 380.
    scroller.scrollTop += distance - (scroller.clientHeight - row.offsetHeight) / 2;
  }

  function handleKey(event: KeyboardEvent): void {
    if (!isCurrent()) {
      destroy(false);
    } else if (event.key === "Escape") {
      event.preventDefault();
      // Keeps the same key press from also reaching the listeners that come after this one.
      event.stopImmediatePropagation();
      destroy();
    } else if (event.key === "Tab") {
      trapTab(event, element);
    }
  }

  function select(row: ListedRow): void {
    // The running episode needs no start; choosing it just closes the panel.
    if (row.key === currentKey) {
      destroy();
      return;
    }
    request += 1;
    // Each selection keeps its own number. A later choice, a change of season or closing raises
    // the counter and makes this one stale; changing the order does not.
    const token = request;
    const isLatest = () => token === request && isCurrent();
    pendingIndex = row.canonicalIndex;
    update();
    const start = async () => {
      // A rejected start counts as not taken, so the panel stays open for another try.
      const took = isLatest() && (await options.onSelect(row, isLatest).catch(() => false));
      // A stale selection must not clear the pending mark, which may by now belong to a newer one.
      if (!isLatest()) return;
      pendingIndex = undefined;
      if (took) destroy(false);
      else update();
    };
    // Starts in a later task, which gives the browser a chance to draw the row as busy.
    setTimeout(start);
  }

  const indexed: Record<string, (index: number) => void> = {
    "player-episode-picker-season": (index) => {
      if (index >= groups.length) return;
      request += 1;
      pendingIndex = undefined;
      groupIndex = index;
      update(true);
    },
    "player-episode-picker-select": (index) => {
      // Searches the shown group only; a number from another season finds nothing and is ignored.
      const row = groups[groupIndex]?.rows.find(({ canonicalIndex }) => canonicalIndex === index);
      if (row) select(row);
    },
  };

  function handleAction(action: string, value = ""): boolean {
    const act = indexed[action];
    const isOrder = action === "player-episode-picker-order";
    // False tells the caller that the action belongs to someone else. Known actions return true
    // even when the panel turns out to be stale or the value is unusable.
    if (!act && !isOrder && action !== "close-player-episode-picker") return false;
    if (!isCurrent()) {
      destroy(false);
    } else if (act) {
      // Values come as texts from the markup; only plain digits within the exact integer range get
      // through.
      if (/^\d+$/.test(value) && Number.isSafeInteger(Number(value))) act(Number(value));
    } else if (isOrder) {
      descending = !descending;
      update(true);
    } else {
      destroy();
    }
    return true;
  }

  root.append(element);
  // Listens in the capture phase, before handlers on the elements. Removal in `destroy` has to
  // name the same phase, or the listener would stay.
  document.addEventListener("keydown", handleKey, true);
  update(true);
  // The first `update` destroys the panel if it is already out of date; `onClose` has then run
  // before `create` returns.
  if (closed) return undefined;
  showCurrentRow();
  $(".modal-close", element)?.focus({ preventScroll: true });
  return { element, handleAction, destroy, isOpen };
}
