import { detectFileKind } from "../../../model/files/fileKinds.ts";
import { viewFileOfMessage } from "../../../model/files/fileViewerStore.ts";
import type { ReferencedMessage } from "./referencedMessage.ts";

/** Shows a file in the viewer, where that can show it, and anything else in the chat. */
export function openSavedGoalItem(
  roomId: string,
  eventId: string,
  message: ReferencedMessage | undefined,
  onJump: (eventId: string) => void,
): void {
  const file = message?.file;
  if (file?.url && detectFileKind(file.body, file.info.mimetype)) {
    viewFileOfMessage({ roomId, eventId, sender: message?.sender ?? "", timestamp: message?.ts ?? 0 }, file);
  } else {
    onJump(eventId);
  }
}
