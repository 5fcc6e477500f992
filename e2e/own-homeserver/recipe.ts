/*
 * Replaces the harness's server and site with a plain homeserver and a build of the app made for
 * it. The fixtures depend on one another in a chain: the folder holds the homeserver's files, and
 * the site is built with that server's address. These three are shared by a worker's tests and
 * torn down in reverse, whereas newcomer makes accounts for each test.
 */
import { randomUUID } from "node:crypto";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buildSiteInto } from "../../deployment/front/buildSite.ts";
import { registerBySecret } from "../../deployment/homeserver/registerBySecret.ts";
import type { Account } from "../harness/accounts.ts";
import { test as base } from "../harness/journey.ts";
import { type PlainHomeserver, SERVER_NAME, startPlainHomeserver } from "./plainHomeserver.ts";
import { startWebHost } from "./webHost.ts";

/** The app as the README has somebody build it for a homeserver that they run already, on a web host of its own. */
export const test = base.extend<
  { newcomer(name: string): Promise<Account> },
  { folder: string; homeserver: PlainHomeserver }
>({
  folder: [
    // oxlint-disable-next-line no-empty-pattern
    async ({}, provide) => {
      const folder = await mkdtemp(join(tmpdir(), "wyndlark-plain-"));
      await provide(folder);
      // The homeserver depends on this fixture and so has stopped before its folder is removed.
      await rm(folder, { recursive: true, force: true });
    },
    { scope: "worker" },
  ],
  homeserver: [
    async ({ folder }, provide) => {
      const homeserver = await startPlainHomeserver(folder);
      await provide(homeserver);
      await homeserver.stop();
    },
    { scope: "worker" },
  ],
  front: [
    async ({ folder, homeserver }, provide) => {
      const site = join(folder, "site");
      // The address is built into the site, and its port is known only once the homeserver runs.
      await buildSiteInto(site, { VITE_HOMESERVER: homeserver.url, VITE_SERVER_NAME: SERVER_NAME });
      const host = await startWebHost(site);
      await provide(host);
      await host.stop();
    },
    { scope: "worker", timeout: 180_000 },
  ],
  newcomer: async ({ homeserver }, provide) => {
    await provide(async (name) => {
      // Tests share one homeserver, so the random ending lets several of them ask for an "ann"
      // without a clash.
      const username = `${name}-${randomUUID().slice(0, 8)}`;
      const password = "correct horse battery";
      const session = await registerBySecret(homeserver, homeserver.registrationSecret, { username, password });
      return {
        userId: String(session.user_id),
        username,
        password,
        accessToken: String(session.access_token),
        deviceId: String(session.device_id),
      };
    });
  },
});
