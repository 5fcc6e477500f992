import { chmod, mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { freePort } from "../freePort.ts";
import { prepareRegister } from "../services/agents/register.ts";
import { callHomeserver, type HomeserverAccess } from "./callHomeserver.ts";
import { findSynapse } from "./findSynapse.ts";
import { registerSystemUser } from "./registerSystemUser.ts";
import { runSynapse } from "./runSynapse.ts";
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
  await writeFile(join(dataFolder, "address"), `${access.url}\n${publicOrigin}`);

  const running = await runSynapse(synapse, dataFolder, ["homeserver.json"], access.url);
  try {
    await registerSystemUser(access, secret("registration").toString("hex"));
    await prepareRegister(access);
  } catch (error) {
    await running.stop();
    throw error;
  }
  return { ...access, stop: running.stop };
}

/** Two homeservers on one database would spoil it. */
async function refuseSecondStart(dataFolder: string, serviceToken: string): Promise<void> {
  const address = await readFile(join(dataFolder, "address"), "utf8").catch(() => "");
  const [url, publicOrigin = url] = address.split("\n");
  if (!url) return;
  const answers = await callHomeserver({ url, serviceToken }, "/_matrix/client/v3/account/whoami").then(
    () => true,
    () => false,
  );
  if (answers) throw new Error(`The homeserver of ${dataFolder} is running already. Open ${publicOrigin}`);
}
