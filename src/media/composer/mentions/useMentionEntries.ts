import { type Room, RoomStateEvent } from "matrix-js-sdk";
import { useEffect, useMemo, useSyncExternalStore } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { filterMentionCandidates, listMentionCandidates, type MentionCandidate } from "./mentionCandidates.ts";

/** Loading the members of a room fires an event for each. */
const BURST_MS = 50;

const NOBODY: MentionCandidate[] = [];

/** The list is made when it is first read, and anew after the members have changed. */
function followCandidates(room: Room | undefined) {
  let candidates: MentionCandidate[] | undefined;
  return {
    read: () => (candidates ??= room ? listMentionCandidates(room.getMembers(), room.myUserId) : NOBODY),
    subscribe(changed: () => void) {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const afterBurst = () => {
        timer ??= setTimeout(() => {
          timer = undefined;
          candidates = undefined;
          changed();
        }, BURST_MS);
      };
      room?.on(RoomStateEvent.Members, afterBurst).on(RoomStateEvent.NewMember, afterBurst);
      return () => {
        clearTimeout(timer);
        room?.off(RoomStateEvent.Members, afterBurst).off(RoomStateEvent.NewMember, afterBurst);
      };
    },
  };
}

/** Who can be meant by what is typed behind an at sign. Costs nothing while no mention is being typed. */
export function useMentionEntries(roomId: string, typed: string | undefined): MentionCandidate[] {
  const room = getClient()?.getRoom(roomId) ?? undefined;
  const open = typed !== undefined;
  const followed = useMemo(() => followCandidates(room), [room]);
  const candidates = useSyncExternalStore(followed.subscribe, () => (open ? followed.read() : NOBODY));

  useEffect(() => {
    // Without an answer the list goes on with the members known so far.
    if (open) room?.loadMembersIfNeeded().catch(() => {});
  }, [room, open]);

  return useMemo(
    () => (typed === undefined ? NOBODY : filterMentionCandidates(candidates, typed, candidates.length > 1)),
    [candidates, typed],
  );
}
