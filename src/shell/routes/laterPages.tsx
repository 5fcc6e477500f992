import { useEffect } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { laterView } from "../../app/ui/laterView.tsx";
import { LaterChat } from "../../chat/page/ChatsPage.tsx";
import { useRoomsStore } from "../../rooms/list/roomsStore.ts";

export const SetupScreen = laterView(
  async () => (await import("../../security/SecureSessionSetupScreen.tsx")).SecureSessionSetupScreen,
);

/** Gets the chat view ready for the first click, once the start has nothing more urgent to do. */
export function useChatViewPreload(): void {
  const built = useRoomsStore((state) => state.built);
  const updating = useSessionStore((state) => state.syncUpdating);
  useEffect(() => {
    if (!built || updating) return undefined;
    const timer = setTimeout(LaterChat.preload);
    return () => clearTimeout(timer);
  }, [built, updating]);
}
