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

const frame = 16;

/**
 * A finger doesn't wait for the page: no event of a gesture waits for the answer to the one before, and each
 * carries the time at which a finger would have made it. So a tap stays a tap and a fling a fling, however busy
 * the machine is.
 */
export function createTouch(session: CDPSession): Touch {
  async function send(
    type: "touchStart" | "touchMove" | "touchEnd",
    at?: Point,
    time = Date.now(),
  ): Promise<void> {
    const touchPoints = at ? [at] : [];
    await session.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: time / 1000 });
  }

  async function swipe(target: Point | Locator, by: Point, steps: number, rest: number): Promise<void> {
    const from = await pointOf(target);
    const start = Date.now();
    const sent = [send("touchStart", from, start)];
    for (let step = 1; step <= steps; step++) {
      await pause(frame);
      const to = { x: from.x + (by.x * step) / steps, y: from.y + (by.y * step) / steps };
      sent.push(send("touchMove", to, start + step * frame));
    }
    if (rest) await pause(rest);
    sent.push(send("touchEnd", undefined, start + steps * frame + rest + 1));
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
