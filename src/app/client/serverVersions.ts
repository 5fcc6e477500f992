/*
 * Starts a client on the version answer kept in device storage for its homeserver, then asks the
 * server again in the background. Kept and fresh answers both pass through the same check before
 * the client gets them. Without a usable kept one, the client's own request runs and its answer is
 * kept for the next start.
 */
import { type IServerVersions, type MatrixClient, Method } from "matrix-js-sdk";
import { buildFeatureSupportMap } from "matrix-js-sdk/lib/feature.js";
import { deviceStorage } from "../storage/quietStorage.ts";
import { isRecord } from "../values/isRecord.ts";

const storageKey = (client: MatrixClient) => `wyndlark.serverVersions.${client.getHomeserverUrl()}`;

function readVersions(value: unknown): IServerVersions | undefined {
  if (!isRecord(value) || !Array.isArray(value.versions)) return undefined;
  const versions = value.versions.filter((version) => typeof version === "string");
  const features = isRecord(value.unstable_features) ? Object.entries(value.unstable_features) : [];
  // Only a literal true counts as support: { a: true, b: "yes" } becomes { a: true, b: false }.
  return { versions, unstable_features: Object.fromEntries(features.map(([name, value]) => [name, value === true])) };
}

/** Hands the server's last known versions to the client, so that its first sync needn't wait for them. */
export async function primeServerVersions(client: MatrixClient): Promise<void> {
  const keep = (answer: unknown) => void deviceStorage.writeJSON(storageKey(client), answer);
  const kept = readVersions(deviceStorage.readJSON(storageKey(client)));
  if (!kept) {
    void client.getVersions().then(keep, () => undefined);
    return;
  }
  await giveVersions(client, kept);
  void client.http
    .authedRequest<unknown>(Method.Get, "/_matrix/client/versions", undefined, undefined, { prefix: "" })
    .then(async (answer) => {
      const fresh = readVersions(answer);
      if (!fresh) return;
      // The answer is kept as it came, since it is checked again whenever it is read.
      keep(answer);
      await giveVersions(client, fresh);
    })
    .catch(() => undefined);
}

async function giveVersions(client: MatrixClient, versions: IServerVersions): Promise<void> {
  // The library offers no other way to tell it what a request would.
  client["serverVersionsPromise"] = Promise.resolve(versions);
  client.canSupport = await buildFeatureSupportMap(versions);
}
