import { useEffect } from "react";
import { useNavigate } from "react-router";
import { chatPath } from "../app/links/chatPath.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { takePendingDeleteAccount } from "../app/session/signIn/accountMemory.ts";
import { takePendingAdd, takePendingChat } from "../app/session/signIn/pendingLinks.ts";

/** Takes the user where a link wanted to bring them before they signed in, once the set-up is done. */
export function usePendingTargets(): void {
  const loginSetupActive = useSessionStore((state) => state.loginSetupActive);
  const navigate = useNavigate();
  useEffect(() => {
    if (loginSetupActive) return;
    const localpart = takePendingAdd();
    const roomId = takePendingChat();
    if (localpart) void navigate(`/add/${encodeURIComponent(localpart)}`, { replace: true });
    else if (roomId) void navigate(chatPath(roomId), { replace: true });
    else if (takePendingDeleteAccount()) void navigate("/settings/delete-account", { replace: true });
  }, [loginSetupActive, navigate]);
}
