/*
 * Tests the account document as plain data, without a page, store or network. The helpers build
 * marks, photos and operations; the cases then check how arbitrary input is brought into form,
 * which entry wins among duplicates, and how operations change a document. Many inputs sit exactly
 * on a limit or one step past it, so a changed limit or comparison shows up here.
 */
import { describe, expect, it } from "vitest";
import {
  type AccountSyncOperation,
  accountID,
  apply,
  avatar,
  document,
  episode,
  fieldPath,
  normalizedAccountHistoryItem,
  profile,
  stamp,
  validOperation,
  values,
} from "./document";

/**
 * Gives the 64 lowercase hex digits that an episode mark must have to be read as one.
 */
const DIGEST = "0a".repeat(32);
const mark = (time: number | string, selected: 0 | 1) => `episode:v1:${DIGEST}:${time}:${selected}`;
const EPOCH = "1970-01-01T00:00:00.000Z";

/**
 * Takes the size before encoding, which is what the limit counts: 262,144 bytes become 349,528
 * characters, and 349,528 × 3 / 4 less 2 for padding is 262,144 again.
 */
function photo(bytes: number, type = "png"): string {
  return `data:image/${type};base64,${Buffer.alloc(bytes).toString("base64")}`;
}

/**
 * Without changes this is a valid operation that removes a favorite word, so each case states only
 * what it is about.
 */
function operation(change: Partial<AccountSyncOperation>): AccountSyncOperation {
  return {
    field: "favoriteWords",
    key: "casa",
    value: null,
    previous: null,
    baseRevision: 0,
    migration: false,
    ...change,
  };
}

