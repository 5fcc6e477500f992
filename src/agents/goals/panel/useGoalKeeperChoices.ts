import { KnownMembership, type RoomMember } from "matrix-js-sdk";
import { useMemo } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { useFromAgentMarks } from "../../../model/agents/agentMarks.ts";
import { guessIdentity } from "../../../model/agents/guessIdentity.ts";
import { nameInRoom } from "../../../model/people/nameInRoom.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import { translate } from "../../../text/translate.ts";

/** Somebody who can keep a goal's Brief. */
interface KeeperChoice {
  userId: string;
  name: string;
  /** As the choice shows them. */
  label: string;
}

interface KeeperChoices {
  choices: readonly KeeperChoice[];
  /** Who keeps it unless the user says otherwise. */
  preferred: string;
}

/** The room's agents, of whom the one who wrote last is preferred; without any, the user. A new message changes nothing. */
export function useGoalKeeperChoices(roomId: string): KeeperChoices {
  const me = useSessionStore((state) => state.userId) ?? "";
  // Known only when the client has the room: a chat can be open before that.
  const ownName = useFromMembers(() => nameInRoom(roomId, me));
  const members = useRoomMembers(roomId);
  // One text, so that the answer stays the same until the agents change.
  const agentIds = useFromAgentMarks(() => agentsAmong(members).join(" "));
  return useMemo(() => {
    const own = { userId: me, name: ownName, label: translate("goals.you") };
    return keepersAmong(roomId, agentIds.split(" ").filter(Boolean)) ?? { choices: [own], preferred: me };
  }, [roomId, agentIds, me, ownName]);
}

function agentsAmong(members: readonly RoomMember[]): string[] {
  const me = getClient()?.getUserId();
  const others = members.filter(({ userId, membership }) => userId !== me && membership === KnownMembership.Join);
  return others.filter(({ userId, name }) => guessIdentity(userId, name).kind === "agent").map(({ userId }) => userId);
}

function keepersAmong(roomId: string, agentIds: readonly string[]): KeeperChoices | undefined {
  const room = getClient()?.getRoom(roomId);
  const choices = agentIds.map((userId) => {
    const name = nameInRoom(roomId, userId);
    return { userId, name, label: name };
  });
  const [first] = choices;
  if (!room || !first) return undefined;
  const written = room.getLiveTimeline().getEvents();
  const lastWriter = written.findLast((event) => agentIds.includes(event.getSender() ?? ""))?.getSender();
  return { choices, preferred: lastWriter ?? first.userId };
}
