/** One sentence of a bilingual subtitle file. Times are seconds. */
export interface SubtitleCue {
  id: string;
  start: number;
  end: number;
  /** The line in the language being learned, whichever that is. */
  portuguese: string;
  /** The Chinese translation; may be empty. */
  chinese: string;
}

const TAG = /<[^>]+>/g;
const LINE_BREAK_TAG = /<br\s*\/?>/gi;
const FIRST_HAN_CHARACTER = /[\u3400-\u4DBF\u4E00-\u9FFF]/;
const SENTENCE_END = /[.!?…]["'”’)\]]*$/;
const COMBINING_ACCENTS = /[\u0300-\u036F]/g;

const MERGE_GAP_SECONDS = 1.5;
const MERGE_TEXT_LENGTH = 240;
const MERGE_SPAN_SECONDS = 18;

/** The text of a subtitle file, whatever encoding its author saved it in. Undecodable bytes never fail. */
export function decodeSubtitleData(data: ArrayBuffer | Uint8Array): string {
  const bytes = data instanceof Uint8Array ? data : new Uint8Array(data);
  return new TextDecoder(subtitleEncoding(bytes)).decode(bytes).replaceAll("\0", "");
}

function subtitleEncoding(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return "utf-16le";
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return "utf-16be";
  // Without a mark, UTF-16 betrays itself: every second byte of Latin text is zero.
  const sample = bytes.subarray(0, 256);
  const zeros = [0, 0];
  sample.forEach((byte, position) => {
    if (byte === 0) zeros[position % 2] = (zeros[position % 2] ?? 0) + 1;
  });
  const half = Math.max(1, sample.length / 2);
  if ((zeros[1] ?? 0) / half > 0.35) return "utf-16le";
  if ((zeros[0] ?? 0) / half > 0.35) return "utf-16be";
  return "utf-8";
}

/** Replaces the character references that subtitle files use, one kind after the other. */
export function decodeSubtitleEntities(text: string): string {
  if (!text.includes("&")) return text;
  return text
    .replace(/&nbsp;/gi, " ")
    .replace(/&amp;/gi, "&")
    .replace(/&lt;/gi, "<")
    .replace(/&gt;/gi, ">")
    .replace(/&quot;/gi, '"')
    .replace(/&#39;/g, "'")
    .replace(/&#x([0-9a-f]+);/gi, (_, digits: string) => codePoint(Number.parseInt(digits, 16)))
    .replace(/&#([0-9]+);/g, (_, digits: string) => codePoint(Number.parseInt(digits, 10)));
}

function codePoint(value: number): string {
  if (value > 0x10ffff) throw new Error("Invalid character reference in the subtitle file");
  return String.fromCodePoint(value);
}

/** One piece of a line without tags and with its white space collapsed. */
export function cleanSubtitleLine(text: string): string {
  // Decoded once more on purpose: files in the wild escape twice.
  return decodeSubtitleEntities(text)
    .replace(LINE_BREAK_TAG, " ")
    .replace(TAG, "")
    .replace(/\s+/g, " ")
    .trim();
}

/** Seconds of a time stamp such as 01:02:03.500 or 1:5, or NaN. */
function stampSeconds(stamp: string): number {
  const fields = stamp.trim().replace(",", ".").split(":").map(Number);
  const [first = Number.NaN, second = Number.NaN, third = Number.NaN] = fields;
  const seconds = fields.length === 3 ? first * 3600 + second * 60 + third : first * 60 + second;
  return Number.isFinite(seconds) ? seconds : Number.NaN;
}

function isTimingLine(line: string): boolean {
  const arrow = line.indexOf("-->");
  return arrow >= 0 && line.indexOf("-->", arrow + 3) < 0;
}

/** The text lines under the timing line at `index`, cleaned. */
function textLinesAfter(lines: readonly string[], index: number): string[] {
  const found: string[] = [];
  let begun = false;
  for (let next = index + 1; next < lines.length; next += 1) {
    const line = lines[next] ?? "";
    if (isTimingLine(line)) break;
    const text = line.trim();
    if (!text) {
      if (begun) break;
      continue;
    }
    if (text.startsWith("NOTE") || text.startsWith("STYLE")) continue;
    begun = true;
    for (const piece of decodeSubtitleEntities(text).split(LINE_BREAK_TAG)) {
      const clean = cleanSubtitleLine(piece);
      if (clean) found.push(clean);
    }
  }
  return found;
}

/** Tells the two languages of a cue apart: Chinese begins at the first Han character of a line. */
function splitLanguages(lines: readonly string[]): Pick<SubtitleCue, "portuguese" | "chinese"> {
  const learning: string[] = [];
  const chinese: string[] = [];
  for (const line of lines) {
    const han = line.search(FIRST_HAN_CHARACTER);
    const before = (han < 0 ? line : line.slice(0, han)).trim();
    const after = han < 0 ? "" : line.slice(han).trim();
    if (before) learning.push(before);
    if (after) chinese.push(after);
  }
  return {
    portuguese: (learning.length ? learning : lines).join(" ").trim(),
    chinese: chinese.join(" ").trim(),
  };
}

/**
 * Reads a WebVTT file leniently: no header needed, commas or points, short stamps. Keeps the order of the
 * file. Saved sentences and word videos compare the texts made here, so there is no second parser.
 */
export function parseVtt(text: string): SubtitleCue[] {
  const lines = text
    .replace(/^\uFEFF/, "")
    .replaceAll("\0", "")
    .replace(/\r\n?/g, "\n")
    .split("\n");
  const cues: SubtitleCue[] = [];
  let ordinal = -1;
  lines.forEach((line, index) => {
    if (!isTimingLine(line)) return;
    ordinal += 1;
    const [from = "", to = ""] = line.split("-->");
    const start = stampSeconds(from);
    const end = stampSeconds(to.trim().split(/\s+/)[0] ?? "");
    if (Number.isNaN(start) || Number.isNaN(end)) return;
    const texts = splitLanguages(textLinesAfter(lines, index));
    if (!texts.portuguese && !texts.chinese) return;
    cues.push({ id: `${ordinal}-${start}`, start, end: Math.max(end, start + 0.1), ...texts });
  });
  return mergeSubtitleFragments(cues);
}

/** Joins the pieces of a sentence that the file spread over several cues. */
export function mergeSubtitleFragments(cues: readonly SubtitleCue[]): SubtitleCue[] {
  const merged: SubtitleCue[] = [];
  let pending: SubtitleCue | undefined;
  for (const cue of cues) {
    if (pending && continuesSentence(pending, cue)) {
      pending = {
        id: `${pending.id}+${cue.id}`,
        start: pending.start,
        end: Math.max(pending.end, cue.end),
        portuguese: joinSubtitleText(pending.portuguese, cue.portuguese),
        chinese: joinSubtitleText(pending.chinese, cue.chinese),
      };
    } else {
      if (pending) merged.push(pending);
      pending = cue;
    }
  }
  if (pending) merged.push(pending);
  return merged;
}

function continuesSentence(pending: SubtitleCue, next: SubtitleCue): boolean {
  const text = pending.portuguese.trim();
  return (
    text !== "" &&
    next.portuguese.trim() !== "" &&
    !SENTENCE_END.test(text) &&
    next.start - pending.end <= MERGE_GAP_SECONDS &&
    pending.portuguese.length + next.portuguese.length + 1 <= MERGE_TEXT_LENGTH &&
    Math.max(pending.end, next.end) - pending.start <= MERGE_SPAN_SECONDS
  );
}

const fold = (text: string) => text.normalize("NFD").replace(COMBINING_ACCENTS, "").toLocaleLowerCase("pt");

/** Joins two texts and drops what rolling captions repeat of the first in the second. */
export function joinSubtitleText(left: string, right: string): string {
  const before = left.split(/\s+/).filter(Boolean);
  const after = right.split(/\s+/).filter(Boolean);
  if (!before.length) return after.join(" ");
  if (!after.length) return before.join(" ");
  const foldedBefore = before.map(fold);
  const foldedAfter = after.map(fold);
  if (foldedAfter.join(" ").startsWith(foldedBefore.join(" "))) return after.join(" ");
  if (foldedBefore.join(" ").endsWith(foldedAfter.join(" "))) return before.join(" ");
  let overlap = Math.min(before.length, after.length);
  while (overlap > 0 && !foldedBefore.slice(-overlap).every((word, index) => word === foldedAfter[index])) {
    overlap -= 1;
  }
  return [...before, ...after.slice(overlap)].join(" ");
}
