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

const sliceFile = (slice: string) => `noto-sans-sc-${slice}-wght-normal.woff2`;

const latinFile = "InterVariable.woff2";
/** Slices are ordered by how common their characters are; the last five hold those of the first screen. */
const commonSlices = ["119", "118", "117", "116", "115"].map(sliceFile);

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
    ["noto-sans-sc", /-wght-normal\.woff2$/],
    ["nunito-sans", /-latin(-ext)?-wght-(normal|italic)\.woff2$/],
  ] as const) {
    const files = join(packageFolder(`@fontsource-variable/${family}`), "files");
    for (const file of readdirSync(files).filter((name) => pattern.test(name)))
      copyFileSync(join(files, file), join(folder, file));
  }
}

interface Face {
  file: string;
  rule: string;
}

function face(family: string, file: string, ranges = ""): Face {
  const rule =
    `@font-face{font-family:"${family}";font-weight:100 900;font-display:swap;` +
    `src:url("${file}") format("woff2")${ranges && `;unicode-range:${ranges}`}}`;
  return { file, rule };
}

function chineseFaces(): Face[] {
  const slices: Record<string, string> = JSON.parse(
    readFileSync(join(packageFolder("@fontsource-variable/noto-sans-sc"), "unicode.json"), "utf8"),
  );
  return Object.entries(slices).flatMap(([slice, ranges]) => {
    const chinese = chineseRanges(ranges);
    return chinese ? face("VELTRANA Noto SC", sliceFile(slice.replace(/[[\]]/g, "")), chinese) : [];
  });
}

const isCommon = ({ file }: Face): boolean => commonSlices.includes(file);
const styleSheet = (faces: Face[]): string => faces.map(({ rule }) => rule).join("\n");

/**
 * Brings the app's fonts into the page. They keep fixed addresses ("fonts/…"), by which frames and the native
 * shell find them too. The faces of the first screen stand in the page itself. Those of rarer characters, whose
 * ranges are long, come in a style sheet that nothing waits for.
 */
export function appFonts(): Plugin {
  return {
    name: "app-fonts",
    config() {
      collectFiles();
      const rare = chineseFaces().filter((candidate) => !isCommon(candidate));
      writeFileSync(join(folder, "rare.css"), styleSheet(rare));
    },
    transformIndexHtml() {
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
      const first = [face("VELTRANA Inter", latinFile), ...chineseFaces().filter(isCommon)];
      return [
        preload(latinFile),
        // The device's own Chinese font keeps the same width: these may come after the code.
        ...commonSlices.map((file) => preload(file, { fetchpriority: "low" })),
        {
          tag: "style",
          attrs: { class: "app-fonts" },
          children: styleSheet(first).replaceAll('url("', 'url("fonts/'),
          injectTo: "head",
        },
        {
          tag: "link",
          attrs: {
            class: "app-fonts",
            rel: "stylesheet",
            href: "fonts/rare.css",
            media: "print",
            onload: "this.media='all'",
          },
          injectTo: "head",
        },
      ];
    },
  };
}
