import { createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import { createReadStream, createWriteStream, type Stats } from "node:fs";
import { mkdir, rename, rm, stat } from "node:fs/promises";
import { dirname, extname, join } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { Context, Hono } from "hono";
import type { Clock } from "./clock";
import { refuse } from "./replies";
import type { Store } from "./store";

const LINK_LIFETIME_MS = 12 * 60 * 60 * 1000;
const UPLOAD_LIFETIME_MS = 60 * 60 * 1000;
const UPLOAD_LIMIT = 4 * 1024 ** 3;

const types: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".epub": "application/epub+zip",
  ".gif": "image/gif",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".jpeg": "image/jpeg",
  ".jpg": "image/jpeg",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".m4a": "audio/mp4",
  ".m4v": "video/mp4",
  ".map": "application/json; charset=utf-8",
  ".mjs": "text/javascript; charset=utf-8",
  ".mov": "video/quicktime",
  ".mp3": "audio/mpeg",
  ".mp4": "video/mp4",
  ".pdf": "application/pdf",
  ".png": "image/png",
  ".srt": "application/x-subrip; charset=utf-8",
  ".svg": "image/svg+xml",
  ".ttf": "font/ttf",
  ".txt": "text/plain; charset=utf-8",
  ".vtt": "text/vtt; charset=utf-8",
  ".wasm": "application/wasm",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};

/** The file storage: objects named by a key such as "catalog/padaria/1.mp4", read through links that expire. */
export interface Files {
  /** Keys that begin with "prefix/" are read from this folder; all others from the data folder. */
  mount(prefix: string, folder: string): void;
  /** Where an object lies. Refuses a key that is no plain path of names. */
  pathOf(key: string): string;
  /** The address of an object, valid for 12 hours. */
  signURL(key: string): string;
  /** The address to which one object may be written with PUT, within the next hour. */
  signUploadURL(key: string): string;
}

export function createFiles(options: {
  app: Hono;
  store: Store;
  clock: Clock;
  dataDir: string;
  origin: () => string;
}): Files {
  const { app, store, clock, dataDir } = options;
  // Kept with the data, so that links outlive a restart.
  const { secret } = store.section("files", { secret: randomBytes(32).toString("hex") });
  const mounts = new Map<string, string>();

  const signature = (purpose: "GET" | "PUT", time: string, key: string) =>
    createHmac("sha256", secret).update(`${purpose}\n${time}\n${key}`).digest("hex");

  const isSigned = (given: string, purpose: "GET" | "PUT", time: string, key: string) =>
    given.length === 64 && timingSafeEqual(Buffer.from(given), Buffer.from(signature(purpose, time, key)));

  function pathOf(key: string): string {
    if (!isFileKey(key)) refuse(400, "This file name is not allowed");
    const [prefix = "", ...rest] = key.split("/");
    const folder = mounts.get(prefix);
    return folder && rest.length ? join(folder, ...rest) : join(dataDir, "files", key);
  }

  app.get("/files/*", async (c) => {
    const key = c.req.path.slice("/files/".length);
    const [, time = "", given = ""] = /^(\d{1,12})-([0-9a-f]{64})$/.exec(c.req.query("sign") ?? "") ?? [];
    const age = clock.now() - Number(time) * 1000;
    if (!isSigned(given, "GET", time, key) || age > LINK_LIFETIME_MS) refuse(403, "This link has expired");
    // Covers are kept for as long as their links work, so that a cut connection doesn't empty the screens.
    const isImage = types[extname(key).toLowerCase()]?.startsWith("image/");
    return sendFile(c, pathOf(key), {
      // A learner's upload must never run as a page of this app.
      "Content-Security-Policy": "sandbox",
      ...(isImage && { "Cache-Control": `private, max-age=${LINK_LIFETIME_MS / 1000}` }),
    });
  });

  app.put("/files/*", async (c) => {
    const key = c.req.path.slice("/files/".length);
    const time = c.req.query("q-sign-time") ?? "";
    const end = Number(time.split(";")[1]) * 1000;
    if (!isSigned(c.req.query("q-signature") ?? "", "PUT", time, key) || clock.now() > end)
      refuse(403, "This link has expired");
    if (Number(c.req.header("Content-Length") ?? 0) > UPLOAD_LIMIT) refuse(413, "The file is too large");
    await receiveFile(c, pathOf(key));
    return c.body(null, 200);
  });

  return {
    mount(prefix, folder) {
      mounts.set(prefix, folder);
    },
    pathOf,
    signURL(key) {
      pathOf(key);
      const seconds = String(Math.floor(clock.now() / 1000));
      return `${options.origin()}/files/${key}?sign=${seconds}-${signature("GET", seconds, key)}`;
    },
    signUploadURL(key) {
      if (mounts.has(key.split("/")[0] ?? "")) refuse(403, "These files can't be changed");
      pathOf(key);
      const start = Math.floor(clock.now() / 1000);
      const time = `${start};${start + UPLOAD_LIFETIME_MS / 1000}`;
      const query = new URLSearchParams({
        "q-sign-time": time,
        "q-signature": signature("PUT", time, key),
      });
      return `${options.origin()}/files/${key}?${query}`;
    },
  };
}

