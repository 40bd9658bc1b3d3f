/*
 * Tests the server as a whole through real HTTP requests: restarts, links to files, paths,
 * refusals and simulated faults. Each test gets a fresh server on an empty temporary folder. The
 * tests also reach into the server object to create accounts, sign links, move the clock and read
 * the store, which spares them a route for each preparation.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { createServer, type PlatformServer } from "./index";

let dataDir: string;
/**
 * Not a constant for the whole test: the restart test puts a second server here, and the cleanup
 * then closes that one.
 */
let server: PlatformServer;

beforeEach(async () => {
  dataDir = mkdtempSync(join(tmpdir(), "veltrana-server-"));
  server = await createServer({ dataDir });
});

afterEach(async () => {
  await server.close();
  rmSync(dataDir, { recursive: true, force: true });
});

const headers = (token: string) => ({ Authorization: `Bearer ${token}`, "Content-Type": "application/json" });

/**
 * The IDs count up from "0" in every call, so two calls send the same ID again.
 */
function sendEvents(token: string, count = 1): Promise<Response> {
  const events = Array.from({ length: count }, (_, index) => ({ eventID: String(index), type: "app_open" }));
  return fetch(`${server.origin}/api/native/analytics/events`, {
    method: "POST",
    headers: headers(token),
    body: JSON.stringify({ events, platform: "Android", appVersion: "1" }),
  });
}

/** Sends a path as it is; fetch would tidy it first. */
function rawStatus(path: string): Promise<number | undefined> {
  // Only the port is needed, since request() goes to localhost by default.
  const { port } = new URL(server.origin);
  return new Promise((resolve, reject) => {
    // resume() discards the body; unread, it would keep the connection busy.
    request({ port, path }, (response) => resolve(response.resume().statusCode))
      .on("error", reject)
      .end();
  });
}

test("a restart keeps sessions, state and the links to files", async () => {
  // Created with capitals and signed in without them below, so the case of the address must not
  // matter.
  server.accounts.create({ email: "Lin@Example.com", password: "correct horse" });
  const login = await fetch(`${server.origin}/api/native/auth/login`, {
    method: "POST",
    body: JSON.stringify({ email: "lin@example.com", password: "correct horse" }),
  });
  const { token } = (await login.json()) as { token: string };
  expect((await sendEvents(token)).status).toBe(204);
  await fetch(server.files.signUploadURL("a/1.vtt"), { method: "PUT", body: "WEBVTT" });
  const link = server.files.signURL("a/1.vtt");

  const former = server.origin;
  await server.close();
  // The same folder but a new server: whatever is found from here on was read back from the disk.
  server = await createServer({ dataDir });

  const session = await fetch(`${server.origin}/api/native/auth/session`, { headers: headers(token) });
  expect(session.status).toBe(200);
  expect(server.store.section("analytics", { events: [] as object[] }).events).toHaveLength(1);
  // The restart may take another free port, so only the origin is replaced; path and signature
  // stay as they were issued.
  expect(await (await fetch(link.replace(former, server.origin))).text()).toBe("WEBVTT");
});

test("files come whole or in ranges, through links that expire and fit one file and purpose", async () => {
  mkdirSync(join(dataDir, "media"));
  writeFileSync(join(dataDir, "media/1.mp4"), "0123456789");
  server.files.mount("catalog", join(dataDir, "media"));
  const link = server.files.signURL("catalog/1.mp4");

  // Both ends of a range count: bytes 2 to 4 of "0123456789" are the three characters "234".
  const range = await fetch(link, { headers: { Range: "bytes=2-4" } });
  expect([range.status, range.headers.get("Content-Range"), await range.text()]).toEqual([
    206,
    "bytes 2-4/10",
    "234",
  ]);
  // Without a start, the number means the last bytes: -3 gives "789".
  expect(await (await fetch(link, { headers: { Range: "bytes=-3" } })).text()).toBe("789");
  // The file has 10 bytes, so its last position is 9 and a range from 10 on can't be met.
  expect((await fetch(link, { headers: { Range: "bytes=10-" } })).status).toBe(416);
  // The signature covers the file's name, and in the next check the purpose: a link for reading
  // doesn't allow a PUT.
  expect((await fetch(link.replace("1.mp4", "2.mp4"))).status).toBe(403);
  expect((await fetch(link, { method: "PUT", body: "x" })).status).toBe(403);
  expect(() => server.files.signUploadURL("catalog/1.mp4")).toThrow();

  // Moves the server's clock by twelve hours and one second, past the life of the link, without
  // waiting.
  server.clock.advance(12 * 60 * 60 * 1000 + 1000);
  expect((await fetch(link)).status).toBe(403);
});

