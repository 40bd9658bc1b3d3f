/**
 * Chinese, accents and dictation are typed through input methods. Until the composition ends the field holds half
 * a text, which is no query yet, and replacing the field would throw the learner's typing away.
 */

const REST_MS = 600;
const COMPOSING_MS = 150;

let composingField: EventTarget | null = null;
let lastInputAt = Number.NEGATIVE_INFINITY;

/** Android's keyboards compose every word until the next space: there, what stands in the field counts. */
const composesEveryWord = (): boolean => /Android/.test(navigator.userAgent);

/** Whether an input event only brings a part of what the learner is about to enter. */
export function isHalfWritten(event: Event): boolean {
  return (event as InputEvent).isComposing === true && !composesEveryWord();
}

/** The time until which redrawing the page that holds the field would get in the way of typing. */
export function typingBusyUntil(page: Element | undefined): number {
  const isComposing =
    composingField instanceof Node && page?.contains(composingField) && !composesEveryWord();
  return isComposing ? Date.now() + COMPOSING_MS : lastInputAt + REST_MS;
}

export function installTyping(onCompositionEnd: (event: CompositionEvent) => void): void {
  document.addEventListener("input", () => {
    lastInputAt = Date.now();
  });
  document.addEventListener("compositionstart", (event) => {
    composingField = event.target;
  });
  document.addEventListener("compositionend", (event) => {
    composingField = null;
    onCompositionEnd(event);
  });
}
