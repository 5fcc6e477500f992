import type { AuthDict } from "matrix-js-sdk";
import { create } from "zustand";
import type { AuthDemand } from "./authDemand.ts";

/** A protected request that waits for the account's password. */
interface PasswordCheckRequest {
  /** The server's latest refusal: its session belongs into the next try. */
  authData: AuthDemand;
  userId: string;
  makeRequest: (auth: AuthDict | null) => Promise<unknown>;
  resolve: () => void;
  reject: (error: unknown) => void;
}

/** The user has closed the question: what waited for it doesn't happen, and nobody need be told of a failure. */
export class PasswordCheckCancelled extends Error {
  constructor() {
    super("User cancelled authentication");
  }
}

interface PasswordCheckState {
  /** The password dialog is open while this is set. */
  pendingRequest: PasswordCheckRequest | null;
  error: string | null;
  /** The password typed at sign-in, in memory only, for the first request that needs it. */
  preProvidedPassword: string | null;

  /** Clears the error. A request that loses its place without having been answered fails as cancelled. */
  setPendingRequest(request: PasswordCheckRequest | null): void;
  setError(error: string | null): void;
  setPreProvidedPassword(password: string | null): void;
}

export const usePasswordCheckStore = create<PasswordCheckState>()((set, get) => ({
  pendingRequest: null,
  error: null,
  preProvidedPassword: null,

  setPendingRequest: (pendingRequest) => {
    const replaced = get().pendingRequest;
    set({ pendingRequest, error: null });
    // Does nothing to a caller that has its answer, or whose request only moved on to a newer refusal.
    if (replaced && replaced.resolve !== pendingRequest?.resolve) {
      replaced.reject(new PasswordCheckCancelled());
    }
  },
  setError: (error) => set({ error }),
  setPreProvidedPassword: (preProvidedPassword) => set({ preProvidedPassword }),
}));

export function cancelPasswordCheck(): void {
  const { pendingRequest, setPendingRequest } = usePasswordCheckStore.getState();
  if (!pendingRequest) return;
  console.info("[UIA] Cancelling UIA request");
  setPendingRequest(null);
}

export function clearPasswordCheckError(): void {
  usePasswordCheckStore.getState().setError(null);
}
