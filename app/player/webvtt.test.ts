/*
 * Pins down how subtitle bytes become text and how that text becomes cues: decoding, cleaning, the
 * split into two languages, lenient timing and the joining of fragments. Most tests go through
 * parseVtt as a whole, so the expected values show the result after merging.
 */
import { expect, test } from "vitest";
import { decodeSubtitleData, parseVtt } from "./webvtt";

/** Cues in a short form: start, end, learning line, Chinese line. */
const short = (text: string) =>
  parseVtt(text).map((cue) => [cue.start, cue.end, cue.portuguese, cue.chinese]);
/**
 * Wraps the text in a single timed cue and drops the times, leaving the learning line and the
 * Chinese line.
 */
const oneCue = (text: string) =>
  short(`WEBVTT\n\n00:01.000 --> 00:02.000\n${text}\n`).map((cue) => cue.slice(2));

test("each line is split at its first Han character", () => {
  expect(oneCue("Olá, tudo bem? 你好吗？")).toEqual([["Olá, tudo bem?", "你好吗？"]]);
  expect(oneCue("Olá.\nTudo bem?\n你好。")).toEqual([["Olá. Tudo bem?", "你好。"]]);
  // With nothing before the Han characters, the learning line falls back to the whole text and
  // isn't left empty.
  expect(oneCue("你好")).toEqual([["你好", "你好"]]);
  expect(oneCue("“你好”")).toEqual([["“", "你好”"]]);
});

test("tags and character references are cleaned the way that saved sentences expect", () => {
  // References are decoded twice, so "&amp;amp;" ends as "&". Decoding also precedes tag removal:
  // "&lt; b e c &gt;" turns into something shaped like a tag and disappears. "&apos;" isn't among
  // the decoded references and stays.
  const lines: [string, string][] = [
    ["Tom &amp; Jerry", "Tom & Jerry"],
    ["Tom &amp;amp; Jerry", "Tom & Jerry"],
    ["a &lt; b e c &gt; d", "a d"],
    ["<v Ana><i>Oi</i>,&nbsp;  <b>tu</b>do<br/>bem", "Oi, tudo bem"],
    ["&#x4f;l&#225;&#39;", "Olá'"],
    ["d&apos;água", "d&apos;água"],
  ];
  for (const [source, expected] of lines) expect(oneCue(source)).toEqual([[expected, ""]]);
  // 1114112 is 0x110000, one above the highest code point.
  expect(() => oneCue("&#1114112;")).toThrow();
});

test("sloppy files are read: commas, short stamps, notes, no header, wrong ends", () => {
  // "7 --> 9" yields no cue but still uses up ordinal 1, hence the ids 0, 2 and 3. "left over"
  // follows the blank line that closed the first cue, so it is dropped. The end 1:4 (64 s) lies
  // before the start 1:5 (65 s) and becomes start plus 0.1.
  const text = [
    "00:01,500 --> 00:03,000 align:start",
    "",
    "NOTE not spoken",
    "Um.",
    "",
    "left over",
    "7 --> 9",
    "One field is no time.",
    "",
    "1:5 --> 1:4",
    "Dois.",
    "01:00:00.25 --> 01:00:01",
    "Três.",
  ].join("\r\n");
  expect(parseVtt(text)).toEqual([
    { id: "0-1.5", start: 1.5, end: 3, portuguese: "Um.", chinese: "" },
    { id: "2-65", start: 65, end: 65.1, portuguese: "Dois.", chinese: "" },
    { id: "3-3600.25", start: 3600.25, end: 3601, portuguese: "Três.", chinese: "" },
  ]);
  expect(parseVtt("WEBVTT\n\nno timing here")).toEqual([]);
});

test("pieces of one sentence become one cue, within limits", () => {
  const vtt = (...cues: [number, number, string][]) =>
    cues.map(([from, to, text]) => `0:${from} --> 0:${to}\n${text}\n`).join("\n");
  expect(parseVtt(vtt([0, 1.2, "Eu vou 我"], [1.5, 2.8, "para casa. 回家。"]))).toEqual([
    { id: "0-0+1-1.5", start: 0, end: 2.8, portuguese: "Eu vou para casa.", chinese: "我 回家。" },
  ]);
  // Each pair breaks one merging rule. A full stop followed by a closing quote still ends a
  // sentence, and 200 + 40 characters plus the joining blank make 241, one over the limit.
  const apart: Parameters<typeof vtt>[] = [
    [
      [0, 1.2, "Eu vou"],
      [2.9, 4, "para casa."],
    ], // a pause of more than 1.5 s
    [
      [0, 1.2, "Eu vou?"],
      [1.5, 2, "sim"],
    ],
    [
      [0, 1.2, "“Eu vou.”"],
      [1.5, 2, "disse"],
    ],
    [
      [0, 1.2, "a".repeat(200)],
      [1.5, 2, "b".repeat(40)],
    ], // 241 characters
    [
      [0, 10, "Eu vou"],
      [10, 18.5, "devagar"],
    ], // more than 18 s
  ];
  for (const cues of apart) expect(parseVtt(vtt(...cues))).toHaveLength(2);
});

test("rolling captions don't repeat what they already said", () => {
  // Comparison ignores case and accents, but the first text's spelling wins in an overlap: "vamos
  // lá" stays and only "amanhã" is added. The prefix check works on characters, not words, so "o"
  // vanishes into "outro dia".
  const pairs: [string, string, string][] = [
    ["Eu vou", "eu vou para casa", "eu vou para casa"],
    ["nós vamos lá", "vamos la amanhã", "nós vamos lá amanhã"],
    ["o", "outro dia", "outro dia"],
    ["vou para casa", "casa", "vou para casa"],
  ];
  for (const [left, right, joined] of pairs) {
    expect(short(`0:0 --> 0:1\n${left}\n\n0:1 --> 0:2\n${right}`)).toEqual([[0, 2, joined, ""]]);
  }
});

test("files are decoded from UTF-8 and UTF-16, with and without a byte-order mark", () => {
  const text = "WEBVTT\n\n00:01.000 --> 00:02.000\nOlá, tudo bem? 你好\n";
  const little = new Uint8Array(Buffer.from(text, "utf16le"));
  // index ^ 1 swaps each pair of neighbouring bytes, which turns little-endian into big-endian.
  const big = little.map((_, index) => little[index ^ 1] ?? 0);
  const files = [
    new TextEncoder().encode(text),
    new TextEncoder().encode(`\uFEFF${text}`),
    little,
    big,
    Uint8Array.of(0xff, 0xfe, ...little),
    Uint8Array.of(0xfe, 0xff, ...big),
  ];
  for (const file of files) expect(decodeSubtitleData(file)).toBe(text);
  // A byte that is invalid in UTF-8 becomes the replacement character and doesn't throw.
  expect(decodeSubtitleData(Uint8Array.of(0x61, 0xff, 0x62))).toBe("a\uFFFDb");
});
