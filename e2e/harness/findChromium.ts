import { spawnSync } from "node:child_process";
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

/** The same engine without windows and toolbars: a journey takes half the work in it. */
const WINDOWLESS = "chromium-headless-shell";

function onPath(names: string[]): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  return folders
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find((file) => {
      try {
        accessSync(file, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    });
}

function install(name: string): string | undefined {
  if (process.getuid?.() !== 0 || spawnSync("apt-get", ["--version"]).status !== 0) return undefined;
  console.log("Installing Chromium for the browser journeys…");
  spawnSync("apt-get", ["update"], { stdio: "ignore" });
  spawnSync("apt-get", ["install", "-y", name], {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  });
  return onPath([name]);
}

/** For journeys that need nothing of a whole browser, such as its notifications or its password manager. */
export function findQuickChromium(): string {
  return process.env.WYNDLARK_CHROMIUM || onPath([WINDOWLESS]) || install(WINDOWLESS) || findChromium();
}

/** The one named by WYNDLARK_CHROMIUM, or found on PATH, or installed where we may. */
export function findChromium(): string {
  const found = process.env.WYNDLARK_CHROMIUM || onPath(NAMES) || install("chromium");
  if (found) return found;
  throw new Error(
    "The browser journeys need Chromium. Install it (on Debian: apt-get install chromium), or name one in the environment variable WYNDLARK_CHROMIUM.",
  );
}
