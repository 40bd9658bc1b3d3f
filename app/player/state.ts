import type { PlayerSession } from "./types";

interface PlayerState {
  session: PlayerSession | undefined;
  /** Raised by every start and by whatever makes a pending start unwanted. */
  requestID: number;
}

/** Written only by the player; every other area reads. */
export const player: PlayerState = { session: undefined, requestID: 0 };
