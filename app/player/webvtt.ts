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
const UNEVEN_BLANKS = /\s\s|[^\S ]/;
const FIRST_HAN_CHARACTER = /[\u3400-\u4DBF\u4E00-\u9FFF]/;
const SENTENCE_END = /[.!?…]["'”’)\]]*$/;
const BEYOND_ASCII = /[^\x20-\x7E]/;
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
function decodeSubtitleEntities(text: string): string {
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
function cleanSubtitleLine(text: string): string {
  // Decoded once more on purpose: files in the wild escape twice.
  let clean = decodeSubtitleEntities(text);
  if (clean.includes("<")) clean = clean.replace(LINE_BREAK_TAG, " ").replace(TAG, "");
  if (UNEVEN_BLANKS.test(clean)) clean = clean.replace(/\s+/g, " ");
  return clean.trim();
}

/** Seconds of a time stamp such as 01:02:03.500 or 1:5, or NaN. */
function stampSeconds(stamp: string): number {
  const fields = stamp.trim().replace(",", ".").split(":");
  const [first, second, third] = fields;
  if (second === undefined) return Number.NaN;
  const head = Number(first) * 60 + Number(second);
  const seconds = fields.length === 3 ? head * 60 + Number(third) : head;
  return Number.isFinite(seconds) ? seconds : Number.NaN;
}

/** The text around the one arrow of a timing line; none for any other line. */
function timingOf(line: string): { start: number; end: number } | undefined {
  const arrow = line.indexOf("-->");
  if (arrow < 0 || line.indexOf("-->", arrow + 3) >= 0) return undefined;
  // Behind the end stamp stand the cue's settings.
  const end = /\S+/.exec(line.slice(arrow + 3))?.[0] ?? "";
  return { start: stampSeconds(line.slice(0, arrow)), end: stampSeconds(end) };
}

/** Adds the pieces of a line of text to those of its cue. */
function addText(texts: string[], line: string): void {
  const decoded = decodeSubtitleEntities(line);
  for (const piece of decoded.includes("<") ? decoded.split(LINE_BREAK_TAG) : [decoded]) {
    const clean = cleanSubtitleLine(piece);
    if (clean) texts.push(clean);
  }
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
  const cues: SubtitleCue[] = [];
  let ordinal = -1;
  let timing: { start: number; end: number } | undefined;
  let texts: string[] = [];
  let textBegan = false;
  const finishCue = () => {
    if (!timing || !texts.length) return;
    const { start, end } = timing;
    if (Number.isNaN(start) || Number.isNaN(end)) return;
    const id = `${ordinal}-${start}`;
    cues.push({ id, start, end: Math.max(end, start + 0.1), ...splitLanguages(texts) });
  };
  const lines = text
    .replace(/^\uFEFF/, "")
    .replaceAll("\0", "")
    .split(/\r\n?|\n/);
  for (const line of lines) {
    const next = timingOf(line);
    if (next) {
      finishCue();
      ordinal += 1;
      timing = next;
      texts = [];
      textBegan = false;
    } else if (timing) {
      const content = line.trim();
      if (!content) {
        // The first blank line after the text ends the cue.
        if (textBegan) {
          finishCue();
          timing = undefined;
        }
      } else if (!content.startsWith("NOTE") && !content.startsWith("STYLE")) {
        textBegan = true;
        addText(texts, content);
      }
    }
  }
  finishCue();
  return mergeSubtitleFragments(cues);
}

/** Joins the pieces of a sentence that the file spread over several cues. */
function mergeSubtitleFragments(cues: readonly SubtitleCue[]): SubtitleCue[] {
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

/** The form in which texts are compared. Portuguese has no lower-casing rules of its own. */
function fold(text: string): string {
  const plain = BEYOND_ASCII.test(text) ? text.normalize("NFD").replace(COMBINING_ACCENTS, "") : text;
  return plain.toLowerCase();
}

const evenBlanks = (text: string) => text.trim().replace(/\s+/g, " ");

/** Joins two texts and drops what rolling captions repeat of the first in the second. */
function joinSubtitleText(left: string, right: string): string {
  const before = evenBlanks(left);
  const after = evenBlanks(right);
  if (!before || !after) return before || after;
  const foldedBefore = fold(before);
  const foldedAfter = fold(after);
  if (foldedAfter.startsWith(foldedBefore)) return after;
  if (foldedBefore.endsWith(foldedAfter)) return before;
  const wordsBefore = foldedBefore.split(" ");
  const wordsAfter = foldedAfter.split(" ");
  let overlap = Math.min(wordsBefore.length, wordsAfter.length);
  while (overlap > 0 && !wordsBefore.slice(-overlap).every((word, index) => word === wordsAfter[index])) {
    overlap -= 1;
  }
  return [before, ...after.split(" ").slice(overlap)].join(" ");
}
