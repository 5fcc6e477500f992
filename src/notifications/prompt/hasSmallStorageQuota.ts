/** Ordinary windows get far more. */
const PRIVATE_QUOTA_BYTES = 120_000_000;

/** Browsers give a private window little room to store things, and never let it show notifications. */
export async function hasSmallStorageQuota(): Promise<boolean> {
  try {
    const { quota } = (await navigator.storage?.estimate()) ?? {};
    return quota !== undefined && quota < PRIVATE_QUOTA_BYTES;
  } catch {
    return false;
  }
}
