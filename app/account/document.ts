import { isRecord } from "../shared/is-record";

/**
 * The learner state that belongs to an account and stays in step with the server: what it holds, how any value
 * is brought into its form, and how one change of one key is applied to it. Nothing here knows the page, a
 * store or the network, so the page, the sync engine and the server read the document in the same way.
 */
export interface HistoryItem {
  id: string;
  title: string;
  kind: string;
  episodeID: string | null;
  /** Seconds. */
  position: number;
  /** Seconds, 0 when not known. */
  duration: number;
  /** 0 to 1. */
  progress: number;
  /** ISO time in UTC with milliseconds. */
  watchedAt: string;
}

export interface AccountProfile {
  displayName?: string;
  avatarData?: string | null;
}

/** Memory key to the value that word study stores; never inspected here. */
export type StudyMemory = Record<string, unknown>;

export interface AccountStateDocument {
  favoriteMedia: string[];
  favoriteWords: string[];
  history: HistoryItem[];
  wordStudyMemory: StudyMemory;
  profile: AccountProfile;
}

export const ACCOUNT_FIELDS = [
  "favoriteMedia",
  "favoriteWords",
  "history",
  "wordStudyMemory",
  "profile",
] as const;

export type AccountField = (typeof ACCOUNT_FIELDS)[number];

/** One pending change of one key of one field. */
export interface AccountSyncOperation {
  field: AccountField;
  key: string;
  /** null removes a favorite. */
  value: unknown;
  /** What the key held when the change was made. */
  previous: unknown;
  baseRevision: number;
  /** The change seeds data that the device held before synchronization. */
  migration: boolean;
}

export interface EpisodeMark {
  key: string;
  time: number;
  selected: boolean;
}

type Members = Record<string, unknown>;

/** So many titles are remembered, here and on the server. */
export const HISTORY_LIMIT = 200;
const FAVORITE_LENGTH = 1000;
const NAME_LENGTH = 80;
const PHOTO_BYTES = 256 * 1024;
const LATEST_TIME = 8.64e15;

/** The fields that are objects by key; the others are lists whose entries name their key. */
const isObjectField = (field: AccountField): field is "wordStudyMemory" | "profile" =>
  field === "wordStudyMemory" || field === "profile";

export const isFavoriteField = (field: AccountField): field is "favoriteMedia" | "favoriteWords" =>
  field === "favoriteMedia" || field === "favoriteWords";

/** A copy of JSON values that shares nothing with the original; several times faster than by way of their text. */
export function copy<T>(value: T): T {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(copy) as T;
  const result = { ...value };
  for (const name of Object.keys(result) as (keyof T)[]) result[name] = copy(result[name]);
  return result;
}

/** Defines the member itself: an assignment to "__proto__" would change the object's prototype instead. */
export function setMember(target: object, key: string, value: unknown): void {
  Object.defineProperty(target, key, { value, writable: true, enumerable: true, configurable: true });
}

export function accountID(value: unknown): value is string {
  return typeof value === "string" && /^[0-9a-f]{64}$/.test(value);
}

export function avatar(value: unknown): value is string | null | undefined {
  if (value === null || value === undefined) return true;
  if (typeof value !== "string") return false;
  const payload = /^data:image\/(?:png|jpeg|webp);base64,([A-Za-z0-9+/]+={0,2})$/.exec(value)?.[1];
  if (!payload || payload.length % 4 !== 0) return false;
  const padding = payload.endsWith("==") ? 2 : payload.endsWith("=") ? 1 : 0;
  return (payload.length * 3) / 4 - padding <= PHOTO_BYTES;
}

function validName(name: string): boolean {
  const characters = [...name];
  return (
    characters.length > 0 &&
    characters.length <= NAME_LENGTH &&
    characters.every((character) => character >= " " && character !== "\u007f")
  );
}

export function profile(value: unknown): AccountProfile {
  const result: AccountProfile = {};
  if (!isRecord(value)) return result;
  if (Object.hasOwn(value, "displayName") && typeof value.displayName === "string") {
    const name = value.displayName.trim();
    if (validName(name)) result.displayName = name;
  }
  if (Object.hasOwn(value, "avatarData") && avatar(value.avatarData)) {
    result.avatarData = value.avatarData ?? null;
  }
  return result;
}

