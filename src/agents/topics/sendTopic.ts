import { clientFor } from "../../app/client/sending/clientFor.ts";
import { type EarlierTries, sendMessageOnce } from "../../app/client/sending/sendMessageOnce.ts";
import { threadContent } from "../../model/messages/content/textContent.ts";
import { recordsOf } from "../../model/threads/recordsByRoom.ts";
import { buildTopicStart } from "../../model/topics/topicContent.ts";
import { useTopicsStore } from "../../model/topics/topicsStore.ts";
import { buildTopicUpdate, type TopicUpdate } from "../../model/topics/topicUpdate.ts";
import { applyTopicChange } from "./lists/topicList.ts";
import { updateMyTopicList } from "./lists/writeTopicList.ts";

/* Whatever fails here has not happened, and won't by itself: the user is told, and may try again. */

/** Gives the ID of the new topic's root. */
export async function startTopic(
  roomId: string,
  title: string,
  firstMessage: string,
  tries: EarlierTries,
): Promise<string> {
  const rootId = await sendMessageOnce(await clientFor(roomId), roomId, buildTopicStart(title, firstMessage), tries);
  updateMyTopicList(roomId, rootId, (me, at) => applyTopicChange(undefined, rootId, { title }, me, at));
  return rootId;
}

/** Changes a topic, or makes a thread one by giving it a title. */
export async function changeTopic(
  roomId: string,
  rootId: string,
  change: TopicUpdate,
  tries: EarlierTries = new Map(),
): Promise<void> {
  const client = await clientFor(roomId);
  const room = client.getRoom(roomId);
  const nameOf = (userId: string | undefined) => (userId && room?.getMember(userId)?.name) || undefined;
  const content = buildTopicUpdate(change, { needs: nameOf(change.needs), owner: nameOf(change.owner) });
  const eventId = await sendMessageOnce(client, roomId, threadContent(content, rootId), tries);
  updateMyTopicList(roomId, eventId, (me, at) => {
    const topic = recordsOf(useTopicsStore.getState().byRoom, roomId).get(rootId);
    return applyTopicChange(topic, rootId, change, me, at, room?.findEventById(rootId)?.getSender());
  });
}
