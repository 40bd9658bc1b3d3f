/*
 * Scans the app's TypeScript and HTML sources as text and checks that each literal `data-action`
 * name in them is handled by some area, by its exact name or by the beginning of an action family.
 * The same list of sources also shows which modules export an area, and only those are imported.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import type { Area } from "./shell/area";

const folder = import.meta.dirname;
const sources = readdirSync(folder, { recursive: true, encoding: "utf8" })
  .filter((file) => /\.(ts|html)$/.test(file) && !/\.test\.ts$|gallery/.test(file))
  .map((file) => ({ file, text: readFileSync(join(folder, file), "utf8") }));

async function loadAreas(): Promise<Area[]> {
  const modules = import.meta.glob<Record<string, Area>>("./**/*.ts");
  const files = sources.filter(({ text }) => /^export const \w+Area: Area/m.test(text));
  const loaded = await Promise.all(files.map(({ file }) => modules[`./${file}`]?.()));
  return loaded.flatMap((exports) =>
    Object.entries(exports ?? {}).flatMap(([name, value]) => (name.endsWith("Area") ? [value] : [])),
  );
}

it("every button leads somewhere", async () => {
  const areas = await loadAreas();
  const handled = areas.flatMap((area) => Object.keys(area.actions ?? {}));
  const families = areas.flatMap((area) => Object.keys(area.actionFamilies ?? {}));
  expect(handled.length).toBeGreaterThan(50);

  // The lookbehind leaves out selectors such as `[data-action="close"]`, which look for a button
  // and don't offer one. A name with a `${…}` part doesn't match the pattern either.
  const offered = new Set(
    sources.flatMap(({ text }) =>
      [...text.matchAll(/(?<!\[)data-action="([a-z-]+)"/g)].map(([, name = ""]) => name),
    ),
  );
  const isHandled = (name: string) =>
    handled.includes(name) || families.some((beginning) => name.startsWith(beginning));
  expect([...offered].filter((name) => !isHandled(name))).toEqual([]);
});
