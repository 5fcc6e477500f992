import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { closeSync, openSync } from "node:fs";
import { chmod, mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { freePort } from "../freePort.ts";
import { prepareRegister } from "../services/agents/register.ts";
import { callHomeserver, type HomeserverAccess } from "./callHomeserver.ts";
import { findSynapse } from "./findSynapse.ts";
import { withoutProxies } from "./linkPreviews.ts";
import { registerSystemUser } from "./registerSystemUser.ts";
import { homeserverSecrets } from "./secrets.ts";
import type { HomeserverSettings } from "./settings.ts";
import { synapseConfig } from "./synapseConfig.ts";

export interface Homeserver extends HomeserverAccess {
  stop(): Promise<void>;
}

interface HomeserverOptions {
  /** Everything it keeps: accounts, rooms, files, keys. A second start finds them again. */
  dataFolder: string;
  port?: number;
  /** The address that browsers reach it by. */
  publicOrigin: string;
  settings?: HomeserverSettings;
}

const START_LIMIT_MS = 90_000;
const STOP_LIMIT_MS = 10_000;

export async function startHomeserver(options: HomeserverOptions): Promise<Homeserver> {
  const { dataFolder, publicOrigin, settings = {} } = options;
  const synapse = await findSynapse();
  await mkdir(dataFolder, { recursive: true });
  // Its database holds every session; a folder of an earlier start is closed too.
  await chmod(dataFolder, 0o700);
  const secret = await homeserverSecrets(dataFolder);
  const serviceToken = secret("services").toString("hex");
  await refuseSecondStart(dataFolder, serviceToken);

  const port = options.port ?? (await freePort());
  const access = { url: `http://127.0.0.1:${port}`, serviceToken };
  for (const [name, content] of Object.entries(synapseConfig(dataFolder, port, publicOrigin, secret, settings))) {
    await writeFile(join(dataFolder, name), JSON.stringify(content, null, 2), { mode: 0o600 });
  }
  await writeFile(join(dataFolder, "address"), access.url);

  const logFile = join(dataFolder, "homeserver.log");
  const log = openSync(logFile, "w");
  const { command, args, env } = synapse;
  const child = spawn(command, [...args, "--config-path", join(dataFolder, "homeserver.json")], {
    cwd: dataFolder,
    env: withoutProxies(env),
    stdio: ["pipe", log, log],
    // Ctrl-C reaches every process of the terminal's group; this one is to end last, when we say so.
    detached: true,
  });
  closeSync(log);
  try {
    await waitUntilReady(child, access.url, logFile);
    await registerSystemUser(access, secret("registration").toString("hex"));
    await prepareRegister(access);
  } catch (error) {
    await stopProcess(child);
    throw error;
  }
  return { ...access, stop: () => stopProcess(child) };
}

/** Two homeservers on one database would spoil it. */
async function refuseSecondStart(dataFolder: string, serviceToken: string): Promise<void> {
  const url = await readFile(join(dataFolder, "address"), "utf8").catch(() => "");
  if (!url) return;
  const answers = await callHomeserver({ url, serviceToken }, "/_matrix/client/v3/account/whoami").then(
    () => true,
    () => false,
  );
  if (answers) throw new Error(`The homeserver of ${dataFolder} is running already, at ${url}.`);
}

async function waitUntilReady(child: ChildProcess, url: string, logFile: string): Promise<void> {
  const failure = new AbortController();
  child.once("error", (error) => failure.abort(error.message));
  child.once("exit", (code, signal) => failure.abort(`it ended with ${code ?? signal}`));
  setTimeout(() => failure.abort("it took too long"), START_LIMIT_MS).unref();
  while (!failure.signal.aborted) {
    const ready = await fetch(`${url}/health`).then(
      (response) => response.ok,
      () => false,
    );
    if (ready) return;
    await sleep(50);
  }
  const lastLines = (await readFile(logFile, "utf8")).trim().split("\n").slice(-15).join("\n");
  throw new Error(`The homeserver did not start: ${failure.signal.reason}.\n${lastLines}`);
}

async function stopProcess(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null || child.pid === undefined) return;
  const ended = once(child, "exit");
  child.kill("SIGTERM");
  const impatience = setTimeout(() => child.kill("SIGKILL"), STOP_LIMIT_MS);
  await ended;
  clearTimeout(impatience);
}
