import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { startTeamChatOpener } from "../direct/teamChat.ts";
import { startMembershipAutomations } from "./membershipAutomations.ts";

/** What the app does about the user's rooms without being asked, while there is a client. */
export function useMembershipAutomations(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  const client = clientReady ? getClient() : undefined;
  useEffect(() => client && startMembershipAutomations(client), [client]);
  useEffect(() => client && startTeamChatOpener(client), [client]);
}
