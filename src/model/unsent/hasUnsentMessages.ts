import { readAttachmentNotes } from "./attachmentNotes.ts";
import { readOutbox } from "./outbox.ts";

/** Whether this device holds a text or a file of the user's that the server has not taken yet. */
export const hasUnsentMessages = (userId: string): boolean =>
  readOutbox(userId).size > 0 || readAttachmentNotes(userId).length > 0;
