import cryptoFileUrl from "../../../../node_modules/@matrix-org/matrix-sdk-crypto-wasm/pkg/matrix_sdk_crypto_wasm_bg.wasm?url";
import { pause } from "../../waiting/pause.ts";

/** For the first try. The file is some megabytes large, so a slow connection gets more with each. */
const DOWNLOAD_LIMIT_MS = 120_000;
const DOWNLOAD_MAX_MS = 600_000;
const RETRY_MAX_MS = 8000;

/** The file is here but won't run. The package remembers that for the life of the page. */
export class CryptoModuleError extends Error {
  override name = "CryptoModuleError";
}

let load: Promise<void> | undefined;

/**
 * Loads the encryption module, once per page. The package itself would fetch its file only once, and remember a failure
 * for ever: it gets the file when that is here.
 */
export function loadCryptoModule(): Promise<void> {
  load ??= runCryptoFile();
  return load;
}

/** Begins the load early. A failure shows to whoever waits for the module later. */
export function preloadCryptoModule(): void {
  loadCryptoModule().catch(() => undefined);
}

async function runCryptoFile(): Promise<void> {
  const address = (await isKeptByWorker()) ? cryptoFileUrl : URL.createObjectURL(await downloadCryptoFile());
  try {
    const { initAsync } = await import("@matrix-org/matrix-sdk-crypto-wasm");
    await initAsync(address);
  } catch (error) {
    throw new CryptoModuleError(error instanceof Error ? error.message : String(error), { cause: error });
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** Then the package can't fail to get the file by itself, and a copy of it through the page would only cost time. */
async function isKeptByWorker(): Promise<boolean> {
  if (!navigator.serviceWorker?.controller) return false;
  return Boolean(await caches.match(cryptoFileUrl).catch(() => undefined));
}

/** Goes on for as long as it takes: a download that outlives one start of the client serves the next. */
async function downloadCryptoFile(): Promise<Blob> {
  for (let failures = 0; ; failures += 1) {
    try {
      const limit = Math.min(DOWNLOAD_LIMIT_MS * (failures + 1), DOWNLOAD_MAX_MS);
      const response = await fetch(cryptoFileUrl, { signal: AbortSignal.timeout(limit) });
      if (!response.ok) throw new Error(`The server answered ${response.status}`);
      // Not `blob()`: Chromium fails with that on a file that the page is still preloading through the service worker.
      return new Blob([await response.arrayBuffer()], { type: "application/wasm" });
    } catch (error) {
      console.error("[E2EE] WASM pre-init failed:", error);
      await pause(Math.min(1000 * 2 ** failures, RETRY_MAX_MS));
    }
  }
}