/** Reads the text that records when an episode became, or stopped being, a favorite. */
export function episode(value: unknown): EpisodeMark | undefined {
  // Thousands of words are asked this at every change; hardly any of them begins like a mark.
  if (typeof value !== "string" || !value.startsWith("episode:v1:")) return undefined;
  const parts = /^episode:v1:([0-9a-f]{64}):([0-9]+):([01])$/.exec(value);
  const time = Number(parts?.[2]);
  if (!parts || !Number.isSafeInteger(time)) return undefined;
  return { key: `episode:${parts[1]}`, time, selected: parts[3] === "1" };
}

/** The latest mark of an episode holds; of two with the same time, the one that took it out. */
export function replacesMark(next: EpisodeMark, kept: EpisodeMark): boolean {
  return next.time > kept.time || (next.time === kept.time && !next.selected);
}

function instant(value: unknown): number | undefined {
  let time = Number.NaN;
  if (typeof value === "number") time = value > 1e11 ? value : value * 1000;
  else if (typeof value === "string") time = Date.parse(value);
  return Math.abs(time) <= LATEST_TIME ? Math.round(time) : undefined;
}

/** A time in milliseconds, from seconds, milliseconds or ISO text; 0 when there is none. */
export function stamp(value: unknown): number {
  return instant(value) ?? 0;
}

/** A key as one step of a JSON Pointer. */
export function pointer(key: unknown): string {
  return String(key).replaceAll("~", "~0").replaceAll("/", "~1");
}

/** Names one key of one field, here and in the conflicts that the server reports. */
export function fieldPath(field: AccountField, key: string): string {
  return `/${field}/${pointer(key)}`;
}

export function favoriteKey(value: string): string {
  return episode(value)?.key ?? value;
}

function favorites(list: unknown): Map<string, string> {
  const kept = new Map<string, string>();
  for (const value of Array.isArray(list) ? list : []) {
    if (typeof value !== "string" || !value || value.length > FAVORITE_LENGTH) continue;
    const mark = episode(value);
    const key = mark?.key ?? value;
    const stored = mark && kept.has(key) ? episode(kept.get(key)) : undefined;
    if (!mark || !stored || replacesMark(mark, stored)) kept.set(key, value);
  }
  return kept;
}

function amount(value: unknown): number | undefined {
  if (value === null || value === undefined || value === "") return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? Math.max(0, number) : undefined;
}

function historyItem(item: Members, withoutTime: () => number): HistoryItem {
  const progress = amount(item.progress) ?? 0;
  // The form that travels to the server carries the position in place of the progress.
  const position = amount(item.position) ?? (progress > 1 ? progress : 0);
  const duration = amount(item.duration) ?? 0;
  return {
    id: String(item.id),
    title: String(item.title ?? ""),
    kind: String(item.kind ?? "video"),
    episodeID: item.episodeID === null || item.episodeID === undefined ? null : String(item.episodeID),
    position,
    duration,
    progress: Math.min(1, duration > 0 ? position / duration : progress),
    watchedAt: new Date(instant(item.watchedAt) ?? withoutTime()).toISOString(),
  };
}

/** The item as the page shows it: one without a readable time counts as watched now. */
export function normalizedAccountHistoryItem(item: unknown): HistoryItem | undefined {
  return isRecord(item) && item.id !== null && item.id !== undefined && item.id !== ""
    ? historyItem(item, Date.now)
    : undefined;
}

function histories(list: unknown): Map<string, HistoryItem> {
  const kept = new Map<string, HistoryItem>();
  for (const value of Array.isArray(list) ? list : []) {
    if (!isRecord(value) || typeof value.id !== "string" || !value.id) continue;
    const item = historyItem(value, () => 0);
    const stored = kept.get(item.id);
    if (!stored || stamp(item.watchedAt) >= stamp(stored.watchedAt)) kept.set(item.id, item);
  }
  return kept;
}

function newestFirst(items: Iterable<HistoryItem>): HistoryItem[] {
  return [...items].sort((a, b) => stamp(b.watchedAt) - stamp(a.watchedAt)).slice(0, HISTORY_LIMIT);
}

