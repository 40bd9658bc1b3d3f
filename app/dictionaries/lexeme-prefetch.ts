import { isImportedLexemeID } from "../shared/headword-keys";
import { cachedImportedDetail, loadImportedLexemeDetail, pendingImportedDetail } from "./lexeme-details";

/** Loads the imported entries that the learner is about to tap, a few at a time. */

const MAX_PER_CALL = 4;
const MAX_ACTIVE = 2;
const ROW = "[data-imported-id]";

const queue: string[] = [];
/** IDs that wait or load. */
const queued = new Set<string>();
let active = 0;
let observer: IntersectionObserver | undefined;

export function prefetchImportedLexemeDetails(
  entries: readonly { id: string }[],
  limit = MAX_PER_CALL,
): void {
  const ids = new Set(entries.map((entry) => entry.id.toLowerCase()).filter(isImportedLexemeID));
  for (const id of [...ids].slice(0, Math.min(Math.max(limit, 0), MAX_PER_CALL))) {
    if (cachedImportedDetail(id) || pendingImportedDetail(id) || queued.has(id)) continue;
    queued.add(id);
    queue.push(id);
  }
  pump();
}

function pump(): void {
  while (active < MAX_ACTIVE) {
    const id = queue.shift();
    if (!id) return;
    active += 1;
    loadImportedLexemeDetail(id)
      // The word page loads it again and shows its own failure.
      .catch(() => {})
      .finally(() => {
        active -= 1;
        queued.delete(id);
        pump();
      });
  }
}

/** Watches the rows of imported words under an element, instead of those watched before. */
export function installImportedLexemeRowPrefetch(root: ParentNode = document): void {
  observer?.disconnect();
  observer = undefined;
  const rows = [...root.querySelectorAll<HTMLElement>(ROW)];
  const entryOf = (row: HTMLElement) => ({ id: row.dataset.importedId ?? "" });
  if (!rows.length) return;
  if (typeof IntersectionObserver !== "function") {
    prefetchImportedLexemeDetails(rows.slice(0, MAX_PER_CALL).map(entryOf));
    return;
  }
  observer = new IntersectionObserver(
    (changes, current) => {
      for (const { isIntersecting, target } of changes) {
        if (!isIntersecting) continue;
        current.unobserve(target);
        prefetchImportedLexemeDetails([entryOf(target as HTMLElement)], 1);
      }
    },
    { rootMargin: "240px 0px" },
  );
  for (const row of rows) observer.observe(row);
}
