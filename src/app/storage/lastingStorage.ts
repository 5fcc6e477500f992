/**
 * A browser that runs short of space clears what sites have kept, the encryption keys with it, unless it has promised not
 * to. Private windows never promise.
 */
export async function askForLastingStorage(): Promise<void> {
  try {
    const promised = await navigator.storage?.persist?.();
    if (!promised) console.info("[Storage] The browser may clear what is kept here");
  } catch (error) {
    console.warn("[Storage] Couldn't ask for lasting storage:", error);
  }
}
