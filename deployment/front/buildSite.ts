import { execFile } from "node:child_process";
import { readdir, stat } from "node:fs/promises";
import { join, resolve } from "node:path";
import { promisify } from "node:util";
import { oneAtATime } from "../oneAtATime.ts";

const REPOSITORY = resolve(import.meta.dirname, "../..");
const SOURCES = [".env", "build", "index.html", "package-lock.json", "public", "src", "vite.config.ts"];

/** Builds the app into `dist/`, unless that is newer than everything it is made of. */
export async function buildSite(): Promise<void> {
  await oneAtATime(join(REPOSITORY, "node_modules", ".build.lock"), async () => {
    const changed = Math.max(...(await Promise.all(SOURCES.map((name) => lastChange(join(REPOSITORY, name))))));
    if ((await lastChange(join(REPOSITORY, "dist", "index.html"))) > changed) return;
    await buildSiteInto(join(REPOSITORY, "dist"));
  });
}

export async function buildSiteInto(folder: string): Promise<void> {
  console.log("Building the app…");
  const vite = join(REPOSITORY, "node_modules", "vite", "bin", "vite.js");
  // Vite refuses a second build of one project, even into another folder.
  const command = [vite, "build", "--outDir", folder, "--bypass-lock", "--logLevel", "warn"];
  await promisify(execFile)(process.execPath, command, { cwd: REPOSITORY });
}

/** When a file or anything in a folder last changed; 0 for what is not there. */
async function lastChange(path: string): Promise<number> {
  const found = await stat(path).catch(() => undefined);
  if (!found) return 0;
  if (!found.isDirectory()) return found.mtimeMs;
  // The folder's own time tells of files that went away.
  const inside = await Promise.all((await readdir(path)).map((name) => lastChange(join(path, name))));
  return Math.max(found.mtimeMs, ...inside);
}
