import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { chatPath } from "../app/links/chatPath.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { takePendingDeleteAccount } from "../app/session/signIn/accountMemory.ts";
import { takePendingAdd, takePendingChat } from "../app/session/signIn/pendingLinks.ts";

/** Takes the user where a link wanted to bring them before they signed in, once the set-up is done. */
export function usePendingTargets(): void {
  const loginSetupActive = useSessionStore((state) => state.loginSetupActive);
  const navigate = useNavigate();
  // Only then, not at each later step through the app: one wish would push the other away.
  const followFirst = useEffectEvent(() => {
    const localpart = takePendingAdd();
    const roomId = takePendingChat();
    // Taken even if another leads: it would come up at the next load of the page.
    const wantsDeletion = takePendingDeleteAccount();
    if (localpart) void navigate(`/add/${encodeURIComponent(localpart)}`, { replace: true });
    else if (roomId) void navigate(chatPath(roomId), { replace: true });
    else if (wantsDeletion) void navigate("/settings/delete-account", { replace: true });
  });
  useEffect(() => {
    if (!loginSetupActive) followFirst();
  }, [loginSetupActive]);
}
