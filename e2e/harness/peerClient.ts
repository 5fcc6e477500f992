import { ClientEvent, createClient, type MatrixClient } from "matrix-js-sdk";
import { type Logger, logger } from "matrix-js-sdk/lib/logger.js";
import { type Account, callApi } from "./accounts.ts";

const nothing = () => {};
const SILENCE = { trace: nothing, debug: nothing, log: nothing, info: nothing, warn: nothing, error: nothing };
const QUIET: Logger = { ...SILENCE, getChild: () => QUIET };
// Parts of the SDK write to its global log, whatever their client was given.
Object.assign(logger, QUIET);

/** A running client that keeps everything in memory. Its keys are on the server when it is handed over. */
export async function startPeerClient(origin: string, account: Account, firstDevice: boolean): Promise<MatrixClient> {
  const { userId, deviceId, accessToken } = account;
  const client = createClient({ baseUrl: origin, userId, deviceId, accessToken, logger: QUIET });
  await client.initRustCrypto({ useIndexedDB: false });
  const synced = new Promise((resolve) => client.once(ClientEvent.Sync, resolve));
  await client.startClient();
  await synced;
  if (firstDevice)
    await client.getCrypto()?.bootstrapCrossSigning({ authUploadDeviceSigningKeys: (send) => send(null) });
  await until("the peer's keys on the server", async () => {
    const reply = await callApi<{ one_time_key_counts: Record<string, number> }>(origin, "/keys/upload", {
      token: accessToken,
    });
    return reply.one_time_key_counts.signed_curve25519;
  });
  return client;
}

/** Asks again and again, and gives the first answer that is something. */
export async function until<Found>(what: string, look: () => Promise<Found> | Found, limitMs = 30_000) {
  for (const end = Date.now() + limitMs; Date.now() < end;) {
    const found = await look();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  throw new Error(`Waited in vain for ${what}`);
}
