/*
 * Plays shell messages through `nextUpdaterState`, starting from an idle state, and checks what
 * the page would then offer, print and put on its button. `after` folds a series of messages into
 * one state, from which the tests read their results. Sizes and sentences depend on the shared
 * `shell.language`, so a test that compares text sets the language first.
 */
import { afterEach, expect, test } from "vitest";
import { shell } from "../state";
import {
  appUpdateProgress,
  appUpdateSize,
  appUpdateVersion,
  initialUpdaterState,
  mainUpdateButton,
  nextUpdaterState,
  offeredRelease,
  type UpdaterState,
} from "./model";
import { appUpdateStatusText } from "./texts";

const release = { enabled: true, versionCode: 42, versionName: "1.5", sizeBytes: 2_000_000, url: "secret" };
/**
 * A rejected message gives `undefined`; `?? state` then carries the previous state on to the next
 * message.
 */
const after = (...messages: object[]): UpdaterState =>
  messages.reduce<UpdaterState>(
    (state, message) => nextUpdaterState(state, message) ?? state,
    initialUpdaterState("idle"),
  );
const known = { status: "available", currentVersionCode: 41, release };

afterEach(() => {
  shell.language = "chinese";
});

test("a failed check keeps the known update, any other failure forgets it", () => {
  const offered = (message: object) => offeredRelease(after(known, message))?.versionCode;
  expect(offered({ status: "checking" })).toBe(42);
  expect(offered({ status: "error", errorCode: "OFFLINE" })).toBe(42);
  expect(offered({ status: "error", errorCode: "STORAGE_ERROR" })).toBeUndefined();
  expect(offered({ status: "current" })).toBeUndefined();
  // `checking` would keep the release, but the installed code is now 42 too, and 42 > 42 fails.
  expect(offered({ status: "checking", currentVersionCode: 42 })).toBeUndefined();
});

test("only a newer, enabled release counts, without what the page has no business with", () => {
  expect(after(known).release).not.toHaveProperty("url");
  // The string "true" isn't `true`, 41 isn't above the installed 41, and both -1 and "x" read as
  // 0, which stands for no release.
  for (const change of [{ enabled: "true" }, { versionCode: 41 }, { versionCode: -1 }, { versionCode: "x" }])
    expect(after({ ...known, release: { ...release, ...change } }).release).toBeUndefined();
  for (const message of [null, [], "ready", 3])
    expect(nextUpdaterState(after(known), message)).toBeUndefined();
  // An unlisted status becomes `unavailable`, and a version code of 0 counts as not told, so 41
  // stays.
  expect(after(known, { status: "sleeping", currentVersionCode: 0 })).toMatchObject({
    status: "unavailable",
    currentVersionCode: 41,
  });
});

test("sizes, versions and progress read naturally in each language", () => {
  shell.language = "english";
  expect(appUpdateSize(5.5 * 1024 * 1024)).toBe("5.5 MB");
  expect(appUpdateVersion("1.5", 42)).toBe("1.5 · Build 42");
  expect(appUpdateVersion("", 0)).toBe("Reading version…");
  // The 3,000,000 bytes are capped at the release's 2,000,000, which gives 1.9 MB and 100%.
  // Without a release there is no cap, and the same bytes read 2.9 MB.
  const loading = { ...after(known), downloadedBytes: 3_000_000 };
  expect(appUpdateProgress(loading)).toEqual({ percent: 100, text: "1.9 MB / 1.9 MB · 100%" });
  expect(appUpdateProgress({ ...loading, release: undefined })).toEqual({
    percent: undefined,
    text: "2.9 MB",
  });
  shell.language = "portugueseBR";
  expect(appUpdateSize(5.5 * 1024 * 1024)).toBe("5,5 MB");
});

test("there is one thing to do next, and one sentence that says where the update stands", () => {
  shell.language = "english";
  const next = (message: object) => {
    const state = after(known, message);
    return [mainUpdateButton(state)?.command, appUpdateStatusText(state)];
  };
  expect(next({ status: "ready", release })).toEqual(["install", "Downloaded. Ready to install"]);
  // This message brings no release and `ready` doesn't keep the old one, so there is nothing to
  // install and the button falls back to a check.
  expect(next({ status: "ready" })).toEqual(["check", "Downloaded. Ready to install"]);
  expect(next({ status: "available", release })).toEqual(["download", "New version available"]);
  expect(next({ status: "checking" })).toEqual([undefined, "Checking for updates…"]);
  expect(next({ status: "current", errorCode: "CHECK_THROTTLED" })[1]).toContain("checked recently");
  expect(next({ status: "error", errorCode: "HASH_MISMATCH" })[1]).toContain("Nothing was installed");
  // Plain objects inherit `toString`, so a bare lookup by code would find a function instead of
  // reaching the general sentence.
  expect(next({ status: "error", errorCode: "toString" })[1]).toContain("Could not complete");
});
