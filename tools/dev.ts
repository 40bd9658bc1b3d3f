/*
 * Runs one HTTP server for both the page and Vite's live updates. Missing word data is built
 * before it starts. The handler then picks one of three ways for a request: the transformed index
 * page, a file from dist/data, or Vite's middleware for the rest.
 */
import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { RESPONSE_ALREADY_SENT } from "@hono/node-server/utils/response";
import { createServer as createVite } from "vite";
import { fileInfo, isFileKey, sendFile } from "../platform/server/files";
import { packagedPath, servedPage } from "../platform/server/page";
import { buildWordData } from "./build-words";
import { runServer } from "./run-server";

// Looks only for the folder, so later changes to the vocabulary need a build of their own.
if (!existsSync("dist/data")) buildWordData();

/** The local server with the page straight from its sources: a saved file shows at once. */
await runServer(async ({ settings }, http) => {
  const vite = await createVite({
    appType: "mpa",
    server: { middlewareMode: { server: http }, hmr: { server: http } },
  });
  const bridge = `<script type="module" src="/@fs${encodeURI(process.cwd())}/platform/bridge/index.ts"></script>`;
  return async (c) => {
    const path = packagedPath(c.req.path);
    if (path === "index.html") {
      const page = await vite.transformIndexHtml("/", await readFile("app/index.html", "utf8"));
      return c.html(servedPage(c, page, settings(), bridge));
    }
    if (isFileKey(path) && (await fileInfo(`dist/data/${path}`))) return sendFile(c, `dist/data/${path}`);
    // Vite reads the address from the raw request, so the mapped path has to be written back
    // there.
    if (path.startsWith("fonts/")) c.env.incoming.url = `/${path}`;
    vite.middlewares(c.env.incoming, c.env.outgoing);
    // Vite answers on the raw response; this value keeps Hono from sending a second one.
    return RESPONSE_ALREADY_SENT;
  };
});
