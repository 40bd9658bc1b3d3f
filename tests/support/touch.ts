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

  async function swipe(target: Point | Locator, by: Point, steps: number, rest: number): Promise<void> {
    const from = await pointOf(target);
    await send("touchStart", from);
    for (let step = 1; step <= steps; step++) {
      await pause(16);
      await send("touchMove", { x: from.x + (by.x * step) / steps, y: from.y + (by.y * step) / steps });
    }
    await pause(rest);
    await send("touchEnd");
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
