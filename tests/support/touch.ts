import type { CDPSession, Locator } from "playwright-core";

export interface Point {
  x: number;
  y: number;
}

/** Real touches: Chromium recognizes taps, scrolls and flings in them as it does on a phone. */
export interface Touch {
  down(at: Point): Promise<void>;
  move(to: Point): Promise<void>;
  up(): Promise<void>;
  tap(at: Point | Locator): Promise<void>;
  /** Moves a finger slowly and rests before it lifts, so that nothing glides on. */
  drag(from: Point | Locator, by: Point): Promise<void>;
  /** Moves a finger fast and lifts it in the movement. */
  fling(from: Point | Locator, by: Point): Promise<void>;
}

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

export function createTouch(session: CDPSession): Touch {
  async function send(type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Point[]): Promise<void> {
    await session.send("Input.dispatchTouchEvent", { type, touchPoints });
  }

  /**
   * A finger doesn't wait for the page: no event waits for the answer to the one before. On a busy machine a tap
   * would otherwise become a long press, and a fling a slow drag.
   */
  async function swipe(target: Point | Locator, by: Point, steps: number, rest: number): Promise<void> {
    const from = await pointOf(target);
    const sent = [send("touchStart", from)];
    for (let step = 1; step <= steps; step++) {
      await pause(16);
      const to = { x: from.x + (by.x * step) / steps, y: from.y + (by.y * step) / steps };
      sent.push(send("touchMove", to));
    }
    if (rest) await pause(rest);
    sent.push(send("touchEnd"));
    await Promise.all(sent);
  }

  return {
    down: (at) => send("touchStart", at),
    move: (to) => send("touchMove", to),
    up: () => send("touchEnd"),
    async tap(target) {
      const down = send("touchStart", await pointOf(target));
      await pause(50);
      await Promise.all([down, send("touchEnd")]);
    },
    drag: (from, by) => swipe(from, by, 16, 120),
    fling: (from, by) => swipe(from, by, 5, 0),
  };
}

async function pointOf(target: Point | Locator): Promise<Point> {
  if ("x" in target) return target;
  await target.scrollIntoViewIfNeeded();
  const box = await target.boundingBox();
  if (!box) throw new Error(`${target} is not visible`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}
