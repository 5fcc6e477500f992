import { mkdir, rm, stat, utimes, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { hasErrorCode } from "./hasErrorCode.ts";

const SIGN_OF_LIFE_MS = 1000;
const SILENCE_MS = 10_000;

/**
 * Runs work that no two processes may do at once; who comes second waits. The holder keeps touching the lock file, so
 * that a lock outlives neither a killed process nor a restart of the machine.
 */
export async function oneAtATime<Result>(lockFile: string, work: () => Promise<Result>): Promise<Result> {
  await mkdir(dirname(lockFile), { recursive: true });
  while (!(await tryLock(lockFile))) await sleep(200);
  const signs = setInterval(() => {
    const now = new Date();
    utimes(lockFile, now, now).catch(() => {});
  }, SIGN_OF_LIFE_MS);
  try {
    return await work();
  } finally {
    clearInterval(signs);
    await rm(lockFile, { force: true });
  }
}

async function tryLock(lockFile: string): Promise<boolean> {
  try {
    await writeFile(lockFile, "", { flag: "wx" });
    return true;
  } catch (error) {
    if (!hasErrorCode(error, "EEXIST")) throw error;
  }
  const touchedAt = await stat(lockFile).then(
    (file) => file.mtimeMs,
    () => Date.now(),
  );
  if (touchedAt < Date.now() - SILENCE_MS) await rm(lockFile, { force: true });
  return false;
}
