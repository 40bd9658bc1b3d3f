/**
 * What runs inside a dictionary frame. The frame can't reach the page's code, so `run` travels as text:
 * everything that it needs stands inside it.
 */

export interface FrameIdentity {
  frameID: string;
  language: string;
  dictionaryID: string;
}

/** What a frame tells the page. */
export type DictionaryFrameMessage = { type: "veltrana-dictionary-frame"; frameID: string } & (
  | { kind: "height"; height: number }
  | { kind: "image"; url: string; alt: string }
  | { kind: "word"; word: string; language: string; dictionaryID: string }
);

/**
 * Only its text reaches the frame, so it may use nothing from module scope: an import or outer
 * constant would not exist there.
 */
function run({ frameID, language, dictionaryID }: FrameIdentity): void {
  const LONGEST_WORD = 320;
  const content = document.getElementById("dictionary-content");
  let playing: HTMLAudioElement | undefined;

  const post = (message: object) =>
    parent.postMessage({ type: "veltrana-dictionary-frame", frameID, ...message }, "*");

  function reportHeight(): void {
    // In a closed section the frame has no width, and its height means nothing.
    if (!content || window.innerWidth === 0) return;
    // Rounded up, so a content height of 120.3 is reported as 121 and the last line isn't cut.
    const height = Math.ceil(Math.max(content.scrollHeight, content.getBoundingClientRect().height));
    post({ kind: "height", height });
  }

  function postWord(word: string): void {
    if (word && word.length <= LONGEST_WORD) post({ kind: "word", word, language, dictionaryID });
  }

  // In "bom dia", offset 4 falls in "dia" (4 up to 7), while offset 3 is the space, which isn't
  // word-like and gives an empty string. A missing Intl.Segmenter or an invalid language tag
  // throws, and that gives an empty string too.
  function segmentedWord(text: string, offset: number): string {
    try {
      for (const part of new Intl.Segmenter(language, { granularity: "word" }).segment(text)) {
        const isHere = part.index <= offset && offset < part.index + part.segment.length;
        if (isHere && part.isWordLike) return part.segment;
      }
    } catch {
      // The letters around the finger decide.
    }
    return "";
  }

  function wordAtPoint(x: number, y: number): string {
    const range = document.caretRangeFromPoint?.(x, y);
    const node = range?.startContainer;
    if (!range || !(node instanceof Text) || !node.data) return "";
    if (/^(SCRIPT|STYLE)$/.test(node.parentElement?.tagName ?? "")) return "";
    const text = node.data;
    const isWordCharacter = (index: number) => /[\p{L}\p{M}'’-]/u.test(text.charAt(index));
    // The caret can stand after the last letter: in a text of just "dia", offset 3 becomes 2.
    let offset = Math.min(range.startOffset, Math.max(text.length - 1, 0));
    // A tap at the end of "bom" in "bom dia" can give offset 3, the space; one step back finds the
    // word.
    if (offset > 0 && !isWordCharacter(offset)) offset -= 1;
    const segmented = segmentedWord(text, offset);
    if (segmented || !isWordCharacter(offset)) return segmented;
    // Reached when the segmenter found no word although a letter, apostrophe or hyphen was hit.
    // Growing both ways from the hyphen of "guarda-chuva" then yields the whole compound.
    let start = offset;
    let end = offset + 1;
    while (start > 0 && isWordCharacter(start - 1)) start -= 1;
    while (end < text.length && isWordCharacter(end)) end += 1;
    return text.slice(start, end).replace(/^['’-]+|['’-]+$/g, "");
  }

  function playSound(url: string): void {
    if (!/^https?:\/\//.test(url)) return;
    playing?.pause();
    playing = new Audio(url);
    playing.play().catch(() => {});
  }

  function stop(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
  }

  // The order of the branches settles nested cases: a picture inside an entry reference opens as a
  // picture. An img without a src falls through to the other branches. A named entry beats the
  // letters under the finger.
  function tapped(event: MouseEvent): void {
    const target = event.target as Element;
    const image = target.closest("img");
    const sound = target.closest<HTMLElement>("[data-dictionary-audio-url]");
    if (image?.src) {
      stop(event);
      post({ kind: "image", url: image.src, alt: image.alt });
    } else if (sound) {
      stop(event);
      playSound(sound.dataset.dictionaryAudioUrl ?? "");
    } else if (!target.closest("audio, video, button, input, textarea, select")) {
      const entry = target.closest<HTMLElement>("[data-dictionary-entry]")?.dataset.dictionaryEntry?.trim();
      const word = entry || wordAtPoint(event.clientX, event.clientY);
      if (target.closest("a")) event.preventDefault();
      postWord(word);
    }
  }

  // Listens while capturing, so that stop keeps a handled click from listeners further down.
  document.addEventListener("click", tapped, true);
  document.addEventListener("keydown", (event) => {
    const entry = (event.target as Element).closest<HTMLElement>("[data-dictionary-entry]");
    if (!entry || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    postWord(entry.dataset.dictionaryEntry?.trim() ?? "");
  });
  // The first height waits for an animation frame; later reports follow resizing, media that load
  // or fail, and fonts, since each can move the layout.
  requestAnimationFrame(reportHeight);
  if (content && "ResizeObserver" in window) new ResizeObserver(reportHeight).observe(content);
  for (const media of document.querySelectorAll("img, audio")) {
    for (const name of ["load", "error", "loadedmetadata"]) {
      media.addEventListener(name, reportHeight, { once: true });
    }
  }
  document.fonts?.ready.then(reportHeight);
}

/** The frame's own script. Only the three names of its identity are written into it, as inert texts. */
export function frameScriptSource(identity: FrameIdentity): string {
  return `(${run.toString()})(${JSON.stringify(identity).replaceAll("<", "\\u003c")});`;
}