/** Names of letters, digits, ".", "_" and "-" joined by "/", none hidden and none that climbs. */
export function isFileKey(key: string): boolean {
  return key.length <= 500 && /^[\w-][\w.-]*(\/[\w-][\w.-]*)*$/.test(key);
}

/** Writes the request's body to a file, which appears there only when it is whole. */
async function receiveFile(c: Context, path: string): Promise<void> {
  const part = `${path}.${randomBytes(6).toString("hex")}.part`;
  await mkdir(dirname(path), { recursive: true });
  try {
    await pipeline(c.req.raw.body ?? [], createWriteStream(part));
    await rename(part, path);
  } finally {
    await rm(part, { force: true });
  }
}

/** Answers with a file, whole or the range that the request asks for. */
export async function sendFile(c: Context, path: string, headers: Record<string, string> = {}) {
  const info = await fileInfo(path);
  if (!info) refuse(404, "There is no such file");
  const tag = `"${info.size.toString(36)}-${Math.floor(info.mtimeMs).toString(36)}"`;
  const common = {
    "Accept-Ranges": "bytes",
    "Cache-Control": "no-cache",
    "Content-Type": types[extname(path).toLowerCase()] ?? "application/octet-stream",
    ETag: tag,
    "X-Content-Type-Options": "nosniff",
    ...headers,
  };
  if (c.req.header("If-None-Match") === tag) return c.body(null, 304, common);

  const range = requestedRange(c.req.header("Range"), info.size);
  if (range === "outside") return c.body(null, 416, { ...common, "Content-Range": `bytes */${info.size}` });
  const [start, end] = range ?? [0, info.size - 1];
  const body =
    c.req.method === "HEAD" || info.size === 0
      ? null
      : (Readable.toWeb(createReadStream(path, { start, end })) as ReadableStream);
  const contentRange = range && { "Content-Range": `bytes ${start}-${end}/${info.size}` };
  return new Response(body, {
    status: range ? 206 : 200,
    headers: { ...common, ...contentRange, "Content-Length": String(end - start + 1) },
  });
}

export async function fileInfo(path: string): Promise<Stats | undefined> {
  const info = await stat(path).catch(() => undefined);
  return info?.isFile() ? info : undefined;
}

/** One range of bytes; anything else in the header means the whole file, as the standard allows. */
export function requestedRange(
  header: string | undefined,
  size: number,
): [start: number, end: number] | "outside" | undefined {
  const [, from = "", to = ""] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (!from && !to) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (from && to && Number(to) < start) return undefined;
  return start < size && (from || Number(to) > 0) ? [start, end] : "outside";
}
