import { type MatrixClient, type MatrixEvent, Method, type Room } from "matrix-js-sdk";
import type { RequestStep } from "../../app/client/outgoingSteps.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { ALERT_FIELD, NO_FOLLOWERS, QUIET_FIELD, THREAD_FOR_FIELD } from "../../model/alerts/alertFields.ts";
import { threadRootOfContent } from "../../model/threads/threadReplies.ts";
import { TOPIC_UPDATE_CONTENT_KEY } from "../../model/topics/topicContent.ts";
import { refollowThreadOnReply } from "../threads/changeThreadFollow.ts";
import { threadForTargets } from "../threads/threadFollowers.ts";
import { ALERT_SCAN_MAX_MEMBERS, alertTargets } from "./alertTargets.ts";

const SEND = /^\/rooms\/([^/]+)\/send\/[^/]+\/([^/]+)$/;
/** How far back a message that is on its way is looked for. */
const NEWEST_EVENTS = 50;

/** Each message tells the server whom it concerns, beside what it encrypts. A repeated send is asked anew. */
export const markAlerts: RequestStep =
  (client, pass) =>
  async (...args) => {
    const [method, path, query, body, ...rest] = args;
    const [, roomId, txnId] = (method === Method.Put && isRecord(body) && SEND.exec(path)) || [];
    const room = roomId && client.getRoom(decodeURIComponent(roomId));
    const event = room && txnId && findOutgoingByTxnId(room, decodeURIComponent(txnId));
    if (!event) return await pass(...args);
    const fields = await alertFieldsOf(client, room, event.getContent());
    return await pass(method, path, query, { ...(body as object), ...fields }, ...rest);
  };

/** The event behind a request, which carries its content in the clear. */
function findOutgoingByTxnId(room: Room, txnId: string): MatrixEvent | undefined {
  const newest = room.getLiveTimeline().getEvents().slice(-NEWEST_EVENTS);
  return [...room.getPendingEvents(), ...newest].find((event) => event.getTxnId() === txnId);
}

/** What the server is told in the clear beside a message. */
export async function alertFieldsOf(
  client: MatrixClient,
  room: Room,
  content: Readonly<Record<string, unknown>>,
): Promise<Record<string, string>> {
  const fields: Record<string, string> = {};
  const rootId = threadRootOfContent(content);
  // An encrypted message has brought them along. Without them, somebody may be missing from the fields, no more.
  if (rootId || (content.body && room.getJoinedMemberCount() <= ALERT_SCAN_MAX_MEMBERS)) {
    await room.loadMembersIfNeeded().catch(() => false);
  }
  const targets = alertTargets(room, content, client.getSafeUserId());
  if (targets.length > 0) fields[ALERT_FIELD] = targets.join(" ");
  if (content[TOPIC_UPDATE_CONTENT_KEY]) fields[QUIET_FIELD] = "1";
  const followers = threadForTargets(client, room, content);
  if (rootId) refollowThreadOnReply(client, rootId);
  if (followers) fields[THREAD_FOR_FIELD] = followers.join(" ") || NO_FOLLOWERS;
  return fields;
}
