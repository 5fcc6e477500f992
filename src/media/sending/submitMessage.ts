import type { MatrixClient } from "matrix-js-sdk";
import { findRemoteIdForTxn } from "../../app/client/events/eventLookups.ts";
import { hearsNews } from "../../app/client/hearsNews.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { sanitizeOutgoingHtml } from "../../app/markup/sanitize.ts";
import { cutText } from "../../app/values/cutText.ts";
import { normalizeTextMimeType } from "../../model/files/fileKinds.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import type { MessageContent } from "../../model/messages/content/readContent.ts";
import { copiedTextOf } from "../../model/messages/content/shownText.ts";
import { editContent, textContent, threadContent } from "../../model/messages/content/textContent.ts";
import { isDeletedRow } from "../../model/messages/deletedRow.ts";
import { findRow } from "../../model/messages/roomTimelines.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { BATCH_CONTENT_KEY, batchMarkers } from "../../model/unsent/batch.ts";
import type { ComposedMessage, VoiceRecording } from "../../model/unsent/composed.ts";
import { exceedsKnownUploadLimit } from "../attachments/uploadLimit.ts";
import { fitsOneEvent } from "./content/fitsOneEvent.ts";
import { replyContent } from "./content/replyContent.ts";
import { queueFile, queueText } from "./own/queueOwnMessage.ts";
import { dropEditsOf } from "./own/withdrawOwnMessage.ts";

/** Enough of an edited text for clients that know no edits. */
const SHORT_LENGTH = 500;

interface Place {
  roomId: string;
  /** The root of the thread that it goes into. */
  threadId?: string;
}

interface Submitted extends Place {
  files?: readonly File[];
  text?: ComposedMessage;
  replyTo?: TimelineEvent | null;
  editing?: TimelineEvent | null;
}

/**
 * The press of Send. Every piece has its row and its place in the room's queue at once: the files in turn, then the text.
 * Takes nothing and throws in a tab that has lost the client to another one, and when the edited message is deleted.
 */
export function submitMessage({ roomId, threadId, files = [], text, replyTo, editing }: Submitted): void {
  const client = requireClient();
  if (text && editing && isServerEventId(editing.eventId)) {
    // Nobody would ever see the new words, not even their writer.
    if (isDeleted(client, editing)) throw new Error("The message was deleted while it was edited");
    dropEditsOf(client, roomId, editing.eventId, "refused");
    const edit = editContent(text, editing.eventId);
    // It holds the text twice, and must not fail where the text alone fits.
    const fitting = fits(client, roomId, edit) ? edit : { ...edit, body: `* ${cutText(text.body, SHORT_LENGTH)}…` };
    queueText(client, roomId, fitting, threadId);
    return;
  }

  const taken = files.filter((file) => !exceedsKnownUploadLimit(file));
  const markers = batchMarkers(taken.length + (text ? 1 : 0));
  for (const [index, blob] of taken.entries()) {
    const type = normalizeTextMimeType(blob.name, blob.type);
    queueFile(client, { roomId, threadId, name: blob.name, type, blob, batch: markers[index] });
  }
  if (!text) return;

  const marker = markers.at(-1);
  const content = { ...textContent(text), ...(marker && { [BATCH_CONTENT_KEY]: marker }) };
  queueText(client, roomId, related(client, content, { roomId, threadId }, replyTo ?? undefined));
  if (!threadId) showInChatList(client, roomId, text.body);
}

export function submitVoice(place: Place, { blob, durationMs, waveform }: VoiceRecording): void {
  const client = requireClient();
  const type = blob.type || "audio/ogg";
  const ending = type.includes("webm") ? "webm" : type.includes("mp4") ? "m4a" : "ogg";
  queueFile(client, { ...place, name: `voice-message.${ending}`, type, blob, voice: { durationMs, waveform } });
}

const isDeleted = (client: MatrixClient, row: TimelineEvent): boolean =>
  isDeletedRow(row) || client.getRoom(row.roomId)?.findEventById(row.eventId)?.isRedacted() === true;

function related(client: MatrixClient, content: MessageContent, place: Place, replyTo?: TimelineEvent): MessageContent {
  const { roomId, threadId } = place;
  if (!replyTo) return threadId ? threadContent(content, threadId) : content;
  // It may have been edited, or got its ID, since it was chosen.
  const row = findRow(roomId, replyTo.eventId) ?? replyTo;
  const eventId = isServerEventId(row.eventId)
    ? row.eventId
    : (findRemoteIdForTxn(client, roomId, row.eventId) ?? row.eventId);
  if (threadId) return threadContent(content, threadId, eventId);
  // The message may be deleted before the answer goes out, without anybody here having heard of it.
  if (isDeleted(client, row) || !hearsNews(client)) return replyContent(content, eventId);
  const { text, html } = copiedTextOf(row);
  const quote = { roomId, sender: row.sender, text, safeHtml: html && sanitizeOutgoingHtml(html) };
  const quoting = replyContent(content, eventId, quote);
  // An answer to a long message must not fail for what it answers.
  return fits(client, roomId, quoting) ? quoting : replyContent(content, eventId);
}

const fits = (client: MatrixClient, roomId: string, content: MessageContent): boolean =>
  fitsOneEvent(content, client.getRoom(roomId)?.hasEncryptionStateEvent() !== false);

function showInChatList(client: MatrixClient, roomId: string, text: string): void {
  const timestamp = Date.now();
  const lastMessage = { text, sender: client.getSafeUserId(), timestamp, msgtype: "m.text" };
  useRoomsStore.getState().updateRoom(roomId, { lastActivity: timestamp, lastMessage });
}