describe("document", () => {
  it("makes an empty document of anything that is none", () => {
    const empty = { favoriteMedia: [], favoriteWords: [], history: [], wordStudyMemory: {}, profile: {} };
    for (const value of [undefined, null, "text", 7, [], { history: "no list" }]) {
      expect(document(value)).toEqual(empty);
    }
  });

  // A winning mark takes the place of the one it replaces, which is why it still stands before "a"
  // in the second row. The time in the last row is 2 to the power 53, one past the safe integers,
  // so that text isn't read as a mark.
  it.each([
    ["repeated, empty and overlong texts", ["a", "a", "", "x".repeat(1001), 3], ["a"]],
    ["the latest mark, in either order", [mark(1000, 1), "a", mark(2000, 0)], [mark(2000, 0), "a"]],
    ["the latest mark, the other way round", [mark(2000, 1), mark(1000, 0)], [mark(2000, 1)]],
    ["unselected on equal times", [mark(1000, 1), mark(1000, 0)], [mark(1000, 0)]],
    ["unselected on equal times, reversed", [mark(1000, 0), mark(1000, 1)], [mark(1000, 0)]],
    ["an unsafe time as a plain favorite", [mark("9007199254740992", 1)], [mark("9007199254740992", 1)]],
  ])("keeps of favorites: %s", (_name, list, kept) => {
    expect(document({ favoriteMedia: list }).favoriteMedia).toEqual(kept);
  });

  it("keeps the 200 newest history items, and of equal times the later one", () => {
    // The times lie one second apart, so the newest 200 run from i249 down to i50. The second i249
    // has the same time as the first and wins by coming later.
    const many = Array.from({ length: 250 }, (_, index) => ({ id: `i${index}`, watchedAt: 1.7e9 + index }));
    const { history } = document({
      history: [...many, { id: "i249", title: "later", watchedAt: 1.7e9 + 249 }],
    });
    expect(history).toHaveLength(200);
    expect(history[0]).toMatchObject({ id: "i249", title: "later" });
    expect(history.at(-1)?.id).toBe("i50");
  });

  it("reads the stored and the sent form of a history item", () => {
    const read = (item: object) => document({ history: [{ id: "x", ...item }] }).history[0];
    // A progress above 1 is taken as seconds: 125 of 250 gives 0.5. The 0.4 below is already a
    // share and says nothing about the position.
    expect(read({ progress: 125, duration: 250 })).toMatchObject({ position: 125, progress: 0.5 });
    expect(read({ progress: 0.4 })).toMatchObject({
      position: 0,
      progress: 0.4,
      kind: "video",
      episodeID: null,
    });
    // Numbers up to 1e11 count as seconds and larger ones as milliseconds, so both lines mean the
    // same instant.
    expect(read({ watchedAt: 1700000000 })?.watchedAt).toBe("2023-11-14T22:13:20.000Z");
    expect(read({ watchedAt: 1700000000000 })?.watchedAt).toBe("2023-11-14T22:13:20.000Z");
    for (const watchedAt of ["never", "", undefined, 1e300])
      expect(read({ watchedAt })?.watchedAt).toBe(EPOCH);
  });

  it("counts an unreadable time as now on the page, but not a readable old one", () => {
    const shown = (watchedAt: unknown) =>
      stamp(normalizedAccountHistoryItem({ id: 7, watchedAt })?.watchedAt);
    // The clock has moved on since the item was read, hence five seconds of leeway.
    expect(shown("never")).toBeGreaterThan(Date.now() - 5000);
    expect(shown(EPOCH)).toBe(0);
    expect(normalizedAccountHistoryItem({ title: "no id" })).toBeUndefined();
  });

  it("accepts names by their characters and photos by their size", () => {
    expect(profile({ displayName: "  Ana  ", avatarData: null, role: "owner" })).toEqual({
      displayName: "Ana",
      avatarData: null,
    });
    // This letter takes two UTF-16 units, so 80 of them have length 160 and still fit a limit that
    // counts characters.
    expect(profile({ displayName: "𝒜".repeat(80) }).displayName).toHaveLength(160);
    for (const displayName of ["x".repeat(81), "a\tb", "  ", 5]) expect(profile({ displayName })).toEqual({});
    expect([photo(262_144), photo(1, "webp"), null].every(avatar)).toBe(true);
    // One byte too many, a type that isn't accepted, a payload whose length is no multiple of
    // four, and an empty payload.
    const refused = [photo(262_145), photo(9, "gif"), "data:image/png;base64,AAA", "data:image/png;base64,"];
    expect(refused.some(avatar)).toBe(false);
    expect([accountID("a1".repeat(32)), accountID("A1".repeat(32)), accountID("a1")]).toEqual([
      true,
      false,
      false,
    ]);
  });

  it("keeps keys that name built-in members as ordinary keys", () => {
    // JSON.parse creates "__proto__" as an own member; in an object literal the same name would
    // set the prototype.
    const state = document(JSON.parse('{"wordStudyMemory":{"__proto__":{"dueAt":1}}}'));
    apply(state, [operation({ field: "wordStudyMemory", key: "constructor", value: { dueAt: 2 } })]);
    apply(state, [operation({ field: "wordStudyMemory", key: "__proto__", value: { dueAt: 3 } })]);
    expect(JSON.stringify(state.wordStudyMemory)).toBe('{"__proto__":{"dueAt":3},"constructor":{"dueAt":2}}');
    expect(values(document({}), "wordStudyMemory").has("constructor")).toBe(false);
  });

  it("applies an operation whatever the times say", () => {
    const state = document({
      favoriteMedia: [mark(2000, 1)],
      history: [{ id: "x", position: 90, watchedAt: 1.7e9 }],
    });
    // Read through document first, because apply stores a history value as it is given.
    const older = document({ history: [{ id: "x", position: 5, watchedAt: 1.6e9 }] }).history[0];
    // The first operation removes a word that isn't there and changes nothing. The other two carry
    // older times than the stored entries and replace them all the same.
    apply(state, [
      operation({}),
      operation({ field: "favoriteMedia", key: `episode:${DIGEST}`, value: mark(1000, 0) }),
      operation({ field: "history", key: "x", value: older }),
    ]);
    expect(state).toMatchObject({
      favoriteWords: [],
      favoriteMedia: [mark(1000, 0)],
      history: [{ position: 5 }],
    });
  });

  it("tells which operations can be kept and how their keys are named", () => {
    const profileName = { field: "profile", key: "displayName" } as const;
    // Null removes a favorite and clears a photo, but a display name can't be null. A profile key
    // such as "role" fails because profile() drops it.
    const cases: [unknown, boolean][] = [
      [operation({}), true],
      [operation({ value: "casa" }), true],
      [operation({ value: {} }), false],
      [operation({ key: "" }), false],
      [operation({ baseRevision: 1.5 }), false],
      [operation({ ...profileName, value: "Ana" }), true],
      [operation({ ...profileName, value: null }), false],
      [operation({ field: "profile", key: "avatarData", value: null }), true],
      [operation({ field: "profile", key: "role", value: "owner" }), false],
      [operation({ field: "history", value: [] }), false],
      [{ ...operation({}), field: "toString" }, false],
      [null, false],
    ];
    // The second argument of expect names the failing case, which a loop would otherwise hide.
    for (const [value, valid] of cases) expect(validOperation(value), JSON.stringify(value)).toBe(valid);
    // The tilde has to be escaped before the slash; the other way round, "~1" would become "~01".
    expect(fieldPath("favoriteWords", "a/b~c")).toBe("/favoriteWords/a~1b~0c");
    expect(episode(mark(5, 1))).toEqual({ key: `episode:${DIGEST}`, time: 5, selected: true });
  });
});
