import { create } from "zustand";
import { memberNameAndAvatar } from "../../app/client/memberNames.ts";
import type { EncryptedFile } from "../../app/media/attachmentCrypto.ts";
import type { TimelineEvent } from "../messages/timelineEvent.ts";
import type { MediaContent } from "./readMediaContent.ts";

export interface ViewerFile {
  roomId: string;
  eventId?: string;
  /** The media URI, of an encrypted file that of its ciphertext. Empty for a file that isn't sent yet. */
  url: string;
  name: string;
  mimeType?: string;
  size?: number;
  encryptedFile?: EncryptedFile;
  /** As it is shown. */
  sender?: string;
  timestamp?: number;
  /** The file itself, while it isn't sent yet. */
  blob?: Blob;
}

interface FileViewerState {
  file: ViewerFile | null;
  wide: boolean;
  open(file: ViewerFile): void;
  close(): void;
  setWide(wide: boolean): void;
}

export const useFileViewerStore = create<FileViewerState>()((set) => ({
  file: null,
  wide: false,
  open: (file) => set({ file }),
  close: () => set({ file: null, wide: false }),
  setWide: (wide) => set({ wide }),
}));

export type FileMessage = Pick<TimelineEvent, "roomId" | "eventId" | "sender" | "timestamp">;

export function viewFileOfMessage({ roomId, eventId, sender, timestamp }: FileMessage, media: MediaContent): void {
  const { url, body: name, encryptedFile, info } = media;
  useFileViewerStore.getState().open({
    roomId,
    eventId,
    url,
    name,
    mimeType: info.mimetype,
    size: info.size,
    encryptedFile,
    sender: memberNameAndAvatar(sender, roomId).name,
    timestamp,
  });
}
