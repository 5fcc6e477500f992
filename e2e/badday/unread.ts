import type { Page } from "@playwright/test";
import { Direction, type IContent, MAIN_ROOM_TIMELINE, MatrixEvent, ReceiptType, RoomEvent } from "matrix-js-sdk";
import { ALERT_FIELD } from "../../src/model/alerts/alertFields.ts";
import { THREAD_READ_PREFIX, THREADS_READ } from "../../src/model/threads/unread/threadReadMarks.ts";
import { expect } from "../harness/journey.ts";
import type { Peer } from "../harness/peer.ts";
import { badgeOf, rowOf } from "../list/chatList.ts";

const LIMIT_MS = 40_000;

/** The chat list must say of a group what the rules give. On the page, its chat isn't open. */
export async function expectUnread(name: string, page: Page, reader: Peer, roomId: string): Promise<void> {
  await expect(async () => {
    const [count = "0"] = await badgeOf(page, roomId).allTextContents();
    const isMarked = await rowOf(page, roomId).getByTestId("chat-mentions-you").isVisible();
    expect(describe(count, isMarked), `unread on ${name}`).toBe(await countUnread(reader, roomId));
  }).toPass({ timeout: LIMIT_MS });
}

/** Whoever writes in a chat has read it, and their client says so. Of the threads it says nothing. */
export function readWhereTheyWrite({ client, userId }: Peer, roomId: string): void {
  client.on(RoomEvent.Timeline, (event) => {
    if (event.getRoomId() !== roomId || event.getSender() !== userId || event.isState()) return;
    if (event.isRedaction() || event.getWireContent()["m.relates_to"]?.rel_type) return;
    const isSent = client.sendReceipt(event, ReceiptType.Read, { thread_id: MAIN_ROOM_TIMELINE });
    // The next one makes up for a failure.
    isSent.catch(() => undefined);
  });
}

/** As the app does: without that, the server counts no notices, such as a topic that is handed to somebody. */
export function tellWhomItConcerns(peer: Peer): void {
  peer.tellBeside = (room, content) => {
    const isNamed = (userId: string) => userId !== peer.userId && JSON.stringify(content).includes(userId);
    const named = room.getJoinedMembers().flatMap(({ userId }) => (isNamed(userId) ? userId : []));
    return content["m.new_content"] || named.length === 0 ? {} : { [ALERT_FIELD]: named.join(" ") };
  };
}

const describe = (count: string, isMarked: boolean) => `${count}${isMarked ? ", @ you" : ""}`;

/** By all that was ever said, and by what another device of the reader knows of their marks. */
async function countUnread({ client, userId: me }: Peer, roomId: string): Promise<string> {
  const room = client.getRoom(roomId);
  const events = await allEvents(client, roomId);
  const messages = events.flatMap((event, place) => readMessage(event, place, events, me));
  const markOf = (type: string): IContent => room?.getAccountData(type)?.getContent() ?? {};

  const receipts = [ReceiptType.Read, ReceiptType.ReadPrivate].map(
    (type) => room?.getReadReceiptForUserId(me, true, type)?.eventId,
  );
  const wrote = messages.findLast(({ sender, rootId, change }) => sender === me && !rootId && !change);
  const readTo = Math.max(
    wrote?.place ?? 0,
    events.findLastIndex((event) => receipts.includes(event.getId())),
  );
  const since = markOf(THREADS_READ).since ?? events[readTo]?.getTs();

  const mentionsMe = ({ content: { "m.mentions": declared, body } }: Message): boolean =>
    declared ? declared.user_ids?.includes(me) === true : String(body).includes(me);
  const isUnread = (message: Message): boolean => {
    const { sender, rootId, change } = message;
    if (sender === me || client.isUserIgnored(sender)) return false;
    if (!rootId) return message.place > readTo && !change;
    if (message.ts <= Math.max(since, markOf(THREAD_READ_PREFIX + rootId).ts ?? 0)) return false;
    const root = messages.find(({ id }) => id === rootId);
    // With its first message, what became of a topic is gone.
    const replies = messages.filter((reply) => reply.rootId === rootId && (root || !reply.topicUpdate));
    const topic = Object.assign(
      { owner: root?.sender, ...root?.content["com.wyndlark.topic"] },
      ...replies.map((reply) => reply.topicUpdate),
    );
    const { owner, needs } = message.content["com.wyndlark.topic_update"] ?? {};
    if (change && !(root && [owner, needs].includes(me))) return false;
    if (root && topic.title && topic.status === "done") return mentionsMe(message);
    // A thread stays its first writer's though they have deleted what it began with.
    const isMine = events.find((event) => event.getId() === rootId)?.getSender() === me || (root && topic.owner === me);
    return (
      message.alertsMe ||
      isMine ||
      [...(root ? [root] : []), ...replies].some((one) => one.sender === me || mentionsMe(one))
    );
  };
  const unread = messages.filter(isUnread);
  return describe(unread.length > 99 ? "99+" : String(unread.length), unread.some(mentionsMe));
}

interface Message {
  id: string;
  sender: string;
  ts: number;
  /** Among all events. */
  place: number;
  rootId?: string;
  /** By what its sender has told the server. */
  alertsMe: boolean;
  /** It only says what becomes of a topic, a goal or a request. */
  change: boolean;
  /** As last edited, unless it is a change: an edit makes no news of that. */
  content: IContent;
  /** As last edited. */
  topicUpdate?: { title?: string; owner?: string; needs?: string; status?: string };
}

function readMessage(event: MatrixEvent, place: number, events: readonly MatrixEvent[], me: string): Message[] {
  if (event.getType() !== "m.room.message" || event.isRedacted() || event.isRelation("m.replace")) return [];
  const [id, sender] = [event.getId() ?? "", event.getSender() ?? ""];
  const isEdit = (other: MatrixEvent) =>
    other.isRelation("m.replace") && other.getRelation()?.event_id === id && other.getSender() === sender;
  const edit = events.findLast((other) => !other.isRedacted() && isEdit(other));
  const content: IContent = edit?.getContent()["m.new_content"] ?? event.getContent();
  const relation: IContent = event.getWireContent()["m.relates_to"] ?? {};
  const rootId =
    relation.rel_type === "m.thread" && typeof relation.event_id === "string" ? relation.event_id : undefined;
  const change = Object.keys(event.getContent()).some((key) =>
    /^com\.wyndlark\.(response|topic_update|goal\.)/.test(key),
  );
  return [
    {
      id,
      sender,
      ts: event.getTs(),
      place,
      rootId,
      alertsMe: String(event.getWireContent()[ALERT_FIELD]).includes(me),
      change,
      content: change ? event.getContent() : content,
      topicUpdate: content["com.wyndlark.topic_update"],
    },
  ];
}

/** The oldest first. */
async function allEvents(client: Peer["client"], roomId: string): Promise<MatrixEvent[]> {
  const events: MatrixEvent[] = [];
  for (let from: string | null | undefined = null; from !== undefined;) {
    const page = await client.createMessagesRequest(roomId, from, 1000, Direction.Backward);
    events.unshift(...page.chunk.map((raw) => new MatrixEvent(raw)).toReversed());
    from = page.end;
  }
  await Promise.all(events.map((event) => client.decryptEventIfNeeded(event)));
  return events;
}
