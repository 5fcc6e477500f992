/** A secret-storage key that a recovery or verification has just derived and works with. */
export interface StagedSecretStorageKey {
  key: Uint8Array<ArrayBuffer>;
  /** The same key as the recovery code that people see. */
  keyString: string;
}

let stagedKey: StagedSecretStorageKey | undefined;

export function getStagedSecretStorageKey(): StagedSecretStorageKey | undefined {
  return stagedKey;
}

/** Whoever stages a key takes it away again at the end, also after a failure. */
export function setStagedSecretStorageKey(staged: StagedSecretStorageKey | undefined): void {
  stagedKey = staged;
}
