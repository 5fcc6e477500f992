import { useEffect } from "react";
import { useNavigate } from "react-router";
import { chatPath } from "../app/links/chatPath.ts";
import { takePendingChat } from "../app/session/signIn/pendingLinks.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";

/** Takes the user where a link wanted to bring them before they signed in, once the set-up is done. */
export function usePendingTargets(): void {
  const loginSetupActive = useSessionStore((state) => state.loginSetupActive);
  const navigate = useNavigate();
  useEffect(() => {
    if (loginSetupActive) return;
    const roomId = takePendingChat();
    if (roomId) void navigate(chatPath(roomId), { replace: true });
  }, [loginSetupActive, navigate]);
}
