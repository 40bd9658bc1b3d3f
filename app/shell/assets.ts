import { $$ } from "./dom";
import { tr } from "./i18n";
import { NATIVE } from "./native";
import { ASSET_ORIGIN } from "./settings";

const unavailable = () =>
  new Error(tr("本地资源不可用", "Local resource unavailable", "Recurso local indisponível"));

/** The content of one of the app's own data files, by its path in the app's folder. Nothing is cached here. */
export async function loadLocalJSON<T>(path: string): Promise<T> {
  if (NATIVE?.readAssetText) {
    let value: unknown;
    try {
      value = JSON.parse(NATIVE.readAssetText(path));
    } catch {
      throw unavailable();
    }
    if (!value) throw unavailable();
    return value as T;
  }
  const response = await fetch(path);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return (await response.json()) as T;
}

/** The address of a font file for documents other than the page itself. */
export function bundledAppFontURL(name: string): string {
  return NATIVE
    ? `${ASSET_ORIGIN}/assets/app/fonts/${name}`
    : new URL(`fonts/${name}`, document.baseURI).href;
}

/** Adds the fonts of rare characters, whose faces are too many for the first picture to wait for. */
export function loadRareFaces(): void {
  for (const link of $$<HTMLLinkElement>("link.app-fonts")) link.rel = "stylesheet";
}

const writtenFaces = { count: 0, css: "" };

/** The faces of the app's own fonts, for documents that the page builds itself. */
export function bundledAppFontCSS(): string {
  const sheets = $$<HTMLStyleElement | HTMLLinkElement>(".app-fonts").map(({ sheet }) => sheet);
  const faces = sheets.flatMap((sheet) => [...(sheet?.cssRules ?? [])]);
  // They are written once, and again when those of rare characters have come.
  if (faces.length !== writtenFaces.count) {
    writtenFaces.count = faces.length;
    writtenFaces.css = faces
      .map(({ cssText }) =>
        cssText.replace(/url\("[^"]*?([^"/]+)"\)/, (_, file: string) => `url("${bundledAppFontURL(file)}")`),
      )
      .join("\n");
  }
  return writtenFaces.css;
}
