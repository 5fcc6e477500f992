import { signOut } from "../../app/session/ending/endSession.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { changeSetup } from "./setupStore.ts";

/** Replaces the current page by this path, inside the app. */
type Navigate = (path: string, options: { replace: true }) => void;

const SETUP_PATH = "/login/setup";
const NAVIGATION_WAIT_MS = 500;

function endSetup(): void {
  const session = useSessionStore.getState();
  changeSetup({ readyToLeave: false });
  session.setLoginSetupActive(false);
  session.setShowFirstTimeSetup(false);
}

export function goToChats(navigate: Navigate): void {
  endSetup();
  navigate("/chats", { replace: true });
  setTimeout(() => {
    if (location.pathname === SETUP_PATH) location.replace("/chats");
  }, NAVIGATION_WAIT_MS);
}

/**
 * Opens the chats without the history. An account that has no backup yet gets one at the next start, unless another device
 * has its identity.
 */
export function skipSetup(): void {
  const { backupStatus, setNeedsFirstTimeSetup } = useSessionStore.getState();
  if (backupStatus.hasBackup) setNeedsFirstTimeSetup(false);
  endSetup();
  location.replace("/chats");
}

export async function signOutFromSetup(navigate: Navigate): Promise<void> {
  try {
    await signOut({ keepBackupCode: true });
  } catch (error) {
    console.error("[SecureSession] Sign-out failed:", error);
  }
  useSessionStore.getState().setLoginSetupActive(false);
  navigate("/login", { replace: true });
}
