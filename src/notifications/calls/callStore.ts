import type { MatrixCall } from "matrix-js-sdk";
import { create } from "zustand";
import { Calls } from "../../app/native/plugins.ts";
import { isAndroid } from "../../app/platform.ts";
import { leaveCall } from "./signals/leaveCall.ts";

export type CallState = "idle" | "ringing" | "dialing" | "connecting" | "connected" | "ended";

export interface ActiveCall {
  call: MatrixCall;
  roomId: string;
  type: "voice" | "video";
  direction: "incoming" | "outgoing";
  state: CallState;
  /** The other party, when one can be found in the room. */
  remoteUserId?: string;
  remoteName?: string;
  remoteAvatarUrl?: string;
  /** When the call first connected. */
  startTime?: number;
  /** Shown after the end. */
  endMessage?: string;
}

interface CallStoreState {
  activeCall: ActiveCall | null;
  /** Another call never takes the place of one that is under way: hanging up would no longer be possible. */
  setActiveCall(call: ActiveCall | null): void;
  updateCallState(state: CallState): void;
  endWithMessage(message: string): void;
  /** Hangs up, for the other side too. */
  endCall(): void;
}

export const isCallUnderWay = ({ state }: ActiveCall): boolean =>
  state === "dialing" || state === "connecting" || state === "connected";

/** The one voice or video call of the page. */
export const useCallStore = create<CallStoreState>()((set, get) => {
  const change = (changes: Partial<ActiveCall>) =>
    set((state) => (state.activeCall ? { activeCall: { ...state.activeCall, ...changes } } : state));

  return {
    activeCall: null,

    setActiveCall: (next) =>
      set((state) => {
        const running = state.activeCall;
        const interrupts = next && running && next.call !== running.call && isCallUnderWay(running);
        return interrupts ? state : { activeCall: next };
      }),

    updateCallState(state) {
      const startTime = get().activeCall?.startTime;
      change(state === "connected" && startTime === undefined ? { state, startTime: Date.now() } : { state });
    },

    endWithMessage: (endMessage) => change({ state: "ended", endMessage }),

    endCall() {
      const { activeCall } = get();
      try {
        if (activeCall) leaveCall(activeCall.call);
      } catch (error) {
        console.error("Failed to hangup call:", error);
      }
      set({ activeCall: null });
    },
  };
});

export const isActiveCall = (call: MatrixCall): boolean => useCallStore.getState().activeCall?.call === call;

export function isInCall(): boolean {
  const { activeCall } = useCallStore.getState();
  return activeCall !== null && isCallUnderWay(activeCall);
}

/** For the end of a session. What only rings may still be answered on another device. */
export function endRunningCall(): void {
  if (isInCall()) useCallStore.getState().endCall();
}

/** Ends what the phone's own call screen knows of the account. */
export function clearNativeCallSession(): void {
  if (isAndroid()) Calls.clearSession().catch(() => undefined);
}
