/*
 * Waits for buildAll at the top level, so its failure fails the command.
 */
import { buildAll } from "../platform/build";

await buildAll();
