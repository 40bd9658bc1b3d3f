/**
 * A finger that lands on content still gliding from a fling only stops it: the word, card or button that
 * happens to pass under the finger doesn't hear of the touch. The next tap works at once.
 *
 * The guard runs in the page and in every book and dictionary frame. Sandboxed frames can't reach the page's
 * code, so they get it as text: everything that `install` needs stands inside it.
 */

type FramePhase = "hello" | "start" | "move" | "end" | "cancel";

export interface ScrollStopMarker {
  installed: true;
  /** A child frame reports its touch. True when that touch stopped motion around the frame. */
  frameTouch(frame: Element, phase: FramePhase, moved: boolean): boolean;
  /** Whether the current touch only stops motion, so that a selection it makes is none. */
  suppressesSelection(): boolean;
}

type GuardedDocument = Document & { __veltranaScrollStopGuard?: ScrollStopMarker };

export function install(doc: Document): void {
  const TOUCH_MESSAGE = "veltrana-scroll-stop-touch";
  const MOTION_MESSAGE = "veltrana-scroll-stop-motion";
  const MOVED_PX = 8;
  const STILL_MOVING_MS = 100;
  const ARMED_MS = 1500;
  const POINTER_STOP_MS = 150;
  const COMPATIBILITY_MS = 800;

  interface Owner {
    x: number;
    y: number;
    lastMove: number;
    armedUntil: number;
  }
  interface Gesture {
    target: Element;
    owners: Element[];
    x: number;
    y: number;
    moved: boolean;
    stopping: boolean;
    /** The window of the child frame that the finger touches. */
    source?: Window | null;
  }

  const guarded = doc as GuardedDocument;
  const view = doc.defaultView;
  if (!view || guarded.__veltranaScrollStopGuard) return;

  const records = new WeakMap<Element, Owner>();
  const frames = new Set<HTMLIFrameElement>();
  let gesture: Gesture | undefined;
  let pointerStop: { target: Element; owners: Element[]; time: number } | undefined;
  /** Until then, a click or context menu of the target belongs to a touch that only stopped motion. */
  let compatibility: { target: Element; until: number } | undefined;
  let ancestorMotionUntil = 0;

  const now = () => view.performance.now();
  const pageScroller = () => doc.scrollingElement ?? doc.documentElement;
  const elementOf = (target: EventTarget | null): Element =>
    (target as Node | null)?.nodeType === 1
      ? (target as Element)
      : ((target as Node | null)?.parentElement ?? doc.documentElement);
  const isSameTarget = (one: Element, other: Element) => one.contains(other) || other.contains(one);

  /** The elements that scroll under a finger on the target. A fixed or sticky bar is a surface of its own. */
  function ownersOf(target: Element): Element[] {
    const owners: Element[] = [];
    const page = pageScroller();
    const scrolls = /^(auto|scroll|overlay)$/;
    for (let element: Element | null = target; element && element !== page; element = element.parentElement) {
      const style = view?.getComputedStyle(element);
      const isWide = element.scrollWidth > element.clientWidth + 1;
      const isTall = element.scrollHeight > element.clientHeight + 1;
      if (
        (isWide && scrolls.test(style?.overflowX ?? "")) ||
        (isTall && scrolls.test(style?.overflowY ?? ""))
      )
        owners.push(element);
      if (style?.position === "fixed" || style?.position === "sticky") return owners;
    }
    if (page.scrollHeight > page.clientHeight + 1 || page.scrollWidth > page.clientWidth + 1)
      owners.push(page);
    return owners;
  }

  const isMoving = (owners: Element[]) =>
    owners.some((element) => {
      const owner = records.get(element);
      return owner !== undefined && owner.armedUntil > now() && now() - owner.lastMove < STILL_MOVING_MS;
    });

  function record(owners: Element[]): void {
    for (const element of owners) {
      if (!records.has(element))
        records.set(element, {
          x: element.scrollLeft,
          y: element.scrollTop,
          lastMove: Number.NEGATIVE_INFINITY,
          armedUntil: 0,
        });
    }
  }

  function announceMotion(): void {
    for (const frame of frames) {
      if (!frame.isConnected) frames.delete(frame);
      else frame.contentWindow?.postMessage({ type: MOTION_MESSAGE, moving: isMoving(ownersOf(frame)) }, "*");
    }
  }

  function disarm(owners: Element[]): void {
    for (const element of owners) {
      const owner = records.get(element);
      if (owner) owner.armedUntil = 0;
    }
    announceMotion();
  }

  /** A same-origin parent answers whether it stopped motion around this frame; another one is only told. */
  function tellParent(phase: FramePhase, moved = false, stopping = false): boolean {
    if (!view || view.parent === view) return false;
    try {
      const parent = (view.parent.document as GuardedDocument).__veltranaScrollStopGuard;
      const frame = view.frameElement;
      if (parent && frame) return parent.frameTouch(frame, phase, moved);
    } catch {
      // A sandboxed frame may not look at its parent.
    }
    view.parent.postMessage({ type: TOUCH_MESSAGE, phase, moved, stopping }, "*");
    return false;
  }

  function frameTouch(element: Element, phase: FramePhase, moved: boolean): boolean {
    const frame = element as HTMLIFrameElement;
    if (element.ownerDocument !== doc || !/^i?frame$/i.test(element.tagName) || !element.isConnected)
      return false;
    frames.add(frame);
    if (phase === "hello") announceMotion();
    else if (phase === "start") {
      const owners = ownersOf(frame);
      const stopping = isMoving(owners);
      record(owners);
      gesture = { target: frame, owners, x: 0, y: 0, moved: false, stopping, source: frame.contentWindow };
      if (stopping) {
        // Scrolling to where it already is ends the fling.
        for (const owner of owners)
          owner.scrollTo({ left: owner.scrollLeft, top: owner.scrollTop, behavior: "instant" });
      }
      disarm(owners);
      return stopping;
    } else if (gesture?.source && gesture.source === frame.contentWindow) {
      if (phase === "move") gesture.moved = moved;
      else if (phase === "end" || phase === "cancel") gesture = undefined;
    }
    return false;
  }

  function pointerDown(event: PointerEvent): void {
    if (event.pointerType !== "touch") {
      compatibility = undefined;
      pointerStop = undefined;
      return;
    }
    if (!event.isPrimary) return;
    const target = elementOf(event.target);
    const owners = ownersOf(target);
    pointerStop = undefined;
    if (!isMoving(owners) && ancestorMotionUntil <= now()) return;
    pointerStop = { target, owners, time: now() };
    event.stopImmediatePropagation();
  }

  function touchStart(event: TouchEvent): void {
    const finger = event.touches[0];
    if (event.touches.length !== 1 || !finger) {
      gesture = undefined;
      pointerStop = undefined;
      compatibility = undefined;
      tellParent("cancel");
      return;
    }
    const target = elementOf(event.target);
    const owners = ownersOf(target);
    const wasPointerStop =
      pointerStop !== undefined &&
      now() - pointerStop.time < POINTER_STOP_MS &&
      isSameTarget(pointerStop.target, target);
    let stopping = wasPointerStop || isMoving(owners) || ancestorMotionUntil > now();
    pointerStop = undefined;
    ancestorMotionUntil = 0;
    compatibility = undefined;
    record(owners);
    const started: Gesture = { target, owners, x: finger.clientX, y: finger.clientY, moved: false, stopping };
    gesture = started;
    disarm(owners);
    if (tellParent("start", false, stopping)) stopping = true;
    started.stopping = stopping;
    if (!stopping) return;
    compatibility = { target, until: now() + COMPATIBILITY_MS };
    event.stopImmediatePropagation();
  }

  function touchMove(event: TouchEvent): void {
    const finger = event.touches[0];
    if (!gesture || event.touches.length !== 1 || !finger) return;
    if (!gesture.moved && Math.hypot(finger.clientX - gesture.x, finger.clientY - gesture.y) > MOVED_PX) {
      gesture.moved = true;
      tellParent("move", true, gesture.stopping);
    }
    if (gesture.stopping) event.stopImmediatePropagation();
  }

  function touchEnd(event: TouchEvent): void {
    const ended = gesture;
    gesture = undefined;
    pointerStop = undefined;
    if (!ended) return;
    tellParent("end", ended.moved, ended.stopping);
    if (!ended.stopping) return;
    compatibility = { target: ended.target, until: now() + COMPATIBILITY_MS };
    if (event.cancelable) event.preventDefault();
    event.stopImmediatePropagation();
  }

  /** Swallows what the web view makes of a stopping touch; keyboard, mouse and scripts always pass. */
  function swallow(event: MouseEvent): void {
    if (!compatibility || compatibility.until <= now()) return;
    if (!isSameTarget(compatibility.target, elementOf(event.target))) return;
    const { pointerType } = event as PointerEvent;
    const source = (event as MouseEvent & { sourceCapabilities?: { firesTouchEvents: boolean } | null })
      .sourceCapabilities;
    if (!event.isTrusted || (event.type === "click" && event.detail === 0)) return;
    if ((pointerType && pointerType !== "touch") || source?.firesTouchEvents === false) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  /** Only motion that a finger drives, or left behind, arms an owner; scrolling by script never does. */
  function scrolled(event: Event): void {
    const element = event.target === doc ? pageScroller() : (event.target as Element);
    const owner = records.get(element);
    if (!owner || (owner.x === element.scrollLeft && owner.y === element.scrollTop)) return;
    owner.x = element.scrollLeft;
    owner.y = element.scrollTop;
    const isDriven = gesture ? gesture.moved && gesture.owners.includes(element) : owner.armedUntil > now();
    if (!isDriven) return;
    owner.lastMove = now();
    owner.armedUntil = now() + ARMED_MS;
    announceMotion();
  }

  function receive(event: MessageEvent): void {
    const message = event.data as {
      type?: unknown;
      moving?: unknown;
      phase?: unknown;
      moved?: unknown;
    } | null;
    if (message?.type === MOTION_MESSAGE) {
      if (!view || view.parent === view || event.source !== view.parent) return;
      ancestorMotionUntil = message.moving === true ? now() + STILL_MOVING_MS : 0;
    } else if (message?.type === TOUCH_MESSAGE) {
      for (const frame of Array.from(doc.querySelectorAll("iframe"))) {
        if (frame.contentWindow && frame.contentWindow === event.source)
          frameTouch(frame, message.phase as FramePhase, message.moved === true);
      }
    }
  }

  const passive = { capture: true, passive: true };
  const active = { capture: true, passive: false };
  doc.addEventListener("pointerdown", pointerDown, true);
  doc.addEventListener("touchstart", touchStart, passive);
  doc.addEventListener("touchmove", touchMove, passive);
  doc.addEventListener("touchend", touchEnd, active);
  doc.addEventListener("touchcancel", touchEnd, active);
  doc.addEventListener("click", swallow, true);
  doc.addEventListener("contextmenu", swallow, true);
  doc.addEventListener("scroll", scrolled, passive);
  doc.addEventListener(
    "scrollend",
    (event) => disarm([event.target === doc ? pageScroller() : (event.target as Element)]),
    passive,
  );
  doc.addEventListener("wheel", (event) => disarm(ownersOf(elementOf(event.target))), passive);
  doc.addEventListener(
    "keydown",
    () => {
      compatibility = undefined;
      pointerStop = undefined;
    },
    true,
  );
  view.addEventListener("message", receive);
  tellParent("hello");
  guarded.__veltranaScrollStopGuard = {
    installed: true,
    frameTouch,
    suppressesSelection: () =>
      gesture?.stopping === true || (compatibility !== undefined && compatibility.until > now()),
  };
}

/** A script that installs the same guard in another document, for frames that can't share this code. */
export const inlineSource = (): string => `(${install.toString()})(document);`;
