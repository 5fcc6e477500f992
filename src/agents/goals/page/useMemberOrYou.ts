import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { useMember } from "../../../model/people/roomMembers.ts";
import { translate } from "../../../text/translate.ts";

/** A member's name in the room; the signed-in user is "You". */
export function useMemberOrYou(roomId: string, userId: string): string {
  const me = useSessionStore((state) => state.userId);
  const { name } = useMember(roomId, userId);
  return userId === me ? translate("goals.you") : name;
}
