/*
 * Checks Engine against the server's own applyMutation, all in memory. The first test is a seeded
 * simulation: two devices share one server document, edit it, lose requests and answers, restart,
 * and must agree once everything is sent. The other tests call receive, edit, request and
 * acknowledge by hand, each for one rule of the queue. Storage is a Map, and mutation IDs, edit
 * times and random draws are produced here.
 */
import { describe, expect, it } from "vitest";
import {
  applyMutation,
  newAccountState,
  type StoredAccountState,
  serverState,
} from "../../platform/server/account-state-document";
import { type AccountStateDocument, document, fieldPath, type HistoryItem } from "./document";
import { episodeFavoritePrefix, nextEpisodeMarker, winningEpisodeMarker } from "./episode-marker";
import { Engine, type TextStore } from "./sync-engine";

/**
 * Must pass the document module's accountID check; otherwise receive would throw
 * SYNC_PROTOCOL_UNAVAILABLE.
 */
const ACCOUNT = "a".repeat(64);
const KEY = "record";
const SEEDS = 50;

function textStore(): TextStore & { texts: Map<string, string> } {
  const texts = new Map<string, string>();
  return {
    texts,
    // A missing key answers null, which the engine reads as an empty record.
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => void texts.set(key, text),
  };
}

/**
 * One counter serves the whole file, so no two requests share a mutation ID, not even after a
 * restart. The simulation counts changes by that ID.
 */
let drawn = 0;
const uuid = () => {
  drawn += 1;
  return `00000000-0000-4000-8000-${String(drawn).padStart(12, "0")}`;
};

/**
 * With a null account the record belongs to nobody until the first receive binds it. Over a store
 * already in use, the new engine reads the old record back, which is how a restart is played.
 */
const engineOver = (storage: TextStore, key = KEY) => new Engine({ storage, key, accountID: null, uuid });

function remote(revision: number, value: Partial<AccountStateDocument> = {}) {
  return { syncProtocol: 2, accountID: ACCOUNT, revision, ...document(value) };
}

const watched = (id: string, position: number, watchedAt = "2026-01-05T10:00:00.750Z") =>
  document({ history: [{ id, position, duration: 100, watchedAt }] }).history;

/** The same sequence for the same seed, so that a failing run can be repeated. */
function randomSource(seed: number) {
  // `| 0` keeps the state within 32 bits, and `>>> 0` makes the mixed value unsigned, so the
  // quotient is at least 0 and below 1. upTo(4) therefore gives 0 to 3.
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  return {
    chance: (share: number) => next() < share,
    upTo: (count: number) => Math.floor(next() * count),
  };
}

type Random = ReturnType<typeof randomSource>;

/**
 * A JSON round trip, as over a network: the device gets no reference into the server's live state.
 */
const asSent = (value: unknown): unknown => JSON.parse(JSON.stringify(value));

