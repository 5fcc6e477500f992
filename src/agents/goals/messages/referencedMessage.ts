import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { decryptWithEdit, toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { isDate } from "../../../app/values/isDate.ts";
import { type MediaContent, readMediaContent } from "../../../model/files/readMediaContent.ts";
import { getDecryptionState } from "../../../model/messages/content/decryptionState.ts";
import { type MessageContent, readContent } from "../../../model/messages/content/readContent.ts";
import { bodyWithoutFallback } from "../../../model/messages/content/replyFallback.ts";
import { translate } from "../../../text/translate.ts";
import { attachmentKindOf } from "./attachmentKind.ts";

/** What a goal shows of a message that it speaks of. */
export interface ReferencedMessage {
  sender: string;
  ts: number;
  body: string;
  /** Under its own name. */
  file?: MediaContent;
  /** Why there is nothing to show. What is unknown could not be fetched. */
  missing?: "deleted" | "unreadable" | "unknown";
}

const UNKNOWN: ReferencedMessage = { sender: "", ts: 0, body: "", missing: "unknown" };

const cache = new Map<string, ReferencedMessage>();
const keyOf = (roomId: string, eventId: string) => `${roomId}|${eventId}`;

export function peekReferencedMessage(roomId: string, eventId: string): ReferencedMessage | undefined {
  return cache.get(keyOf(roomId, eventId));
}

/** Never fails. What can't be shown now is asked for again the next time. */
export async function loadReferencedMessage(
  roomId: string,
  eventId: string,
  fresh = false,
): Promise<ReferencedMessage> {
  const key = keyOf(roomId, eventId);
  const known = fresh ? undefined : cache.get(key);
  if (known) return known;
  const message = await fetchReferencedMessage(roomId, eventId);
  if (message.missing === "unreadable" || message.missing === "unknown") cache.delete(key);
  else cache.set(key, message);
  return message;
}

async function fetchReferencedMessage(roomId: string, eventId: string): Promise<ReferencedMessage> {
  const client = getClient();
  if (!client?.getRoom(roomId)) return UNKNOWN;
  try {
    return describe(await findOrFetch(client, roomId, eventId));
  } catch {
    // The page around it says that the message can't be shown.
    return UNKNOWN;
  }
}

async function findOrFetch(client: MatrixClient, roomId: string, eventId: string): Promise<MatrixEvent> {
  const event = client.getRoom(roomId)?.findEventById(eventId);
  if (!event) return await toClearEvent(client, roomId, await client.fetchRoomEvent(roomId, eventId));
  if (!event.isRedacted()) await decryptWithEdit(client, event);
  return event;
}

function describe(event: MatrixEvent): ReferencedMessage {
  const content = readContent(event.getContent());
  const time = event.getTs();
  const from = { sender: event.getSender() ?? "", ts: isDate(time) ? time : 0 };
  if (event.isRedacted()) return { ...from, body: "", missing: "deleted" };
  if (getDecryptionState(event).decryptionError) return { ...from, body: "", missing: "unreadable" };
  return { ...from, body: bodyWithoutFallback(content), ...(attachmentKindOf(content) && { file: fileOf(content) }) };
}

function fileOf(content: MessageContent): MediaContent {
  return { ...readMediaContent(content), body: content.filename || content.body || translate("shared.previews.file") };
}
