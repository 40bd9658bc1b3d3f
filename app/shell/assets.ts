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

/** The faces of the app's own fonts, for documents that the page builds itself. */
export function bundledAppFontCSS(): string {
  const sheets = $$<HTMLStyleElement | HTMLLinkElement>(".app-fonts").map(({ sheet }) => sheet);
  const rules = sheets.flatMap((sheet) => [...(sheet?.cssRules ?? [])]);
  return rules
    .map(({ cssText }) =>
      cssText.replace(/url\("[^"]*?([^"/]+)"\)/, (_, file: string) => `url("${bundledAppFontURL(file)}")`),
    )
    .join("\n");
}
