import { create } from "zustand";

interface MessageFocusState {
  /** `request` tells two jumps to the same message apart. */
  target: { roomId: string; eventId: string; request: number } | null;
  focus(roomId: string, eventId: string): void;
  /** A newer request stays. */
  done(request: number): void;
}

let requests = 0;

/** The message that a list of rows is asked to scroll to and mark. */
export const useMessageFocusStore = create<MessageFocusState>()((set) => ({
  target: null,
  focus(roomId, eventId) {
    requests += 1;
    set({ target: { roomId, eventId, request: requests } });
  },
  done: (request) => set((state) => (state.target?.request === request ? { target: null } : state)),
}));
