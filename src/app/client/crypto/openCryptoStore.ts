import type { MatrixClient } from "matrix-js-sdk";
import { deviceStorage } from "../../storage/quietStorage.ts";

const LIMIT_MS = 60_000;
const SECOND_LIMIT_MS = 180_000;
const PROGRESS_LOG_MS = 5000;
/** Set after a start that ran out of time: the next one gets more. */
const TIMEOUTS_KEY = "crypto_init_timeouts";

/** True while the encryption of a client starts: nobody can be asked for keys then. */
export interface CryptoStart {
  running: boolean;
}

export class CryptoInitTimeoutError extends Error {
  override name = "CryptoInitTimeoutError";
  constructor(limitMs: number) {
    super(`Crypto initialization timed out after ${limitMs / 1000}s — account may have too many sessions`);
  }
}

/** Starts the crypto module on the store in the browser's database. */
export async function openCryptoStore(client: MatrixClient, start: CryptoStart): Promise<void> {
  const limit = deviceStorage.read(TIMEOUTS_KEY) ? SECOND_LIMIT_MS : LIMIT_MS;
  const began = Date.now();
  const log = setInterval(() => {
    console.info(`[E2EE] Still initializing crypto... (${Math.round((Date.now() - began) / 1000)}s elapsed)`);
  }, PROGRESS_LOG_MS);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expiry = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new CryptoInitTimeoutError(limit)), limit);
  });
  start.running = true;
  try {
    await Promise.race([client.initRustCrypto(), expiry]);
    deviceStorage.remove(TIMEOUTS_KEY);
  } catch (error) {
    if (error instanceof CryptoInitTimeoutError) deviceStorage.write(TIMEOUTS_KEY, "1");
    throw error;
  } finally {
    clearInterval(log);
    clearTimeout(timer);
    start.running = false;
  }
}
