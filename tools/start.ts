/*
 * Waits for the build to finish; if it fails, no server starts.
 */
import { buildAll } from "../platform/build";
import { runServer } from "./run-server";

await buildAll();
await runServer();
