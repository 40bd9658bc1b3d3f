import type { Markup } from "./html";
import type { TabName } from "./state";

/** Runs for the innermost pressed element that carries the action's name in `data-action`. */
export type ActionHandler = (element: HTMLElement, event: MouseEvent) => void | Promise<void>;

/** Answers "close" when the form's page is done: the page closes, the tab and the catalog refresh. */
export type FormHandler = (form: HTMLFormElement) => Promise<"close" | undefined> | "close" | undefined;

/** Handles change or input events of the controls that match a selector. Every matching rule runs, in order. */
export interface FieldRule<E extends HTMLElement = HTMLElement> {
  match: string;
  /** Keeps what was typed. Runs on every event, also while an input method composes. */
  keep?(field: E, event: Event): void;
  /**
   * Acts on what was typed. While an input method composes it waits, and runs once when the text is done. It leaves
   * the field in the page: Android's keyboards go on composing.
   */
  run?(field: E, event: Event): void | Promise<void>;
}

/** Something that Back closes. */
export interface BackLayer {
  isOpen(): boolean;
  close(): void;
}

/** The moments at which several areas act, with what each step is told. */
export interface Moments {
  /** The page starts; nothing is drawn yet. */
  starting: [];
  /** The first tab is drawn: background loads begin. */
  started: [];
  /** The app came back to the foreground. */
  resumed: [];
  /** The page is hidden or left. */
  hidden: [];
  /** From time to time, and when the page is shown again, while somebody is signed in. */
  accountCheck: [];
  /** Another account is about to sign in, or this one to sign out: stop what belongs to it. */
  accountLeaving: [];
  /** Another account, or none, is signed in and its state is loaded. Its first picture is drawn next. */
  accountChanged: [];
  /** The learner's favorites, history and study memory were replaced as a whole. */
  learnerStateApplied: [];
  /** The native shell took the player away, for example for a call. */
  playerSuspended: [];
  /** The learner pressed a tab; the former one still shows. */
  tabLeaving: [next: string];
  tabEntered: [tab: string];
  /** The tab's page is about to be rebuilt. */
  rendering: [];
  /** The old content is still in the page: take out of it what must survive. */
  replacing: [page: HTMLElement];
  /** The new content stands: put back what was taken. */
  replaced: [page: HTMLElement];
  /** One frame later: observers and gestures find their elements. */
  painted: [page: HTMLElement];
  /** A modal page with these class names is about to replace the one shown, if any. */
  pageOpening: [className: string];
  /** The modal layer is about to close. */
  pageClosing: [];
  /** One frame after a modal page opened or the layer closed. */
  pageChanged: [];
  /** A click, before it is routed. */
  clicking: [event: MouseEvent];
  keyPressed: [event: KeyboardEvent];
}
export type Moment = keyof Moments;
type MomentSteps = { [M in Moment]?: Record<string, (...given: Moments[M]) => void> };

/** What the native shell calls in the page. Values arrive as the shell sends them: check before use. */
export interface NativeCallbacks {
  initializeOfflineVideoCache(capability: string): void;
  offlineVideoChanged(value: unknown): void;
  initializeAppUpdater(capability: string, value: unknown): void;
  appUpdateState(value: unknown): void;
  resolveApi(requestId: string, status: number, rawBody: string): void;
  googleResult(token: string, error: string): void;
  handleIncomingURL(url: string): void;
  appResumed(): void;
  nativeWordVideoClipProgress(
    token: string,
    positionMs: number,
    durationMs: number,
    isPlaying: boolean,
    event: string,
    videoWidth: number,
    videoHeight: number,
  ): void;
  nativeWordVideoClipError(token: string, message: string): void;
  nativeSentenceAudioProgress(
    token: string,
    positionMs: number,
    durationMs: number,
    isPlaying: boolean,
    event: string,
  ): void;
  nativeSentenceAudioError(token: string, message: string): void;
  nativePlayerReady(
    durationMs: number,
    videoWidth: number,
    videoHeight: number,
    audioTracksJSON: string,
    selectedAudioTrack: number,
  ): void;
  nativePlayerProgress(positionMs: number, durationMs: number, isPlaying: boolean, sourceURL: string): void;
  nativeSubtitleCueChanged(positionMs: number): void;
  nativeVideoSizeChanged(width: number, height: number): void;
  nativeAudioTrackChanged(trackIndex: number): void;
  nativeAudioTrackError(message: string): void;
  nativePlayerError(message: string, errorCode: number | string, httpStatus?: number): void;
  nativePlayerEnded(sourceURL: string): void;
  nativePlayerSuspended(): void;
  nativeOrientationChanged(isLandscape: boolean): void;
  systemBack(): boolean;
}

export type Refresh = (left: AbortSignal) => Promise<void>;

/** Everything that an area hands the frame. Handlers that the first screen does without come from `later`. */
export interface Area {
  name: string;
  /** Markup of the tabs that the area owns. */
  tabs?: Partial<Record<TabName, () => Markup>>;
  /** What pulling a tab down refreshes. The signal ends when the learner leaves the page that was pulled. */
  refreshes?: Partial<Record<Exclude<TabName, "profile">, Refresh>>;
  actions?: Record<string, ActionHandler>;
  /** Handlers of all actions whose names begin alike, by that beginning. */
  actionFamilies?: Record<string, ActionHandler>;
  /** Handlers by the form's id. */
  forms?: Record<string, FormHandler>;
  change?: FieldRule[];
  input?: FieldRule[];
  /** Scrolling of inner elements, by selector. */
  scroll?: FieldRule[];
  layers?: Record<string, BackLayer>;
  moments?: MomentSteps;
  native?: Partial<NativeCallbacks>;
}

/** A rule whose selector only matches one kind of control. */
export function fieldRule<E extends HTMLElement>(rule: FieldRule<E>): FieldRule {
  return rule as unknown as FieldRule;
}
