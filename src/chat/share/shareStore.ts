import { create } from "zustand";
import { clearPendingShare, keepReadShare } from "./pendingShare.ts";

/** What another app shared into this one. */
export interface SharedContent {
  files: File[];
  text: string;
  /** Names of files that could not be read. */
  unreadable?: string[];
}

interface ShareResult {
  roomId: string;
  /** The chat's name. */
  name: string;
  failed?: boolean;
}

interface ShareState {
  /** Waits for the user to choose a chat. */
  shared: SharedContent | null;
  sentTo: ShareResult | null;
  unreadable: string[] | null;
  receive(content: SharedContent): void;
  clear(): void;
  /** Sending starts. The pending share stays until all of it is kept for the chat. */
  sent(result: ShareResult): void;
  /** Changes the notice or takes it away, and leaves a share alone that has come since. */
  tell(result: ShareResult | null): void;
  /** The user has seen which files were unreadable. */
  read(): void;
}

export const useShareStore = create<ShareState>()((set) => ({
  shared: null,
  sentTo: null,
  unreadable: null,

  receive(content) {
    const hasContent = content.files.length > 0 || content.text.trim() !== "";
    if (hasContent) keepReadShare(content);
    else clearPendingShare();
    set({
      ...(hasContent ? { shared: content, sentTo: null } : { shared: null }),
      unreadable: content.unreadable?.length ? content.unreadable : null,
    });
  },

  clear() {
    clearPendingShare();
    set({ shared: null });
  },

  sent: (sentTo) => set({ shared: null, sentTo }),

  tell: (sentTo) => set({ sentTo }),

  read: () => set({ unreadable: null }),
}));

/** The text that goes with a share: the user's note, then what was shared. */
export function composeSharedText(shared: string, note: string): string {
  return [note.trim(), shared.trim()].filter(Boolean).join("\n");
}
