import { create } from "zustand";

interface ProfileSheetState {
  asked: { roomId: string; userId: string } | null;
  open(roomId: string, userId: string): void;
  clear(): void;
}

/** A bubble asks for its sender's profile here; the chat view shows it and clears the request. */
export const useProfileSheetStore = create<ProfileSheetState>()((set) => ({
  asked: null,
  open: (roomId, userId) => set({ asked: { roomId, userId } }),
  clear: () => set({ asked: null }),
}));
