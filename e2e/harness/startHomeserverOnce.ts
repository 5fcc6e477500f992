import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buildSite } from "../../deployment/front/buildSite.ts";
import { startHomeserver } from "../../deployment/homeserver/startHomeserver.ts";

/** One homeserver for all journeys. Each worker puts a front of its own before it, to watch and to disturb. */
export default async function startHomeserverOnce(): Promise<() => Promise<void>> {
  await buildSite();
  const dataFolder = await mkdtemp(join(tmpdir(), "wyndlark-journeys-"));
  const homeserver = await startHomeserver({
    dataFolder,
    publicOrigin: "http://localhost",
    settings: { quickPasswords: true },
  });
  process.env.JOURNEYS_HOMESERVER = JSON.stringify({ url: homeserver.url, serviceToken: homeserver.serviceToken });
  return async () => {
    await homeserver.stop();
    await rm(dataFolder, { recursive: true, force: true });
  };
}
