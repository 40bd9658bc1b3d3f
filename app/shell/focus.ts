import { $$ } from "./dom";

type TextField = HTMLInputElement | HTMLTextAreaElement;

const isTextField = (element: Element): element is TextField =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;

/** What names a control also after it was drawn anew: its id, else what it does. */
function selectorOf(control: HTMLElement): string {
  if (control.id) return `#${CSS.escape(control.id)}`;
  return control
    .getAttributeNames()
    .filter((name) => name.startsWith("data-"))
    .map((name) => `[${name}="${CSS.escape(control.getAttribute(name) ?? "")}"]`)
    .join("");
}

/** After typing, the browser marks every focus as if the learner used a keyboard to get there. */
function hideFocus(control: HTMLElement): void {
  control.classList.add("focus-unmarked");
  control.addEventListener("blur", () => control.classList.remove("focus-unmarked"), { once: true });
}

/**
 * Remembers the control that has the focus inside an element, with its caret. The result gives the focus back,
 * to the control's successor when the element was drawn anew; false when there is none. None when the focus is elsewhere.
 */
export function rememberFocus(root: Element): (() => boolean) | undefined {
  const control = document.activeElement;
  if (!(control instanceof HTMLElement) || control === root || !root.contains(control)) return undefined;
  const selector = selectorOf(control);
  const place = selector ? $$(selector, root).indexOf(control) : -1;
  const isMarked = control.matches(":focus-visible");
  const caret = isTextField(control) ? [control.selectionStart, control.selectionEnd] : [];
  return () => {
    const next = control.isConnected ? control : place < 0 ? undefined : $$(selector, root)[place];
    if (!next) return false;
    if (document.activeElement === next) return true;
    next.focus({ preventScroll: true });
    if (!isMarked) hideFocus(next);
    const [start, end] = caret;
    // Only fields of plain text have a caret that can be set.
    if (isTextField(next) && typeof start === "number") next.setSelectionRange(start, end ?? start);
    return document.activeElement === next;
  };
}

/** Keeps the Tab key inside a dialog: behind its last button comes the first. */
export function trapTab(event: KeyboardEvent, dialog: Element): void {
  const buttons = $$('button:not(:disabled, [tabindex="-1"])', dialog);
  const [edge, next] = event.shiftKey ? [buttons[0], buttons.at(-1)] : [buttons.at(-1), buttons[0]];
  if (dialog.contains(document.activeElement) && document.activeElement !== edge) return;
  event.preventDefault();
  next?.focus();
}
