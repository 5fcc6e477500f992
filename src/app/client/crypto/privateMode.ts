/**
 * Guesses whether the window is private from three signs, asked in turn: a small storage quota, a
 * refusal to keep storage persistently, and a localStorage that throws. The first sign that fits
 * decides. Later callers share the promise of the first, and an error on the way counts as not
 * private.
 */
const PRIVATE_QUOTA_BYTES = 120_000_000;
const PROBE_KEY = "__private_mode_test__";

let detection: Promise<boolean> | undefined;

/** Private windows lose the encryption keys when they close. Looked for once, and only noted in the log. */
export const privateModeDetector = {
  detect(): Promise<boolean> {
    detection ??= looksPrivate().then((isPrivate) => {
      console.info("[PrivateMode] Detection result:", isPrivate);
      return isPrivate;
    });
    return detection;
  },
};

async function looksPrivate(): Promise<boolean> {
  try {
    const { quota } = (await navigator.storage?.estimate?.()) ?? {};
    if (quota && quota < PRIVATE_QUOTA_BYTES) {
      console.info("[PrivateMode] Detected via storage quota:", quota);
      return true;
    }
    // Where the browser lacks this call the result is undefined, not `false`, and the next sign
    // decides.
    if ((await navigator.storage?.persist?.()) === false) {
      console.info("[PrivateMode] Detected via storage persistence check");
      return true;
    }
    return !localStorageWorks();
  } catch (error) {
    console.error("[PrivateMode] Detection error:", error);
    return false;
  }
}

function localStorageWorks(): boolean {
  try {
    localStorage.setItem(PROBE_KEY, "test");
    localStorage.removeItem(PROBE_KEY);
    return true;
  } catch {
    console.info("[PrivateMode] Detected via localStorage exception");
    return false;
  }
}
