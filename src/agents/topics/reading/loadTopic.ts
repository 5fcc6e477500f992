import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { REQUEST_RESPONSE_CONTENT_KEY } from "../../../model/cards/agentRequest.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { noteAnswers } from "../../../model/threads/shownReplies.ts";
import {
  continueTopic,
  foldTopic,
  isSameTopic,
  topicBefore,
  type TopicRecord,
} from "../../../model/topics/foldTopic.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import type { Thread, WantedEvent } from "../../threads/Thread.ts";
import { type LoadOutcome, ThreadLoads } from "../../threads/ThreadLoads.ts";
import { setTopicLatestEventId } from "./keptTopics.ts";

/** Of threads that can't be read whole: the topic before the replies at hand, and after them. */
const bases = new WeakMap<Thread, { before: TopicRecord; after: TopicRecord }>();

const loads = new ThreadLoads({ toEnd: false, take: takeTopic });

/** Makes a topic what its thread says. It never fails: the store keeps what it has until a later try succeeds. */
export function loadTopic(
  client: MatrixClient,
  room: Room,
  rootId: string,
  wanted?: WantedEvent,
): Promise<LoadOutcome> {
  return loads.load(client, room, rootId, wanted);
}

function takeTopic(room: Room, thread: Thread): void {
  const { roomId } = room;
  const { rootId } = thread;
  if (room.getMyMembership() !== KnownMembership.Join) return;
  // Without it, the next start reads the thread again: the keys may have come by then.
  if (!thread.hasUndecrypted) setTopicLatestEventId(roomId, rootId, thread.newestId);

  const replies = thread.listReplies();
  noteAnswers(roomId, rootId, replies.filter(({ content }) => REQUEST_RESPONSE_CONTENT_KEY in content).length);

  const { byRoom, set } = useTopicsStore.getState();
  const known = recordsOf(byRoom, roomId).get(rootId);
  if (thread.isGone) set(roomId, rootId, null);
  else if (known && !thread.isWhole) set(roomId, rootId, continueFrom(known, thread));
  else set(roomId, rootId, foldTopic(rootId, thread.root, replies));
}

function continueFrom(known: TopicRecord, thread: Thread): TopicRecord {
  const replies = thread.listReplies();
  const basis = bases.get(thread);
  const next = basis && continueTopic(basis.before, replies);
  // Otherwise a member's list has told something that this device can't read.
  const isExplained = next && (isSameTopic(basis.after, known) || isSameTopic(next, known));
  const before = isExplained ? basis.before : topicBefore(known, thread.root, replies);
  const after = continueTopic(before, replies);
  bases.set(thread, { before, after });
  return after;
}
