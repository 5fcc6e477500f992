import { create } from "zustand";
import { usePasswordCheckStore } from "../../app/session/passwordCheck/passwordCheckStore.ts";

/** Whether the account gets a new backup code just now. Only the client that has begun with that can finish it. */
export const useCodeChangeStore = create(() => ({ underWay: false }));

/** The user may take for ever over the account's password: another tab doesn't wait for that. */
export const isChangingCode = (): boolean =>
  useCodeChangeStore.getState().underWay && !usePasswordCheckStore.getState().pendingRequest;
