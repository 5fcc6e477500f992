import { skipToken } from "@tanstack/react-query";
import type { RoomMember } from "matrix-js-sdk";
import { CryptoEvent } from "matrix-js-sdk/lib/crypto-api/index.js";
import { useEffect } from "react";
import { answers, useAnswer } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getAgentMark, getAgentOwner, useFromAgentMarks } from "../../model/agents/agentMarks.ts";
import { useRoomMembers } from "../../model/people/useRoomMembers.ts";

/** Each member costs a question to the directory. */
const MOST_MEMBERS = 50;

/**
 * An agent of an encrypted room that has no device. Messages are encrypted for the devices there are when they are
 * written, so it can't read them later either. In a group only its owner is told: the others write to each other, and can't
 * change it.
 */
export function useUnconnectedAgent(roomId: string): RoomMember | undefined {
  const cryptoReady = useSessionStore((state) => state.cryptoReady);
  const ownUserId = useSessionStore((state) => state.userId);
  const members = useRoomMembers(roomId);
  const room = getClient()?.getRoom(roomId);
  // At first only some of the members are at hand. The server's count knows of all, but comes after each change.
  const isGroup = (room?.membersLoaded() ? members.length : (room?.getInvitedAndJoinedMemberCount() ?? 0)) > 2;
  const concerns = (userId: string) => (isGroup ? getAgentOwner(userId) === ownUserId : getAgentMark(userId)?.agent);
  const ids = members.length > MOST_MEMBERS ? [] : members.map(({ userId }) => userId);
  // As one text, which stays the same while nothing changes here.
  const agents = useFromAgentMarks(() => ids.filter(concerns).join(" "));
  const asks = cryptoReady && agents && room?.hasEncryptionStateEvent();
  const { data: unconnected } = useAnswer({
    queryKey: ["withoutDevice", agents],
    queryFn: asks ? questionAbout(agents) : skipToken,
    staleTime: 0,
  });

  useEffect(() => {
    const client = getClient();
    if (!asks || !client) return undefined;
    const onDevices = (changed: string[]) => {
      if (!agents.split(" ").some((userId) => changed.includes(userId))) return;
      void answers.invalidateQueries({ queryKey: ["withoutDevice", agents] });
    };
    client.on(CryptoEvent.DevicesUpdated, onDevices);
    return () => void client.off(CryptoEvent.DevicesUpdated, onDevices);
  }, [asks, agents]);

  return members.find(({ userId }) => unconnected?.includes(userId));
}

/** Those without a device. The question is kept for good: made beside the members, it would hold them and their client. */
const questionAbout = (agents: string) => async (): Promise<string[]> => {
  const userIds = agents.split(" ");
  const devices = await requireClient().getCrypto()?.getUserDeviceInfo(userIds, true);
  return devices ? userIds.filter((userId) => !devices.get(userId)?.size) : [];
};
