import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { freePort } from "../../deployment/freePort.ts";
import { buildSiteInto } from "../../deployment/front/buildSite.ts";
import type { HomeserverAccess } from "../../deployment/homeserver/callHomeserver.ts";
import { startHomeserver } from "../../deployment/homeserver/startHomeserver.ts";

/**
 * One build and one homeserver for all journeys of a run, shared with no other run. Each worker puts a front of its own
 * before them, to watch and to disturb. JOURNEYS_SITE may name a folder with a build that is there already.
 */
export default async function prepareRun(): Promise<() => Promise<void>> {
  const folder = await mkdtemp(join(tmpdir(), "wyndlark-journeys-"));
  const given = process.env.JOURNEYS_SITE;
  const site = given ? resolve(given) : join(folder, "site");
  const starting = startHomeserver({
    dataFolder: join(folder, "homeserver"),
    publicOrigin: "http://localhost",
    settings: { quickPasswords: true, port: await freePort() },
  });
  const [started, built] = await Promise.allSettled([starting, given ? undefined : buildSiteInto(site)]);
  const clearUp = async () => {
    if (started.status === "fulfilled") await started.value.stop();
    await rm(folder, { recursive: true, force: true });
  };
  for (const step of [started, built]) {
    if (step.status === "fulfilled") continue;
    await clearUp();
    throw step.reason;
  }
  process.env.JOURNEYS_SITE = site;
  process.env.JOURNEYS_HOMESERVER = JSON.stringify(await starting);
  return clearUp;
}

export const siteOfRun = () => ({ folder: process.env.JOURNEYS_SITE ?? "" });

export const homeserverOfRun = (): HomeserverAccess => JSON.parse(process.env.JOURNEYS_HOMESERVER ?? "{}");
