import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { Context } from "hono";
import { fileInfo, isFileKey, sendFile } from "./files";
import { refuse } from "./replies";

/** What gives the page's files: the built folders, or the development server. */
export type PageSource = (c: Context) => Promise<Response>;

export interface PageOptions {
  /** Settings for the page, read by its script from `veltranaSettings`. */
  settings: () => Record<string, string>;
}

/** The page as this server hands it out: with its settings and, unless "?bridge=off", the browser's bridge. */
export function servedPage(
  c: Context,
  page: string,
  settings: Record<string, string>,
  bridge: string,
): string {
  const json = JSON.stringify(settings).replaceAll("<", "\\u003c");
  const script = c.req.query("bridge") === "off" ? "" : bridge;
  return page.replace("<head>", () => `<head><script>window.veltranaSettings = ${json};</script>${script}`);
}

/** The page as it was built: dist/page, with the app's data files of dist/data beside it. */
export function builtPage(dist: string, { settings }: PageOptions): PageSource {
  const folders = ["page", "data", "bridge"].map((name) => join(dist, name));
  return async (c) => {
    const path = packagedPath(c.req.path);
    if (path === "index.html") {
      const page = await readFile(join(dist, "page/index.html"), "utf8").catch(() =>
        refuse(503, "The page is not built yet: run npm run build"),
      );
      const served = servedPage(c, page, settings(), '<script src="bridge.js"></script>');
      return c.html(served, 200, { "Cache-Control": "no-cache" });
    }
    if (!isFileKey(path)) return c.notFound();
    const headers = path.startsWith("assets/")
      ? { "Cache-Control": "public, max-age=31536000, immutable" }
      : undefined;
    for (const folder of folders)
      if (await fileInfo(join(folder, path))) return sendFile(c, join(folder, path), headers);
    return c.notFound();
  };
}

/** The path of a file of the page. Frames ask for fonts under the path that the native shell gives them. */
export function packagedPath(path: string): string {
  return path.replace(/^\/(assets\/app\/(?=fonts\/))?/, "") || "index.html";
}
