import { skipToken } from "@tanstack/react-query";
import type { RoomMember } from "matrix-js-sdk";
import { CryptoEvent } from "matrix-js-sdk/lib/crypto-api/index.js";
import { useEffect } from "react";
import { answers, useAnswer } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getAgentMark, useFromAgentMarks } from "../../model/agents/agentMarks.ts";
import { useRoomMembers } from "../../model/people/useRoomMembers.ts";

/** Each member costs a question to the directory. */
const MOST_MEMBERS = 50;

/**
 * An agent of an encrypted room that has no device. Messages are encrypted for the devices there are when they are
 * written, so it can't read them later either.
 */
export function useUnconnectedAgent(roomId: string): RoomMember | undefined {
  const cryptoReady = useSessionStore((state) => state.cryptoReady);
  const members = useRoomMembers(roomId);
  // As one text, which stays the same while nothing changes here.
  const agents = useFromAgentMarks(() => (members.length > MOST_MEMBERS ? "" : idsOfAgents(members)));
  const asks = cryptoReady && agents && getClient()?.getRoom(roomId)?.hasEncryptionStateEvent();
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

const idsOfAgents = (members: readonly RoomMember[]): string =>
  members
    .map(({ userId }) => userId)
    .filter((userId) => getAgentMark(userId)?.agent)
    .join(" ");

/** Those without a device. The question is kept for good: made beside the members, it would hold them and their client. */
const questionAbout = (agents: string) => async (): Promise<string[]> => {
  const userIds = agents.split(" ");
  const devices = await requireClient().getCrypto()?.getUserDeviceInfo(userIds, true);
  return devices ? userIds.filter((userId) => !devices.get(userId)?.size) : [];
};
