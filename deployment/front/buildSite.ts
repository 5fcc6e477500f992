import { execFile } from "node:child_process";
import { readdir, stat } from "node:fs/promises";
import { join, resolve } from "node:path";
import { promisify } from "node:util";
import { oneAtATime } from "../oneAtATime.ts";

const REPOSITORY = resolve(import.meta.dirname, "../..");
/** Not `dist/`: there lies what somebody has built for a homeserver of their own. */
const LOCAL_SITE = join(REPOSITORY, "node_modules", ".site");
const SOURCES = [".env", "build", "index.html", "package-lock.json", "public", "src", "vite.config.ts"];

/** Builds the app, unless the last build is newer than everything it is made of. Gives the build's folder. */
export async function buildSite(): Promise<string> {
  await oneAtATime(join(REPOSITORY, "node_modules", ".build.lock"), async () => {
    const changed = Math.max(...(await Promise.all(SOURCES.map((name) => lastChange(join(REPOSITORY, name))))));
    if ((await lastChange(join(LOCAL_SITE, "index.html"))) > changed) return;
    await buildSiteInto(LOCAL_SITE);
  });
  return LOCAL_SITE;
}

/** Only the given settings count, whatever the shell or a file on this machine has for another build. */
export async function buildSiteInto(folder: string, settings: Record<string, string> = {}): Promise<void> {
  console.log("Building the app…");
  const vite = join(REPOSITORY, "node_modules", "vite", "bin", "vite.js");
  // Vite refuses a second build of one project, even into another folder.
  const command = [vite, "build", "--mode", "here", "--outDir", folder, "--bypass-lock", "--logLevel", "warn"];
  const inherited = Object.entries(process.env).filter(([name]) => !name.startsWith("VITE_"));
  const env = { ...Object.fromEntries(inherited), ...settings };
  await promisify(execFile)(process.execPath, command, { cwd: REPOSITORY, env });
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
