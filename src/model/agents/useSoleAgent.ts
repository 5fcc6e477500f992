import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useFromAgentMarks } from "./agentMarks.ts";
import { getSoleAgentMember } from "./getSoleAgentMember.ts";

/** The agent that the user is alone with in a room. The view draws again when a mark changes that. */
export function useSoleAgent(roomId: string): string | undefined {
  // Rows of the kept chat list are drawn before the client has its rooms.
  useSessionStore((state) => state.cryptoReady);
  return useFromAgentMarks(() => {
    const client = getClient();
    return getSoleAgentMember(client?.getRoom(roomId), client?.getUserId());
  });
}
