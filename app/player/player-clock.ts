import type { SubtitleCue } from "./webvtt";

const byStart = new WeakMap<readonly SubtitleCue[], readonly SubtitleCue[]>();

/** Subtitle files may list their cues out of order; the search by time needs them sorted, once per list. */
export function cuesByStart(cues: readonly SubtitleCue[]): readonly SubtitleCue[] {
  let sorted = byStart.get(cues);
  if (!sorted) {
    const inOrder = cues.every((cue, index) => index === 0 || (cues[index - 1]?.start ?? 0) <= cue.start);
    sorted = inOrder ? cues : [...cues].sort((left, right) => left.start - right.start);
    byStart.set(cues, sorted);
  }
  return sorted;
}

/** The cue that is spoken at a time: the last one that has begun, unless it has already ended. */
export function cueAtTime(cues: readonly SubtitleCue[], time: number): SubtitleCue | undefined {
  const sorted = cuesByStart(cues);
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((sorted[middle]?.start ?? 0) <= time) low = middle + 1;
    else high = middle;
  }
  const cue = sorted[low - 1];
  return cue && time < cue.end ? cue : undefined;
}
