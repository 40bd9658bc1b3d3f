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
  const send = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Point[]) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints });

  const STEP_MS = 16;

  async function swipe(target: Point | Locator, by: Point, steps: number, rest: number): Promise<void> {
    const from = await pointOf(target);
    // The finger's speed follows from the stamps, so that it is the same on a busy machine.
    const start = Date.now();
    const sendAt = (type: "touchStart" | "touchMove" | "touchEnd", after: number, ...touchPoints: Point[]) =>
      session.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: (start + after) / 1000 });
    await sendAt("touchStart", 0, from);
    for (let step = 1; step <= steps; step++) {
      await pause(STEP_MS);
      const to = { x: from.x + (by.x * step) / steps, y: from.y + (by.y * step) / steps };
      await sendAt("touchMove", step * STEP_MS, to);
    }
    await pause(rest);
    await sendAt("touchEnd", steps * STEP_MS + rest);
  }

  return {
    down: (at) => send("touchStart", at).then(() => {}),
    move: (to) => send("touchMove", to).then(() => {}),
    up: () => send("touchEnd").then(() => {}),
    async tap(target) {
      await send("touchStart", await pointOf(target));
      await send("touchEnd");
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
