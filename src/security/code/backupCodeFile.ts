/*
 * Hands the backup code to the user as a plain text file.
 */
import { saveFile } from "../../app/native/saveFile.ts";
import { BACKUP_CODE_FILE_NAME } from "./backupCodeNames.ts";

export async function saveBackupCodeFile(text: string): Promise<void> {
  await saveFile(new Blob([text], { type: "text/plain" }), BACKUP_CODE_FILE_NAME, "text/plain");
}
