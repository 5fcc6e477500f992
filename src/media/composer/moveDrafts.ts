import { useSessionStore } from "../../app/session/sessionStore.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { threadKey } from "../../model/messages/timelineEvent.ts";
import { getEditDraft, saveEditDraft, saveReplyDraft } from "../../model/unsent/drafts.ts";
import { listUnsentIds } from "../../model/unsent/unsentRecords.ts";
import { moveRecording } from "../voice/voiceRecorders.ts";
import { trayOf } from "./attach/trayStore.ts";
import { appendToDraft, takeDraft } from "./text/appendToDraft.ts";
import { editableText } from "./text/editableText.ts";

const KINDS = ["wyndlark_drafts", "wyndlark_draft_edits", "wyndlark_waiting_files", "wyndlark_recordings"] as const;

/** A second run would find the files still there that the first is moving. */
const inTurn = oneAfterAnother();

function draftIds(): string[] {
  const userId = useSessionStore.getState().userId ?? "";
  return [...new Set(listUnsentIds(userId, ...KINDS))];
}

/** Of the chat's own box, or that of one of its threads. */
const roomOf = (draftId: string): string => draftId.split(threadKey("", ""))[0] ?? draftId;

/** The rooms in whose boxes something waits. */
export const roomsWithDrafts = (): Set<string> => new Set(draftIds().map(roomOf));

/**
 * For a chat that another takes the place of: the words, files and recordings that wait in its boxes go on waiting in the
 * other's. What they answered or belonged to isn't there.
 */
export function moveDrafts(fromRoomId: string, toRoomId: string): Promise<void> {
  return inTurn(fromRoomId, async () => {
    for (const draftId of draftIds()) if (roomOf(draftId) === fromRoomId) await moveDraft(draftId, toRoomId);
  });
}

async function moveDraft(draftId: string, toRoomId: string): Promise<void> {
  const userId = useSessionStore.getState().userId ?? "";
  const edited = getEditDraft(userId, draftId);
  for (const { text, ...marks } of [takeDraft(userId, draftId), ...(edited ? [editableText(edited)] : [])]) {
    if (text) appendToDraft(userId, toRoomId, text, marks);
  }
  saveEditDraft(userId, draftId, undefined);
  saveReplyDraft(userId, draftId, undefined);

  const tray = trayOf(userId, draftId);
  await tray.takeUp();
  // What the device doesn't give back stays until another time.
  const files = tray.store.getState().files.filter(({ standIn }) => !standIn);
  await trayOf(userId, toRoomId).add(files.map(({ file }) => file));
  tray.remove(files);
  await moveRecording(userId, draftId, toRoomId);
}
