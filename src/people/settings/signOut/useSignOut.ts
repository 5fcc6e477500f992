/*
 * Runs a sign-out for the settings and clears the shared `loggingOut` flag before it goes to the
 * login page, even when `signOut` throws.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { signOut } from "../../../app/session/ending/endSession.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";

/** `leaving`: a sign-out is running, from here or from elsewhere. */
export function useSignOut(): { leaving: boolean; leave: () => Promise<void> } {
  const navigate = useNavigate();
  const [started, setStarted] = useState(false);
  const loggingOut = useSessionStore((state) => state.loggingOut);

  async function leave(): Promise<void> {
    // Read from the store at call time, because the value from the last render could let a second
    // click through.
    const { loggingOut: running, setLoggingOut } = useSessionStore.getState();
    if (running) return;
    setStarted(true);
    setLoggingOut(true);
    try {
      await signOut();
    } catch (error) {
      console.error("[Settings] Sign out failed:", error);
    }
    setLoggingOut(false);
    void navigate("/login");
  }

  return { leaving: started || loggingOut, leave };
}