/** A device of the learner: what its page shows, and a request whose answer may still be on the way. */
function deviceOf(name: string, server: StoredAccountState, random: Random, applied: Map<string, number>) {
  // The storage outlives the engine; restart() replaces only the engine.
  const storage = textStore();
  let engine = engineOver(storage);
  let answer: unknown;
  // The last value written to each path that this device alone edits. Keys under "both" are left
  // out, since either device may win there.
  const written = new Map<string, unknown>();
  let clock = Date.parse("2026-01-05T10:00:00.000Z");

  const put = (body: { mutationID: string }) => {
    const before = server.revision;
    const conflicts = applyMutation(server, body);
    // Adds up how far the revision rose for each mutation. If the first sending raises it from 7
    // to 8 and a repeat leaves it at 8, the sum is 1 + 0 = 1.
    const changes = (applied.get(body.mutationID) ?? 0) + server.revision - before;
    applied.set(body.mutationID, changes);
    return { success: true, conflicts, state: asSent(serverState(ACCOUNT, server)) };
  };

  return {
    name,
    written,
    view: () => engine.view(),
    settled: () => !engine.dirty(),
    edit() {
      // Moves on by 1 to 900 ms, so edits on one device have rising times, though several may fall
      // within the same second.
      clock += 1 + random.upTo(900);
      const mine = random.chance(0.6);
      const key = `${mine ? name : "both"}/${random.upTo(4)}`;
      const next = engine.view();
      const remember = (path: string, value: unknown) => mine && written.set(path, value);
      switch (random.upTo(4)) {
        case 0: {
          const words = new Set(next.favoriteWords);
          // A toggle: delete answers false for a word that was not there, and then the word is
          // added.
          if (!words.delete(key)) words.add(key);
          remember(fieldPath("favoriteWords", key), words.has(key));
          next.favoriteWords = [...words];
          break;
        }
        case 1: {
          const prefix = episodeFavoritePrefix(key, "1");
          const prior = winningEpisodeMarker(next.favoriteMedia, prefix);
          const marker = nextEpisodeMarker(prefix, prior, clock);
          next.favoriteMedia = [...next.favoriteMedia.filter((value) => !value.startsWith(prefix)), marker];
          // Cuts the prefix down to the key of the episode's path, the form in which heldBy looks
          // it up.
          remember(fieldPath("favoriteMedia", prefix.slice(0, -1).replace(":v1", "")), marker);
          break;
        }
        case 2: {
          const item = watched(key, random.upTo(100), new Date(clock).toISOString())[0] as HistoryItem;
          next.history = [item, ...next.history.filter(({ id }) => id !== key)];
          // Only the position is remembered, because the server may give the time back in whole
          // seconds.
          remember(fieldPath("history", key), item.position);
          break;
        }
        default: {
          const value = { dueAt: clock };
          // Writing in place is allowed here because view() copies this object. The lists may be
          // the record's own, so the other cases assign new ones.
          next.wordStudyMemory[key] = value;
          remember(fieldPath("wordStudyMemory", key), value.dueAt);
        }
      }
      engine.edit(next);
    },
    get() {
      // A run fetches the state only after the one before has ended, with or without its answer.
      answer = undefined;
      engine.receive(asSent(serverState(ACCOUNT, server)));
    },
    send(lossy: boolean) {
      // request() moves the batch in flight even if the sending is then lost, so the next call
      // hands out the same mutation again.
      const body = engine.request();
      // Lost before it reaches the server, in about one of five lossy sendings.
      if (!body || (lossy && random.chance(0.2))) return;
      const reply = put(body);
      // The server has already applied the change here; in about three of ten lossy sendings only
      // the reply is lost. The repeat must then not count twice.
      if (!lossy || random.chance(0.7)) answer = reply;
    },
    /** Answers the paths on which the cloud value stayed. */
    arrive(): string[] {
      // Taken out before use, so that one reply is acknowledged at most once.
      const reply = answer;
      answer = undefined;
      return reply ? engine.acknowledge(reply).conflicts : [];
    },
    restart() {
      answer = undefined;
      engine = engineOver(storage);
    },
  };
}

type Device = ReturnType<typeof deviceOf>;

function heldBy(state: AccountStateDocument, path: string): unknown {
  // The path starts with a slash, so the first part is empty. "~1" stands for a slash within a
  // key: "/history/a~12" gives the field "history" and the key "a/2".
  const [, field = "", escaped = ""] = path.split("/");
  const key = escaped.replaceAll("~1", "/");
  if (field === "favoriteWords") return state.favoriteWords.includes(key);
  if (field === "favoriteMedia") {
    return state.favoriteMedia.find((value) => value.includes(key.replace("episode:", "")));
  }
  if (field === "history") return state.history.find(({ id }) => id === key)?.position;
  return (state.wordStudyMemory[key] as { dueAt: number } | undefined)?.dueAt;
}

function act(device: Device, random: Random): string[] {
  // Of eight equal draws, three edit, two fetch and send, and one each restarts, fetches or takes
  // in a reply. Replies thus often stay open while edits pile up.
  switch (random.upTo(8)) {
    case 0:
      device.restart();
      break;
    case 1:
      device.get();
      break;
    case 2:
    case 3:
      device.get();
      device.send(true);
      break;
    case 4:
      return device.arrive();
    default:
      device.edit();
  }
  return [];
}

