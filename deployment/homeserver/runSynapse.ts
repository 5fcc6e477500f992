/*
 * Runs the homeserver as a child process that writes to a log file, polls its health path until
 * that answers 200, and hands back a way to stop it. A spawn error, an early exit or the time
 * limit makes the start fail, which ends the child and throws with the log's last lines. Stopping
 * asks first and kills after a delay.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { closeSync, openSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { SynapseCommand } from "./findSynapse.ts";
import { ask, type HomeserverAddress } from "./homeserverLine.ts";
import { withoutProxies } from "./linkPreviews.ts";

interface RunningSynapse {
  stop(): Promise<void>;
}

const START_LIMIT_MS = 90_000;
const STOP_LIMIT_MS = 10_000;

/** Starts Synapse with these files of settings, later ones over earlier ones, and waits until it answers. */
export async function runSynapse(
  { command, args, env }: SynapseCommand,
  folder: string,
  settingsFiles: string[],
  address: HomeserverAddress,
): Promise<RunningSynapse> {
  const logFile = join(folder, "homeserver.log");
  // Empties the log of an earlier run, so that the lines quoted on failure belong to this one.
  const log = openSync(logFile, "w");
  const settings = settingsFiles.flatMap((name) => ["--config-path", join(folder, name)]);
  const child = spawn(command, [...args, ...settings], {
    cwd: folder,
    // Our own modules lie beside the settings.
    env: { ...withoutProxies(env), PYTHONPATH: [folder, env.PYTHONPATH].filter(Boolean).join(delimiter) },
    stdio: ["pipe", log, log],
    // Ctrl-C reaches every process of the terminal's group; this one is to end last, when we say so.
    detached: true,
  });
  // The child has its own copy of the descriptor by now.
  closeSync(log);
  try {
    await waitUntilReady(child, address, logFile);
  } catch (error) {
    await stopProcess(child);
    throw error;
  }
  return { stop: () => stopProcess(child) };
}

async function waitUntilReady(child: ChildProcess, address: HomeserverAddress, logFile: string): Promise<void> {
  const failure = new AbortController();
  child.once("error", (error) => failure.abort(error.message));
  child.once("exit", (code, signal) => failure.abort(`it ended with ${code ?? signal}`));
  // Unref'd, so that this timer doesn't keep Node alive. When it fires after a good start, the
  // loop that reads the signal is long over.
  setTimeout(() => failure.abort("it took too long"), START_LIMIT_MS).unref();
  while (!failure.signal.aborted) {
    const ready = await ask(address, "/health").then(
      ({ status }) => status === 200,
      () => false,
    );
    if (ready) return;
    await sleep(50);
  }
  const lastLines = (await readFile(logFile, "utf8")).trim().split("\n").slice(-15).join("\n");
  throw new Error(`The homeserver did not start: ${failure.signal.reason}.\n${lastLines}`);
}

async function stopProcess(child: ChildProcess): Promise<void> {
  // Without a pid the spawn failed and no exit will follow: waiting for one would hang.
  if (child.exitCode !== null || child.signalCode !== null || child.pid === undefined) return;
  // Listens before the signal goes out, so that the exit can't be missed.
  const ended = once(child, "exit");
  child.kill("SIGTERM");
  const impatience = setTimeout(() => child.kill("SIGKILL"), STOP_LIMIT_MS);
  await ended;
  clearTimeout(impatience);
}
