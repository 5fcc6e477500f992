import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { type LocalServer, startLocalServer } from "./localServer.ts";

export interface KeptPort {
  at: LocalServer;
  /** The port that the first start took. When another program has it now, `at` has the next free one, for this once. */
  kept: number;
}

/**
 * Takes the port that this folder's first start took; that one takes the wished port, or the next free one. A browser keeps
 * sessions by address: with another port, people would look signed out.
 */
export async function takeKeptPort(dataFolder: string, wished?: number): Promise<KeptPort> {
  const file = join(dataFolder, "port");
  const kept = Number(await readFile(file, "utf8").catch(() => ""));
  const at = await startLocalServer(kept || wished);
  if (kept) return { at, kept };
  await mkdir(dataFolder, { recursive: true });
  await writeFile(file, String(at.port));
  return { at, kept: at.port };
}
