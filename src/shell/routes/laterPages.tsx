/*
 * Wraps pages in `laterView` with a dynamic import each, so that their modules load when first
 * asked for and not with the routes. A loader picks one named export out of its module, so
 * renaming a page means changing it here too. `usePagePreloads` asks for a few of them ahead of
 * time.
 */
import { useEffect } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { laterView } from "../../app/ui/laterView.tsx";
import { LaterChat } from "../../chat/page/ChatsPage.tsx";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";

export const SetupScreen = laterView(
  async () => (await import("../../security/SecureSessionSetupScreen.tsx")).SecureSessionSetupScreen,
);

export const AgentsPage = laterView(async () => (await import("../../agents/home/AgentsPage.tsx")).AgentsPage);
export const AgentsSidebar = laterView(async () => (await import("../../agents/home/AgentsSidebar.tsx")).AgentsSidebar);
export const ConnectAgentPage = laterView(
  async () => (await import("../../agents/connect/ConnectAgentPage.tsx")).ConnectAgentPage,
);
export const AgentPage = laterView(async () => (await import("../../agents/profile/AgentPage.tsx")).AgentPage);

export const NewTeamPage = laterView(
  async () => (await import("../../agents/teams/wizard/NewTeamPage.tsx")).NewTeamPage,
);

export const TeamPage = laterView(async () => (await import("../../agents/teams/page/TeamPage.tsx")).TeamPage);
export const EditTeamPage = laterView(
  async () => (await import("../../agents/teams/edit/EditTeamPage.tsx")).EditTeamPage,
);

const FIRST_CLICKS = [LaterChat, AgentsPage, AgentsSidebar];

/** Gets ready for the first click, once the start has nothing more urgent to do. */
export function usePagePreloads(): void {
  const built = useRoomsStore((state) => state.built);
  const updating = useSessionStore((state) => state.syncUpdating);
  useEffect(() => {
    // Both flags are dependencies, so the effect runs again when either changes. A sync update
    // that begins before the timer fires cancels it through the cleanup; the preloads are then
    // planned anew.
    if (!built || updating) return undefined;
    const timer = setTimeout(() => FIRST_CLICKS.forEach((page) => page.preload()));
    return () => clearTimeout(timer);
  }, [built, updating]);
}