/** The item as it travels to the server, which keeps whole seconds. */
export function wireHistoryItem(item: HistoryItem): Members {
  return { ...item, progress: item.position, watchedAt: Math.floor(stamp(item.watchedAt) / 1000) };
}

/** The document's form around the study memory as it is given: for a value that is only read. */
export function normalized(value: unknown): AccountStateDocument {
  const source = isRecord(value) ? value : {};
  return {
    favoriteMedia: [...favorites(source.favoriteMedia).values()],
    favoriteWords: [...favorites(source.favoriteWords).values()],
    history: newestFirst(histories(source.history).values()),
    wordStudyMemory: isRecord(source.wordStudyMemory) ? source.wordStudyMemory : {},
    profile: profile(source.profile),
  };
}

/** Brings any value into the document's form; what does not fit is left out. */
export function document(value: unknown): AccountStateDocument {
  const result = normalized(value);
  return { ...result, wordStudyMemory: copy(result.wordStudyMemory) };
}

/** A field by its keys, in the order in which they first appear. */
export function values(source: AccountStateDocument, field: AccountField): Map<string, unknown> {
  if (isFavoriteField(field)) return favorites(source[field]);
  if (field === "history") return histories(source.history);
  return new Map(Object.entries(source[field]));
}

/** Whether all members are the same. Says no to objects without any: those may be dates, and only text tells. */
function haveSameMembers(a: unknown, b: unknown): boolean {
  if (typeof a !== "object" || typeof b !== "object" || !a || !b) return false;
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  const [names, others] = [Object.keys(a), Object.keys(b)];
  if (names.length !== others.length) return false;
  if (names.length === 0) return Array.isArray(a);
  return names.every((name, index) => {
    const [one, other] = [(a as Members)[name], (b as Members)[name]];
    return name === others[index] && (one === other || haveSameMembers(one, other));
  });
}

/** Whether two values have the same JSON text. Each change compares thousands, so it is seldom written. */
export function sameJSON(a: unknown, b: unknown): boolean {
  return a === b || haveSameMembers(a, b) || JSON.stringify(a) === JSON.stringify(b);
}

/**
 * Whether two values of a key are the same for the server. History is compared as it is sent: the server keeps
 * whole seconds, so its answer to an item would otherwise look like somebody else's change.
 */
export function sameValue(field: AccountField, a: unknown, b: unknown): boolean {
  const sent = (value: unknown) =>
    field === "history" && value ? wireHistoryItem(value as HistoryItem) : (value ?? null);
  return sameJSON(sent(a), sent(b));
}

export function validOperation(value: unknown): value is AccountSyncOperation {
  if (!isRecord(value)) return false;
  const { field, key, baseRevision } = value;
  if (typeof key !== "string" || !key) return false;
  if (!Number.isSafeInteger(baseRevision) || (baseRevision as number) < 0) return false;
  switch (field) {
    case "profile":
      return Object.hasOwn(profile(Object.fromEntries([[key, value.value]])), key);
    case "favoriteMedia":
    case "favoriteWords":
      return typeof value.value === "string" || value.value === null || value.value === undefined;
    case "history":
    case "wordStudyMemory":
      return isRecord(value.value);
    default:
      return false;
  }
}

/** Applies the operations in order, whatever their times: which change wins was decided before. */
export function apply(target: AccountStateDocument, operations: readonly AccountSyncOperation[]): void {
  // Thousands of changes can be pending at once, so each list is keyed once and not per operation.
  const lists = new Map<AccountField, Map<string, unknown>>();
  for (const { field, key, value } of operations) {
    if (isObjectField(field)) {
      setMember(target[field], key, value);
      continue;
    }
    const list = lists.get(field) ?? values(target, field);
    lists.set(field, list);
    if (value === null || value === undefined) list.delete(key);
    else list.set(key, value);
  }
  for (const [field, list] of lists) {
    if (field === "history") target.history = newestFirst(list.values() as Iterable<HistoryItem>);
    else Object.assign(target, { [field]: [...list.values()] });
  }
}
