import { chmod, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { oneAtATime } from "../oneAtATime.ts";
import { deleteOwnerlessAgents } from "../services/agents/ownerlessAgents.ts";
import { prepareRegister } from "../services/agents/register.ts";
import type { HomeserverAccess } from "./callHomeserver.ts";
import { CONFIRM_PAGE, CONFIRM_PAGE_FILE } from "./confirmPage.ts";
import { findSynapse, type SynapseCommand } from "./findSynapse.ts";
import { isListening } from "./homeserverLine.ts";
import { NEWCOMERS_FILE, NEWCOMERS_MODULE } from "./newcomersModule.ts";
import { registerSystemUser } from "./registerSystemUser.ts";
import { runSynapse } from "./runSynapse.ts";
import { homeserverSecrets } from "./secrets.ts";
import type { HomeserverSettings } from "./settings.ts";
import { SOCKET_NAME, synapseConfig } from "./synapseConfig.ts";
import { WRONG_PASSWORDS_FILE, WRONG_PASSWORDS_MODULE } from "./wrongPasswords.ts";

export interface Homeserver extends HomeserverAccess {
  stop(): Promise<void>;
}

interface HomeserverOptions {
  /** Everything it keeps: accounts, rooms, files, keys. A second start finds them again. */
  dataFolder: string;
  /** The address that browsers reach it by. */
  publicOrigin: string;
  settings?: HomeserverSettings;
}

export async function startHomeserver(options: HomeserverOptions): Promise<Homeserver> {
  const { dataFolder } = options;
  const synapse = await findSynapse();
  await mkdir(dataFolder, { recursive: true });
  // Its database holds every session, and its socket takes the token that acts as anybody; a folder of an earlier start
  // is closed too.
  await chmod(dataFolder, 0o700);
  return await oneAtATime(join(dataFolder, "start.lock"), () => startIn(options, synapse));
}

async function startIn(
  { dataFolder, publicOrigin, settings = {} }: HomeserverOptions,
  synapse: SynapseCommand,
): Promise<Homeserver> {
  const socketFile = join(dataFolder, SOCKET_NAME);
  await refuseSecondStart(dataFolder, socketFile);
  const secret = await homeserverSecrets(dataFolder);
  const access = {
    url: settings.port ? `http://127.0.0.1:${settings.port}` : publicOrigin,
    socketFile,
    serviceToken: secret("services").toString("hex"),
  };
  for (const [name, content] of Object.entries(synapseConfig(dataFolder, publicOrigin, secret, settings))) {
    await writeFile(join(dataFolder, name), JSON.stringify(content, null, 2), { mode: 0o600 });
  }
  await writeFile(join(dataFolder, NEWCOMERS_FILE), NEWCOMERS_MODULE);
  await writeFile(join(dataFolder, WRONG_PASSWORDS_FILE), WRONG_PASSWORDS_MODULE);
  await writeFile(join(dataFolder, CONFIRM_PAGE_FILE), CONFIRM_PAGE);
  await writeFile(join(dataFolder, "address"), publicOrigin);

  const running = await runSynapse(synapse, dataFolder, ["homeserver.json"], access);
  try {
    await registerSystemUser(access, secret("registration").toString("hex"));
    await prepareRegister(access);
    await deleteOwnerlessAgents(access);
  } catch (error) {
    await running.stop();
    throw error;
  }
  return { ...access, stop: running.stop };
}

/** Two homeservers on one database would spoil it. */
async function refuseSecondStart(dataFolder: string, socketFile: string): Promise<void> {
  const lines = (await readFile(join(dataFolder, "address"), "utf8").catch(() => "")).split("\n");
  // Earlier versions put the homeserver's own address first.
  const older = lines.length > 1 ? lines[0] : undefined;
  if ((await isListening(socketFile)) || (older && (await isHomeserver(older)))) {
    throw new Error(`The homeserver of ${dataFolder} is running already. Open ${lines.at(-1)}`);
  }
  // After a crash both are left over, and the lock may name a process that is somebody else's by now.
  await rm(socketFile, { force: true });
  await rm(`${socketFile}.lock`, { force: true });
}

/** Says nothing secret, and doesn't wait for long: anybody may listen there by now. */
async function isHomeserver(url: string): Promise<boolean> {
  try {
    const answer = await fetch(`${url}/health`, { signal: AbortSignal.timeout(3000) });
    return (await answer.text()) === "OK";
  } catch {
    return false;
  }
}