test("no path leaves its folder", async () => {
  for (const key of ["../state.json", "a/../../state.json", "/etc/passwd", "a//b", ".hidden", "a\\b", ""])
    expect(() => server.files.signURL(key), key).toThrow("not allowed");
  // Encoded slashes, a null byte and a broken escape have to end as a plain 404, not as a server
  // error.
  for (const path of [
    "/../package.json",
    "/..%2f..%2fpackage.json",
    "/fonts/..%2f..%2f..%2fpackage.json",
    "/%00",
    "/%zz",
  ])
    expect(await rawStatus(path), path).toBe(404);
});

test("requests that can't be served change nothing and say why", async () => {
  server.accounts.create({ email: "lin@example.com", password: "correct horse" });
  const { token } = server.accounts.signIn("lin@example.com");
  const post = (body: string) =>
    fetch(`${server.origin}/api/native/analytics/events`, { method: "POST", headers: headers(token), body });

  expect((await sendEvents("foreign")).status).toBe(401);
  // 51 events in one request are refused as a whole; the check at the end finds none of them
  // stored.
  expect((await sendEvents(token, 51)).status).toBe(400);
  expect(await (await post("{")).json()).toEqual({ error: "The request is not valid JSON" });
  expect((await post("[]")).status).toBe(400);
  // Nine MiB exceed the limit of eight, so the size is refused before the body is parsed.
  expect((await post(`"${"x".repeat(9 * 1024 * 1024)}"`)).status).toBe(413);
  const unknown = await fetch(`${server.origin}/api/native/nothing`);
  expect([unknown.status, await unknown.json()]).toEqual([
    404,
    { error: "There is nothing at this address" },
  ]);
  expect(server.store.section("analytics", { events: [] }).events).toEqual([]);
});

test("replies can be held, failed and lost on demand", async () => {
  server.accounts.create({ email: "lin@example.com", password: "correct horse" });
  const { token } = server.accounts.signIn("lin@example.com");
  const { events } = server.store.section("analytics", { events: [] as object[] });

  // The last argument limits the fault to one request, so the next one gets through to the hold
  // below.
  server.faults.fail("POST api/native/analytics/*", 503, "Later", 1);
  expect((await sendEvents(token)).status).toBe(503);
  expect(events).toHaveLength(0);

  const held = server.faults.hold("api/native/analytics/events");
  let answered = false;
  const reply = sendEvents(token).then((response) => {
    answered = true;
    return response;
  });
  // Waits until the request has reached the server; checked earlier, the missing answer would
  // prove nothing.
  await held.arrived;
  expect(answered).toBe(false);
  held.release();
  expect((await reply).status).toBe(204);

  server.faults.clear();
  server.faults.lose("api/native/analytics/events", 1);
  await expect(sendEvents(token)).rejects.toThrow();
  server.faults.cut("api/native/analytics/events", 1);
  await expect(sendEvents(token)).rejects.toThrow();
  // The request failed with 503 stored nothing and the held one stored its event, so exactly one
  // of the two broken requests was recorded although its sender saw an error.
  expect(server.store.section("analytics", { events: [] }).events).toHaveLength(2);
});
