import { create } from "zustand";

/** What the connection pill shows; nothing while all is well. */
export type ConnectionStatus = "offline" | "reconnecting" | "online" | null;

interface ConnectionStatusState {
  status: ConnectionStatus;
  /** Another tab runs the client, and this one waits for its user: nothing new comes here. */
  paused: boolean;
  setStatus(status: ConnectionStatus): void;
}

export const useConnectionStatusStore = create<ConnectionStatusState>()((set) => ({
  status: null,
  paused: false,
  setStatus: (status) => set({ status }),
}));
