/** The name under which password managers keep the backup code: saved and looked up under the same one. */
export const BACKUP_CODE_ENTRY_NAME = "Wyndlark chat backup";

export const BACKUP_CODE_FILE_NAME = "wyndlark-backup-code.txt";

/** Where what belongs to a user's backup code lies in local storage. */
export const backupCodeKeys = (userId: string) => ({
  code: `wyndlark.backup_code.${userId}`,
  firstMessage: `wyndlark.first_message.${userId}`,
  offerSnoozed: `wyndlark.backup_offer_later.${userId}`,
});
