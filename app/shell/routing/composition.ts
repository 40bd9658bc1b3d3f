/**
 * Chinese, accents and dictation are typed through input methods: until the composition ends, the field holds
 * half a text, and replacing the field would throw the learner's typing away.
 */
let composingField: EventTarget | null = null;

/** Whether an input method is composing in a field that is still in the page. */
export function isComposing(): boolean {
  return composingField instanceof Node && composingField.isConnected;
}

export function installComposition(onEnd: (event: CompositionEvent) => void): void {
  document.addEventListener("compositionstart", (event) => {
    composingField = event.target;
  });
  document.addEventListener("compositionend", (event) => {
    composingField = null;
    onEnd(event);
  });
}
