import { createFallbackSubtleCrypto } from "./fallbackSubtleCrypto.ts";

const nothingToRemove = () => {};

/**
 * A page served over plain HTTP gets no SubtleCrypto, without which the Matrix SDK can't open secret storage.
 * Puts a limited one in its place and gives the way to take it out again.
 */
function installFallbackSubtleCrypto(): () => void {
  const platform: Crypto | undefined = globalThis.crypto;
  if (!platform || platform.subtle) return nothingToRemove;
  const define = (value: unknown) => Object.defineProperty(platform, "subtle", { configurable: true, value });
  try {
    define(createFallbackSubtleCrypto());
  } catch (error) {
    console.warn("[Crypto] Could not install the insecure-context crypto fallback:", error);
    return nothingToRemove;
  }
  console.warn(
    "[Crypto] WebCrypto SubtleCrypto is unavailable; installed limited insecure-context fallback for HTTP preview testing.",
  );
  return () => {
    if (!Reflect.deleteProperty(platform, "subtle")) define(undefined);
  };
}

/** Runs one flow that works with secret storage, on any page. */
export async function withSubtleCrypto<Result>(flow: () => Promise<Result>): Promise<Result> {
  const remove = installFallbackSubtleCrypto();
  try {
    return await flow();
  } finally {
    remove();
  }
}
