/*
 * Turns one event into the words and details that a row of the chat list shows. Decryption
 * failures and call invites are answered first and never reach the reading of content. Anything
 * else is a card if one of its versions parses as one, otherwise a text with details of its file.
 * Where the words depend on the time, staleAt goes back with them, and previewOf has the room
 * touched again at that moment.
 */
import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { cutText } from "../../../app/values/cutText.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { type AgentRequest, parseAgentRequest } from "../../../model/cards/agentRequest.ts";
import { describeRequestCard, effectiveRequestState } from "../../../model/cards/describeCard.ts";
import { mediaKindOf } from "../../../model/files/mediaKind.ts";
import { plainPreview } from "../../../model/messages/content/getMessagePreviewText.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { textAndFileName, wordsWithFile } from "../../../model/messages/content/wordsWithFile.ts";
import type { RoomPreview } from "../../../model/rooms/chatListRoom.ts";
import { translate } from "../../../text/translate.ts";
import { isEdit } from "./pickPreviewEvent.ts";
import { summarizeCall } from "./summarizeCall.ts";
import { KEY_WAIT_MS, PREVIEW_WAITING_TEXT, undecryptableText } from "./undecryptableText.ts";

const DETAIL_MAX_CHARS = 100;

interface PreviewWords extends Pick<RoomPreview, "text" | "msgtype" | "fileName" | "durationMs" | "call"> {
  /** From when the same event reads differently. */
  staleAt?: number;
}

/** What the chat list says of an event; `events` are those around it. A field of the wrong type counts as absent. */
export function describePreviewEvent(event: MatrixEvent, events: readonly MatrixEvent[], now: number): PreviewWords {
  if (event.isDecryptionFailure()) {
    const text = undecryptableText(event, now);
    // Only the waiting text changes with time alone, so only it gets a moment to be read again.
    return { text, staleAt: text === PREVIEW_WAITING_TEXT ? event.getTs() + KEY_WAIT_MS : undefined };
  }
  if (event.getType() === EventType.CallInvite) {
    return { text: translate("shared.previews.call"), call: summarizeCall(event, events) };
  }

  const original = readContent(event.getOriginalContent());
  // An edit that stands in for its message carries the new content itself.
  const edited = newContentOf(isEdit(event) ? event : event.replacingEvent());
  // The first version that parses wins: the applied edit, then one not yet applied, then the
  // original. An edit without a valid card thus leaves the original card showing.
  const request = [edited, newContentOf(findPreviewEdit(event, events)), original].map(parseAgentRequest).find(Boolean);
  if (request) return describeCard(request, now);

  // Fields of the edit win, and those it lacks stay as they were.
  const content = { ...original, ...readContent(edited) };
  const words = wordsWithFile(content);
  return {
    text: plainPreview(words || textAndFileName(content)),
    msgtype: mediaKindOf(content) ?? content.msgtype?.slice(0, DETAIL_MAX_CHARS),
    fileName: words ? cutText(content.filename ?? "", DETAIL_MAX_CHARS) : undefined,
    durationMs: durationOf(content.info) ?? durationOf(content["org.matrix.msc1767.audio"]),
  };
}

function describeCard(request: AgentRequest, now: number): PreviewWords {
  const waits = effectiveRequestState(request, now) === "waiting";
  // A card that expires at 9000 and still waits at 5000 gets staleAt 9000; an answered one gets
  // none.
  return { text: describeRequestCard(request, now), staleAt: waits ? request.expires_at : undefined };
}

/** The client applies an edit a little after it has come. */
function findPreviewEdit(event: MatrixEvent, events: readonly MatrixEvent[]): MatrixEvent | undefined {
  // The sender must match, or anybody in the room could reword another's card.
  return events.findLast(
    (other) => isEdit(other) && other.relationEventId === event.getId() && other.getSender() === event.getSender(),
  );
}

function newContentOf(edit: MatrixEvent | null | undefined): Record<string, unknown> | undefined {
  const content: unknown = edit?.getOriginalContent()["m.new_content"];
  return isRecord(content) ? content : undefined;
}

function durationOf(details: unknown): number | undefined {
  // A duration of "1" counts as absent, so the caller falls through to the audio details.
  return isRecord(details) && typeof details.duration === "number" ? details.duration : undefined;
}
