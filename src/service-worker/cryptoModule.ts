const WASM_CACHE_NAME = "wasm-cache-v1";

/**
 * The encryption module is large and its address changes with its content: one download is enough.
 * A host that answers with a page instead, as during a deployment, must not spoil the cache for good.
 */
export async function answerCryptoModule(request: Request): Promise<Response> {
  // The dev server's address stays the same when the module changes.
  if (import.meta.env.DEV) return fetch(request);
  // Without a usable cache the network still serves.
  const cache = await caches.open(WASM_CACHE_NAME).catch(() => undefined);
  const stored = await cache?.match(request);
  if (stored && isWasm(stored)) {
    console.info("[SW] WASM cache hit:", request.url);
    return stored;
  }
  if (stored) await cache?.delete(request);

  console.info("[SW] WASM cache miss, fetching:", request.url);
  const response = await fetch(request);
  if (cache && isWasm(response)) void keep(cache, request, response.clone());
  return response;
}

function isWasm(response: Response): boolean {
  const type = response.headers.get("content-type") ?? "";
  return response.status === 200 && type.split(";", 1)[0]?.trim().toLowerCase() === "application/wasm";
}

async function keep(cache: Cache, request: Request, response: Response): Promise<void> {
  try {
    await cache.put(request, response);
    console.info("[SW] WASM cached successfully");
  } catch (error) {
    console.warn("[SW] Couldn't cache the WASM module:", error);
  }
}