describe("Engine", () => {
  it("brings two devices and the server together through lost replies, restarts and edits in between", () => {
    for (let seed = 1; seed <= SEEDS; seed += 1) {
      const random = randomSource(seed);
      const server = newAccountState();
      const applied = new Map<string, number>();
      const devices = ["a", "b"].map((name) => deviceOf(name, server, random, applied));
      const conflicts: string[] = [];
      for (let step = 0; step < 160; step += 1) {
        const device = devices[random.upTo(2)] as Device;
        conflicts.push(...act(device, random));
      }
      // Everybody comes back online, in turn, until nothing is left to send.
      while (devices.some((device) => !device.settled())) {
        // Nothing is lost any more, but a request carries only one base revision, so a device may
        // need several rounds.
        for (const device of devices) {
          device.get();
          device.send(false);
          conflicts.push(...device.arrive());
        }
      }
      // The device that was served first has not yet seen what the other sent after it.
      for (const device of devices) device.get();

      const held = document(serverState(ACCOUNT, server));
      for (const device of devices) {
        expect(device.view(), `seed ${seed}`).toEqual(held);
        for (const [path, value] of device.written) {
          expect(heldBy(held, path), `seed ${seed}, ${path}`).toEqual(value);
        }
      }
      // Conflicts on shared keys are expected. On a path that one device alone writes, a conflict
      // would mean that its own confirmed value was taken for another device's change.
      const ownConflicts = conflicts.filter((path) => devices.some(({ written }) => written.has(path)));
      expect(ownConflicts, `seed ${seed}: a device never conflicts with itself`).toEqual([]);
      // A sum of 0 is fine too: that mutation left the revision where it was.
      expect(Math.max(...applied.values()), `seed ${seed}: no mutation counts twice`).toBeLessThanOrEqual(1);
    }
  });

  it("sends nothing before the server's state is known, and the same request until it is answered", () => {
    const storage = textStore();
    const first = engineOver(storage);
    first.edit({ favoriteWords: ["casa"] });
    expect(first.request()).toBeUndefined();
    first.receive(remote(3));
    const sent = first.request();
    // The edit was made at revision 0 and keeps that base, although the server is at 3 by now.
    expect(sent).toMatchObject({
      baseRevision: 0,
      changes: { favoriteWords: { add: ["casa"], remove: [] } },
    });

    const restarted = engineOver(storage);
    // "casa" is already in the view through the stored request, so only "rua" is queued, and it
    // waits behind that request.
    restarted.edit({ favoriteWords: ["casa", "rua"] });
    restarted.receive(remote(3));
    expect(restarted.request()).toEqual(sent);
    expect(restarted.view().favoriteWords).toEqual(["casa", "rua"]);
  });

  it("takes the server's whole seconds for the time that it sent itself", () => {
    const engine = engineOver(textStore());
    engine.receive(remote(1));
    engine.edit({ history: watched("film", 10) });
    engine.request();
    engine.edit({ history: watched("film", 25, "2026-01-05T10:00:05.300Z") });
    // The edit to position 25 was made at base 1. Because 10:00:00.000 counts as the 10:00:00.750
    // that was sent, it is rebased onto revision 2; otherwise it would keep base 1.
    const stored = watched("film", 10, "2026-01-05T10:00:00.000Z");
    engine.acknowledge({ success: true, conflicts: [], state: remote(2, { history: stored }) });
    expect(engine.record.operations).toMatchObject([{ key: "film", baseRevision: 2 }]);
  });

  it("lets the cloud win on a conflict, also over an edit made meanwhile", () => {
    const engine = engineOver(textStore());
    engine.receive(remote(1));
    engine.edit({ profile: { displayName: "Ana" } });
    engine.request();
    engine.edit({ profile: { displayName: "Ana Lu" } });
    // The repeated path is reported once. The queued "Ana Lu" is dropped with it, because its path
    // is among the conflicts.
    const answer = {
      success: true,
      conflicts: ["/profile/displayName", "/profile/displayName"],
      state: remote(2, { profile: { displayName: "Lu" } }),
    };
    expect(engine.acknowledge(answer).conflicts).toEqual(["/profile/displayName"]);
    expect(engine.view().profile).toEqual({ displayName: "Lu" });
    expect(engine.dirty()).toBe(false);
  });

  it("refuses a state or an answer that cannot be right, and keeps what it had", () => {
    const engine = engineOver(textStore());
    engine.receive(remote(5));
    engine.edit({ favoriteWords: ["mar"] });
    engine.request();
    const before = JSON.stringify(engine.record);
    // The revision must not fall below the 5 already received, so 4 is refused. The accepted
    // account is fixed by the first receive.
    for (const [state, code] of [
      [undefined, "SYNC_PROTOCOL_UNAVAILABLE"],
      [{ ...remote(6), syncProtocol: 1 }, "SYNC_PROTOCOL_UNAVAILABLE"],
      [{ ...remote(6), accountID: "b".repeat(64) }, "SYNC_ACCOUNT_MISMATCH"],
      [remote(4), "SYNC_REVISION_REGRESSION"],
    ] as const) {
      expect(() => engine.receive(state)).toThrow(code);
      // The state is checked before the request in flight is cleared, so after a refusal the
      // request can still be repeated.
      expect(() => engine.acknowledge({ success: true, conflicts: [], state })).toThrow(code);
    }
    // These fail before their state is looked at: `success` has to be exactly true, and
    // `conflicts` has to be a list.
    for (const answer of [undefined, { success: 1, conflicts: [] }, { success: true }]) {
      expect(() => engine.acknowledge(answer)).toThrow("SYNC_RESPONSE_INVALID");
    }
    expect(JSON.stringify(engine.record)).toBe(before);
  });

  it("sends one base at a time, in the order of the queue", () => {
    const engine = engineOver(textStore());
    engine.receive(remote(5));
    const words: string[] = [];
    for (const [word, base] of [
      ["um", 3],
      ["dois", 5],
      ["três", 3],
    ] as const) {
      words.push(word);
      // Each edit names all words so far, so only the newest one differs from the view and gets
      // the given base.
      engine.edit({ favoriteWords: words }, false, base);
    }
    // The first operation sets the base to 3. "três" shares it and goes along, while "dois" with
    // base 5 waits for the next request.
    expect(engine.request()?.changes.favoriteWords?.add).toEqual(["um", "três"]);
    const held = remote(6, { favoriteWords: ["um", "três"] });
    engine.acknowledge({ success: true, conflicts: [], state: held });
    expect(engine.request()?.changes.favoriteWords?.add).toEqual(["dois"]);
  });

  it("seeds data found on the device once, and never over the server's profile", () => {
    const storage = textStore();
    const engine = engineOver(storage);
    engine.seedOwnedLegacy({ favoriteWords: ["casa"], profile: { displayName: "Velha", avatarData: null } });
    // The second engine reads from the store that the record has been seeded, so "outra" is
    // ignored.
    engineOver(storage).seedOwnedLegacy({ favoriteWords: ["outra"] });
    const reopened = engineOver(storage);
    // The server has a display name, so the seeded "Velha" leaves the queue. The seeded word has
    // no such rule and stays.
    reopened.receive(remote(1, { profile: { displayName: "Nova" } }));
    expect(reopened.view()).toMatchObject({ favoriteWords: ["casa"], profile: { displayName: "Nova" } });
  });

  it("joins another queue of the account and keeps aside what collides", () => {
    const storage = textStore();
    const engine = engineOver(storage);
    const other = engineOver(storage, "pending");
    engine.edit({ profile: { displayName: "Ana" } });
    other.edit({ favoriteWords: ["livre"], profile: { displayName: "Outra" } });
    // Neither engine has seen the server yet, so nothing proves that both queues belong to one
    // account.
    expect(() => engine.mergeProvenPending(other)).toThrow("SYNC_ACCOUNT_MISMATCH");
    for (const each of [engine, other]) each.receive(remote(1));
    engine.mergeProvenPending(other);
    // Merging again changes nothing: "livre" is already queued with the same value, and the
    // colliding name is already among those kept aside.
    engine.mergeProvenPending(other);
    expect(engine.view()).toMatchObject({ favoriteWords: ["livre"], profile: { displayName: "Ana" } });
    expect(engine.record.recoveredOperations).toHaveLength(1);
    // The name kept aside is laid over the view and becomes an ordinary new edit, so it now
    // replaces "Ana".
    engine.importRecoveredOperations();
    expect(engine.view().profile).toEqual({ displayName: "Outra" });

    // With a request in flight the other queue is not merged; only its key is noted.
    other.request();
    engine.mergeProvenPending(other);
    expect(engine.record.deferredQueues).toEqual(["pending"]);
    // The key "pending" already holds a record, and rekey refuses to write over it.
    expect(() => engine.rekey("pending")).toThrow("SYNC_EXISTING_CANONICAL_CACHE");
  });
});
