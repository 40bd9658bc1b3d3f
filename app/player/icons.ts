/*
 * Builds the SVG icons of the player by handing path markup to the shell's `iconOf`. The two skip
 * icons share one template, which sets the digits 10 inside a circular arrow.
 */
import type { Markup } from "../shell/html";
import { iconOf } from "../shell/icons";

/** Icons that only the player uses, in the style of the app's own set. */

export const playerGearIcon = (): Markup =>
  iconOf(
    '<circle cx="12" cy="12" r="3.1"/><path d="M10.3 3.6h3.4l.5 2.4 1.9 1.1 2.3-.8 1.7 2.9-1.8 1.7v2.2l1.8 1.7-1.7 2.9-2.3-.8-1.9 1.1-.5 2.4h-3.4l-.5-2.4-1.9-1.1-2.3.8-1.7-2.9 1.8-1.7v-2.2L3.9 9.2l1.7-2.9 2.3.8L9.8 6z"/>',
  );

export const copyIcon = (): Markup =>
  iconOf(
    '<rect x="8.4" y="8.4" width="11.2" height="11.2" rx="2"/><path d="M15.6 8.4V6.2a1.8 1.8 0 0 0-1.8-1.8H6.2a1.8 1.8 0 0 0-1.8 1.8v7.6a1.8 1.8 0 0 0 1.8 1.8h2.2"/>',
  );

/**
 * `arrow` goes into the `d` attribute as it is, so pass only path data written as a literal.
 */
const numbered = (arrow: string): Markup =>
  iconOf(
    `<path d="${arrow}"/><text class="solid" x="12" y="15.4" text-anchor="middle" font-size="7.4" font-weight="700">10</text>`,
  );

export const backTenIcon = (): Markup =>
  numbered("M12 5.2a7.6 7.6 0 1 1-7.4 5.9M12 5.2H7.4M9.8 2.6 7.2 5.2l2.6 2.6");
/**
 * Mirrors the back arrow: the arc's sweep flag is 0 instead of 1, and horizontal offsets change
 * sign.
 */
export const forwardTenIcon = (): Markup =>
  numbered("M12 5.2a7.6 7.6 0 1 0 7.4 5.9M12 5.2h4.6M14.2 2.6l2.6 2.6-2.6 2.6");
