import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { freePort } from "../../deployment/freePort.ts";
import type { HomeserverAccess } from "../../deployment/homeserver/callHomeserver.ts";
import { type Homeserver, startHomeserver } from "../../deployment/homeserver/startHomeserver.ts";
import { test as base } from "./journey.ts";

interface OwnHomeserver extends HomeserverAccess {
  /** With all that it keeps, its log included. */
  dataFolder: string;
  stop(): Promise<void>;
  /** Brings it back at the same address, with all that it had. */
  start(): Promise<void>;
}

interface OwnFixtures {
  /** More of Synapse's own settings; a file sets them with `test.use`. */
  synapse: Record<string, unknown>;
  ownHomeserver: OwnHomeserver;
}

/** For journeys that stop the homeserver, or need it set up differently. The front stays up meanwhile. */
export const test = base.extend<{ backAfterwards: void }, OwnFixtures>({
  synapse: [{}, { scope: "worker", option: true }],
  ownHomeserver: [
    async ({ synapse }, provide) => {
      const dataFolder = await mkdtemp(join(tmpdir(), "wyndlark-own-"));
      const settings = { quickPasswords: true, port: await freePort(), synapse };
      const options = { dataFolder, publicOrigin: "http://localhost", settings };
      let running: Homeserver | undefined = await startHomeserver(options);
      const stop = async () => {
        await running?.stop();
        running = undefined;
      };
      const start = async () => {
        running ??= await startHomeserver(options);
      };
      await provide({ ...running, dataFolder, stop, start });
      await stop();
      await rm(dataFolder, { recursive: true, force: true });
    },
    { scope: "worker" },
  ],
  homeserver: [({ ownHomeserver }, provide) => provide(ownHomeserver), { scope: "worker" }],
  backAfterwards: [
    async ({ ownHomeserver }, provide) => {
      await provide();
      await ownHomeserver.start();
    },
    { auto: true },
  ],
});
