import { definePort } from "../shell/ports";
import type { PlayerSession } from "./types";

/**
 * What the page's own media element reports upwards. The end of an episode starts the next one, which again
 * starts an element: this port keeps the two apart.
 */
export const mediaReports = definePort({
  ended: (_session: PlayerSession): void | Promise<void> => {},
  failed: (_session: PlayerSession): void => {},
});
