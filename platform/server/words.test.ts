/*
 * Walks one added word through the word endpoints of a running server, over HTTP. The server gets
 * a fresh temporary folder, so the run starts from the sample vocabulary alone. `call` signs in
 * with the requested role before it sends the request. The steps of the test build on each other:
 * refused edits, a saved one, one with outdated picture keys, then the removal.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { WordIndexEntry } from "../../app/words/word-records";
import { createServer, type PlatformServer } from "./index";

let dataDir: string;
let server: PlatformServer;

beforeEach(async () => {
  dataDir = mkdtempSync(join(tmpdir(), "veltrana-words-"));
  server = await createServer({ dataDir });
});
afterEach(async () => {
  await server.close();
  rmSync(dataDir, { recursive: true, force: true });
});

async function call(path: string, method = "GET", body?: object, role?: "learner" | "reviewer") {
  // Several calls use the same role, so `create` has to accept an e-mail that it already has.
  const email = `${role}@example.com`;
  if (role) server.accounts.create({ email, password: "correct horse", role });
  const token = role ? server.accounts.signIn(email).token : "";
  const response = await fetch(`${server.origin}/api/native/words${path}`, {
    method,
    headers: { Authorization: `Bearer ${token}`, "Content-Type": "application/json" },
    ...(body && { body: JSON.stringify(body) }),
  });
  // A 204 has no body, and parsing an empty one as JSON would throw.
  return { status: response.status, body: response.status === 204 ? undefined : await response.json() };
}

test("the list holds what differs from the app's own words, and follows reviewers only", async () => {
  const list = async () =>
    (await call("?language=all")).body.items as (WordIndexEntry & { deleted?: boolean })[];
  // Entries come before the markers of deleted words, so the first item is a changed word.
  const [added, ...others] = await list();
  expect(added).toMatchObject({ word: "cafuné", shard: "cloud" });
  expect(others.filter((entry) => entry.deleted)).toHaveLength(1);
  const path = `/${added?.id}`;
  const { body: detail } = await call(path);
  expect(detail.item.word).toBe("cafuné");

  const item = { ...detail.item, levels: ["C1"] };
  const edit = { entry: { ...added, levels: ["C1"] }, detail: { ...detail, item } };
  expect((await call(path, "PUT", edit, "learner")).status).toBe(403);
  // Without a role the token is empty: 401 means nobody is signed in, 403 above means the wrong
  // role.
  expect((await call(path, "PUT", edit)).status).toBe(401);
  expect((await call(path, "PUT", edit, "reviewer")).status).toBe(204);
  expect((await list())[0]?.levels).toEqual(["C1"]);
  // These keys differ from the stored ones, which counts only because `replaceImages` is set.
  const stale = { ...edit, replaceImages: true, expectedImageObjectKeys: ["words/other.jpg"] };
  expect((await call(path, "PUT", stale, "reviewer")).status).toBe(409);

  expect((await call(path, "DELETE", undefined, "reviewer")).status).toBe(204);
  expect((await call(path)).status).toBe(404);
  expect((await list()).find((entry) => entry.id === added?.id)).toEqual({ id: added?.id, deleted: true });
});
