/*
 * Runs the catalog refresh against a stubbed fetch and localStorage and a fake clock. A test
 * shapes the server's answer, the visibility of the page or the room in the store, then judges by
 * the requests made, the shared media state and the promise's result. That state is module-wide,
 * so the setup before each test empties the lists and the load time. A signed-in load asks for
 * three lists, an anonymous one for a single list, and the request counts rely on this.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { replaceSession, webAccessToken } from "../shell/account-context";
import { connectPort } from "../shell/ports";
import type { Session } from "../shell/state";
import { catalogScreens, refreshMedia, refreshMediaAfterWrite } from "./catalog-refresh";
import { media } from "./state";
import type { MediaResource } from "./types";

const ME = "a".repeat(64);
const SOMEBODY = "b".repeat(64);

const resource = (id: string, more: Partial<MediaResource> = {}): MediaResource => ({ id, ...more });

let stored: Map<string, string>;
let storeIsFull: boolean;
let pageIsVisible: boolean;
/** What the server answers, by the last part of the path; undefined for a server that is out of reach. */
let server: ((list: string) => { status?: number; items?: unknown[] } | undefined) | undefined;
const requests: string[] = [];

connectPort(catalogScreens, { areVisible: () => pageIsVisible });

function signIn(accountID: string): void {
  webAccessToken.set("a token");
  replaceSession({ email: " Ana@Example.org", accountID } as Session);
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  stored = new Map();
  storeIsFull = false;
  webAccessToken.set("");
  pageIsVisible = true;
  server = () => ({ items: [] });
  requests.length = 0;
  replaceSession(undefined);
  // A load time of 0 is no successful snapshot, so the first refresh of a test has to ask the
  // server.
  Object.assign(media, { sharedResources: [], userResources: [], blockedUsers: [], mediaLoadedAt: 0 });
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    removeItem: (key: string) => stored.delete(key),
    setItem: (key: string, value: string) => {
      // Short values still fit, so a 13-digit time could be stored while a list fails.
      if (storeIsFull && value.length > 20) throw new DOMException("full", "QuotaExceededError");
      stored.set(key, value);
    },
  });
  vi.stubGlobal("fetch", async (url: string) => {
    const list = url.split("/").pop() ?? "";
    requests.push(list);
    const reply = server?.(list);
    if (!reply) throw new TypeError("Failed to fetch");
    return new Response(JSON.stringify(reply), { status: reply.status ?? 200 });
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe("loading the catalog", () => {
  it("asks again only when what it has is no longer good", async () => {
    signIn(ME);
    // A function, so that each reply carries a link made from the clock's present time.
    const link = () => `https://example.org/v?sign=${Math.floor(Date.now() / 1000)}-x`;
    server = (list) => ({
      items:
        list === "shared-resources"
          ? [resource("a", { processingStatus: "ready", videoObjectKeys: ["k"], videoURLs: [link()] })]
          : [],
    });
    const first = refreshMedia();
    expect(refreshMedia()).toBe(first);
    expect(await first).toBe(true);
    expect(await refreshMedia()).toBe(true);
    expect(requests.sort()).toEqual(["blocked-users", "resources", "shared-resources"]);

    // The new array voids the remembered answer, and a ready resource with an object key but no
    // link lacks its access, so all three lists are asked for again.
    media.sharedResources = [{ ...resource("a"), processingStatus: "ready", videoObjectKeys: ["k"] }];
    await refreshMedia();
    expect(requests).toHaveLength(6);
    vi.advanceTimersByTime(4 * 60 * 60_000);
    await refreshMedia();
    expect(requests).toHaveLength(9);
  });

  it("drops a reply for an account that has signed out meanwhile", async () => {
    signIn(ME);
    server = (list) => ({ items: [resource(list)] });
    const old = refreshMedia();
    webAccessToken.set("");
    replaceSession(undefined);
    const next = refreshMedia();
    expect(await old).toBe(false);
    expect(await next).toBe(true);
    expect(media.userResources).toEqual([]);
    expect(media.loadingMedia).toBe(false);
  });

  it.each([
    ["another account's", [resource("x", { ownerID: SOMEBODY })]],
    ["two accounts'", [resource("x", { ownerID: ME }), resource("y", { ownerID: SOMEBODY })]],
  ])("refuses %s private resources", async (_case, own) => {
    signIn(ME);
    // One refused list rejects the whole load: the shared list isn't replaced by the empty one
    // that came with it.
    media.sharedResources = [resource("kept")];
    server = (list) => ({ items: list === "resources" ? own : [] });
    expect(await refreshMedia()).toBe(false);
    expect(media.sharedResources).toEqual([resource("kept")]);
    expect(media.mediaLoadError).not.toBe("");
    expect(stored.size).toBe(0);
  });

  it("doesn't let an older reply undo what the learner has just changed", async () => {
    let answer = [resource("before")];
    server = () => ({ items: answer });
    const running = refreshMedia();
    // The stub forms its reply when fetch is called. This turn lets the first load ask while the
    // answer is still "before".
    await Promise.resolve();
    answer = [resource("after")];
    const own = refreshMediaAfterWrite();
    expect(await running).toBe(false);
    expect(await own).toBe(true);
    expect(media.sharedResources).toEqual([resource("after")]);
  });

  it("ends well with a full store, whose older lists are not trusted at the next start", async () => {
    storeIsFull = true;
    server = () => ({ items: [resource("a long enough name")] });
    expect(await refreshMedia()).toBe(true);
    expect(media.loadingMedia).toBe(false);
    expect(media.sharedResources).toHaveLength(1);
    // The time alone would fit the store. Without it the next start finds no successful snapshot.
    expect(stored.has("veltrana.mediaLoadedAt")).toBe(false);
  });
});

describe("without a server and with nothing to show", () => {
  beforeEach(() => {
    // Any version other than MEDIA_CACHE_VERSION means no successful snapshot, so with empty lists
    // there is no usable cache to fall back on.
    media.mediaCacheVersion = 0;
    server = undefined;
  });

  it("tries again after 1, 3 and 10 seconds, then rests", async () => {
    await refreshMedia();
    const counts = [];
    // Each pair stops 1 ms before a retry and then on it: requests 2, 3 and 4 come at 1, 4 and 14
    // seconds, and ten more minutes bring none.
    for (const wait of [999, 1, 2999, 1, 9999, 1, 600_000]) {
      await vi.advanceTimersByTimeAsync(wait);
      counts.push(requests.length);
    }
    expect(counts).toEqual([1, 2, 2, 3, 3, 4, 4]);
    expect(media.mediaLoadError).not.toBe("");
  });

  it("stops trying when the learner goes elsewhere, and never repeats what the server refuses", async () => {
    await refreshMedia();
    pageIsVisible = false;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(requests).toHaveLength(1);
    pageIsVisible = true;
    // A 500 is an answer, unlike the failed fetch above, so this refresh adds one request and no
    // retries.
    server = () => ({ status: 500 });
    await refreshMedia();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(requests).toHaveLength(2);
  });
});
