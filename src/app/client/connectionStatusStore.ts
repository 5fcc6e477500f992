import { create } from "zustand";

/** What the connection pill shows; nothing while all is well. */
export type ConnectionStatus = "offline" | "reconnecting" | "online" | null;

interface ConnectionStatusState {
  status: ConnectionStatus;
  setStatus(status: ConnectionStatus): void;
}

export const useConnectionStatusStore = create<ConnectionStatusState>()((set) => ({
  status: null,
  setStatus: (status) => set({ status }),
}));
