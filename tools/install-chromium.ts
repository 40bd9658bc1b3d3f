/*
 * Looks for a Chromium and, where none is found, either installs one with apt-get or prints how to
 * get one and ends with code 1.
 */
import { type ExecFileSyncOptions, execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { findChromium } from "../tests/support/chromium";

/** The browser tests need a Chromium. Where the system's packages can be installed, a missing one is. */
if (!findChromium()) {
  // Windows has no getuid, so the optional call gives undefined there instead of throwing.
  if (process.getuid?.() === 0 && existsSync("/usr/bin/apt-get")) {
    console.log("Installing Chromium for the browser tests …");
    // Standard input is closed to apt-get, so it couldn't receive an answer; noninteractive keeps
    // it from asking.
    const options: ExecFileSyncOptions = {
      stdio: ["ignore", "ignore", "inherit"],
      env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
    };
    // A failing command throws, so the install isn't tried after a failed update.
    execFileSync("apt-get", ["update", "-qq"], options);
    execFileSync("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "chromium"], options);
  } else {
    console.error(
      [
        "The browser tests need Chromium, and none was found on the PATH.",
        "Install it (Debian and Ubuntu: sudo apt-get install chromium), or name the program of a Chromium",
        "or Chrome in the setting CHROMIUM, for example: CHROMIUM=/opt/chrome/chrome npm test",
      ].join("\n"),
    );
    process.exit(1);
  }
}
