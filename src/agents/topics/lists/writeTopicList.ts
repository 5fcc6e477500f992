import { type MatrixClient, MatrixError, type Room } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { sendOrCancel } from "../../../app/client/sending/pendingEvents.ts";
import { oneAfterAnother } from "../../../app/waiting/oneAfterAnother.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { fetchTopicList } from "./fetchTopicList.ts";
import {
  buildTopicIndexContent,
  buildTopicListContent,
  mergeTopicLists,
  normaliseTopicForList,
  readTopicListEventId,
  TOPIC_INDEX_EVENT_TYPE,
  TOPIC_LIST_EVENT_TYPE,
} from "./topicList.ts";

const TOPIC_LIST_UNREADABLE_MESSAGE = "your topic list in this room can't be read here yet";
const TOPIC_LIST_FORBIDDEN_MESSAGE = "this room doesn't let members keep a topic list yet";

interface WrittenList {
  /** Of the member's index. The sync may bring it only after the next write. */
  indexId: string;
  topics: readonly TopicRecord[];
}

/** What this page wrote last, by member and room. It stands in for a list that can't be read back. */
const writtenTopicLists = new Map<string, WrittenList>();
const inTurn = oneAfterAnother();

const ownIndexOf = (room: Room) => room.currentState.getStateEvents(TOPIC_INDEX_EVENT_TYPE, room.myUserId);

/** Adds topics to the user's list in a room. Never fails: the answer is why it didn't work, or nothing. */
async function queueTopicListWrite(
  client: MatrixClient,
  room: Room,
  entries: readonly TopicRecord[],
): Promise<string | undefined> {
  const me = client.getUserId();
  if (!me) return "not signed in";
  if (entries.length === 0) return undefined;
  const key = `${me} ${room.roomId}`;
  return await inTurn(key, () => writeTopicList(client, room, entries, key));
}

async function writeTopicList(
  client: MatrixClient,
  room: Room,
  entries: readonly TopicRecord[],
  key: string,
): Promise<string | undefined> {
  const { roomId, myUserId: me } = room;
  try {
    const index = ownIndexOf(room);
    const listEventId = readTopicListEventId(index?.getContent());
    const written = writtenTopicLists.get(key);
    const listed = listEventId ? await fetchTopicList(client, roomId, listEventId) : [];
    if (!listed && !written) return TOPIC_LIST_UNREADABLE_MESSAGE;

    const indexId =
      index?.getId() ??
      written?.indexId ??
      (await client.sendStateEvent(roomId, TOPIC_INDEX_EVENT_TYPE, buildTopicIndexContent(null), me)).event_id;
    const content = buildTopicListContent(mergeTopicLists(listed ?? [], written?.topics ?? []), ...entries);
    const newListId = await sendOrCancel(client, roomId, (txnId) => {
      const relation = { rel_type: "m.replace", event_id: indexId } as const;
      return client.sendEvent(roomId, TOPIC_LIST_EVENT_TYPE, { ...content, "m.relates_to": relation }, txnId);
    });
    await client.sendStateEvent(roomId, TOPIC_INDEX_EVENT_TYPE, buildTopicIndexContent(newListId), me);
    writtenTopicLists.set(key, { indexId, topics: content.topics });
    return undefined;
  } catch (error) {
    if (error instanceof MatrixError && error.errcode === "M_FORBIDDEN") return TOPIC_LIST_FORBIDDEN_MESSAGE;
    return error instanceof Error ? error.message : String(error);
  }
}

/** After the user has started or changed a topic by the event. Nobody waits for it: the change itself has gone out. */
export function updateMyTopicList(
  roomId: string,
  eventId: string,
  build: (me: string, at: number) => TopicRecord | null,
): void {
  const client = getClient();
  const room = client?.getRoom(roomId);
  const me = client?.getUserId();
  if (!client || !room || !me) return;
  const entry = build(me, room.findEventById(eventId)?.getTs() ?? Date.now());
  if (!entry) return;
  void queueTopicListWrite(client, room, [entry]).then((reason) => {
    if (reason) console.warn("[topics] not in your topic list:", reason);
  });
}

/** A first list for a member who changed topics before there were any lists. */
export async function seedMyTopicList(
  client: MatrixClient,
  room: Room,
  topics: Iterable<TopicRecord>,
): Promise<string | undefined> {
  const me = client.getUserId();
  if (!me) return "not signed in";
  if (ownIndexOf(room)) return "already keeps a list";
  const own = [...topics].filter((topic) => topic.by === me).map(normaliseTopicForList);
  return own.length > 0 ? await queueTopicListWrite(client, room, own) : "no topics of yours";
}
