/*
 * Checks how contributions of several areas merge: the given order decides the sequence, and a
 * clash or an unplaced name throws. The areas are plain objects handed straight to assemble, so
 * nothing is installed and no state is shared between the tests.
 */
import { describe, expect, it } from "vitest";
import { assemble } from "./assembly";

const order = { back: ["player", "modal-page"], moments: { pageClosing: ["word-peeks", "player"] } };
const nothing = () => {};

describe("assemble", () => {
  it("puts what the areas contribute into the app's order, not into theirs", () => {
    const calls: string[] = [];
    const { moments, layers } = assemble(
      [
        {
          name: "player",
          moments: { pageClosing: { player: () => calls.push("player") } },
          layers: { "modal-page": { isOpen: () => true, close: nothing } },
        },
        {
          name: "lookup",
          moments: { pageClosing: { "word-peeks": () => calls.push("word-peeks") } },
          layers: { player: { isOpen: () => false, close: nothing } },
        },
      ],
      order,
    );
    for (const step of moments.get("pageClosing") ?? []) step();
    expect(calls).toEqual(["word-peeks", "player"]);
    // The layer named "player" reports false and "modal-page" true. The areas list them the other
    // way round, so [false, true] proves that order.back decides.
    expect(layers.map((layer) => layer.isOpen())).toEqual([false, true]);
  });

  it("refuses a name that comes twice, with both areas named", () => {
    const areas = [
      { name: "media", actions: { "open-media": nothing } },
      { name: "account", actions: { "open-media": nothing } },
    ];
    expect(() => assemble(areas, order)).toThrow(
      'The action "open-media" comes from both "media" and "account"',
    );
  });

  it("refuses a step that has no place in the order", () => {
    // Without the throw, a misspelt step would be dropped silently, since the result is built by
    // walking the order's names.
    const area = { name: "player", moments: { pageClosing: { plaier: nothing } } };
    expect(() => assemble([area], order)).toThrow(
      'The step of "pageClosing" "plaier" has no place in the order',
    );
  });
});
