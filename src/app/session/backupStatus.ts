/** State of the server's key backup, as this device sees it. Always replaced whole. */
export interface BackupStatus {
  hasBackup: boolean;
  /** This device holds the backup's private key. */
  isTrusted: boolean;
  needsSetup: boolean;
  /** Set once the server has answered; until then nothing may be concluded from this record. */
  checked?: boolean;
  version?: string;
}

export const DEFAULT_BACKUP_STATUS: BackupStatus = { hasBackup: false, isTrusted: false, needsSetup: false };
