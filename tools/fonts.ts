import { copyFileSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { Plugin } from "vite";

const require = createRequire(import.meta.url);
const folder = "app/public/fonts";
const packageFolder = (name: string) => dirname(require.resolve(`${name}/package.json`));

/** Chinese type is for Chinese characters only; everything else on a line stays in Inter. */
const chineseBlocks = [
  [0x2e80, 0x9fff],
  [0xf900, 0xfaff],
  [0xff00, 0xffef],
  [0x20000, 0x2fa1f],
] as const;
const otherBlocks = "U+0-2e7f,U+a000-f8ff,U+fb00-feff";

const chineseFile = (slice: string | number) => `noto-sans-sc-${slice}-wght-normal.woff2`;
const latinFile = (slice: string) => `inter-${slice}-opsz-normal.woff2`;

/** Chinese slices are ordered by how common their characters are. The last five are on every screen. */
const onEveryScreen = [119, 118, 117, 116, 115];
/** From here on they hold the characters of the interface. */
const firstCommonSlice = 106;

function chineseRanges(ranges: string): string {
  const kept: string[] = [];
  for (const range of ranges.split(",")) {
    const [first = 0, last = first] = range
      .trim()
      .slice(2)
      .split("-")
      .map((hex) => Number.parseInt(hex, 16));
    for (const [low, high] of chineseBlocks) {
      const from = Math.max(first, low);
      const to = Math.min(last, high);
      if (from <= to) kept.push(`U+${from.toString(16)}${to > from ? `-${to.toString(16)}` : ""}`);
    }
  }
  return kept.join(",");
}

function collectFiles(): void {
  mkdirSync(folder, { recursive: true });
  copyFileSync(
    join(packageFolder("inter-ui"), "variable/InterVariable.woff2"),
    join(folder, "InterVariable.woff2"),
  );
  for (const [family, pattern] of [
    ["inter", /-latin(-ext)?-opsz-normal\.woff2$/],
    ["noto-sans-sc", /-wght-normal\.woff2$/],
    ["nunito-sans", /-latin(-ext)?-wght-(normal|italic)\.woff2$/],
  ] as const) {
    const files = join(packageFolder(`@fontsource-variable/${family}`), "files");
    for (const file of readdirSync(files).filter((name) => pattern.test(name)))
      copyFileSync(join(files, file), join(folder, file));
  }
}

/** The character ranges of a family's slices, by their names. */
function slicesOf(family: string): Record<string, string> {
  return JSON.parse(
    readFileSync(join(packageFolder(`@fontsource-variable/${family}`), "unicode.json"), "utf8"),
  );
}

function face(family: string, file: string, ranges: string): string {
  return (
    `@font-face{font-family:"${family}";font-weight:100 900;font-display:swap;` +
    `src:url("${file}") format("woff2");unicode-range:${ranges}}`
  );
}

/** The faces of the interface, and those that only some texts need. Of two for one character the last counts. */
function fontFaces(): { common: string; rare: string } {
  const latin = slicesOf("inter");
  const inter = (slice: string) => face("VELTRANA Inter", latinFile(slice), latin[slice] ?? "");
  const common = [inter("latin")];
  const rare = [face("VELTRANA Inter", "InterVariable.woff2", otherBlocks), inter("latin-ext")];
  for (const [name, ranges] of Object.entries(slicesOf("noto-sans-sc"))) {
    const slice = name.replace(/[[\]]/g, "");
    const chinese = chineseRanges(ranges);
    const faces = Number(slice) >= firstCommonSlice ? common : rare;
    if (chinese) faces.push(face("VELTRANA Noto SC", chineseFile(slice), chinese));
  }
  return { common: common.join("\n"), rare: rare.join("\n") };
}

const preload = (file: string, priority = {}) => ({
  tag: "link",
  attrs: {
    rel: "preload",
    href: `fonts/${file}`,
    as: "font",
    type: "font/woff2",
    crossorigin: "",
    ...priority,
  },
  injectTo: "head" as const,
});

/**
 * Brings the app's fonts into the page. They keep fixed addresses ("fonts/…"), by which frames and the native
 * shell find them too. Only the faces of the interface stand in the page itself: the others, with their long lists
 * of characters, are a style sheet that the page loads after its first picture (`loadRareFaces`).
 */
export function appFonts(): Plugin {
  return {
    name: "app-fonts",
    config() {
      collectFiles();
      writeFileSync(join(folder, "rare.css"), fontFaces().rare);
    },
    transformIndexHtml: () => [
      preload(latinFile("latin")),
      // The device's own Chinese type is as wide: these may come after the code.
      ...onEveryScreen.map((slice) => preload(chineseFile(slice), { fetchpriority: "low" })),
      {
        tag: "link",
        attrs: { class: "app-fonts", href: "fonts/rare.css" },
        injectTo: "head",
      },
      {
        tag: "style",
        attrs: { class: "app-fonts" },
        children: fontFaces().common.replaceAll('url("', 'url("fonts/'),
        injectTo: "head",
      },
    ],
  };
}
