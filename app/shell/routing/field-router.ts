/*
 * Passes change, input, composition and scroll events to the field rules whose selector matches
 * the event's target. A rule's keep stores the text at once, and its run acts on it through
 * runHandler.
 */
import type { FieldRule } from "../area";
import { assembly } from "../assembly";
import { runHandler } from "./run-handler";
import { isHalfWritten } from "./typing";

function act(rule: FieldRule, field: HTMLElement, event: Event): void {
  runHandler(() => rule.run?.(field, event));
}

/**
 * Only the target itself is tested, not its ancestors; several rules may match and run in list
 * order.
 */
function matching(rules: readonly FieldRule[], event: Event): [FieldRule, HTMLElement][] {
  const field = event.target;
  if (!(field instanceof HTMLElement)) return [];
  return rules.filter((rule) => field.matches(rule.match)).map((rule) => [rule, field]);
}

export function routeChange(event: Event): void {
  for (const [rule, field] of matching(assembly().change, event)) {
    // Keep comes first, so run finds the text already stored.
    rule.keep?.(field, event);
    act(rule, field, event);
  }
}

/** While an input method composes, the text is only kept; the rules act on it when it is done. */
export function routeInput(event: Event): void {
  for (const [rule, field] of matching(assembly().input, event)) {
    rule.keep?.(field, event);
    if (!isHalfWritten(event)) act(rule, field, event);
  }
}

/**
 * Uses the input rules, making up for the run that routeInput held back during composition.
 */
export function routeCompositionEnd(event: CompositionEvent): void {
  for (const [rule, field] of matching(assembly().input, event)) {
    rule.keep?.(field, event);
    act(rule, field, event);
  }
}

export function routeScroll(event: Event): void {
  for (const [rule, element] of matching(assembly().scroll, event)) act(rule, element, event);
}
