/*
 * Turns a message event into the title, body, icon and answers of an alert. The content is read
 * once and takes one of two ways: a request card that asks the user gets its own title and perhaps
 * answer buttons, anything else becomes a few words under the name of the chat or the sender. Both
 * ways share the icon and the room's id, which also serves as the tag, so a chat's newer alert
 * takes the place of its older one.
 */
import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { getRoomMemberName } from "../../app/client/memberNames.ts";
import { mxcToAuthenticatedUrl } from "../../app/media/mxcToAuthenticatedUrl.ts";
import { type AgentRequest, parseAgentRequest } from "../../model/cards/agentRequest.ts";
import { effectiveRequestState } from "../../model/cards/describeCard.ts";
import { quickAnswerActions } from "../../model/cards/quickAnswers.ts";
import { mediaKindOf } from "../../model/files/mediaKind.ts";
import { getMessagePreviewText, plainPreview } from "../../model/messages/content/getMessagePreviewText.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import { wordsWithFile } from "../../model/messages/content/wordsWithFile.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import type { LocalAlert } from "./showNotification.ts";

const ICON_SIZE = 96;

const SENT = {
  "m.image": "shared.notifications.sentImage",
  "m.video": "shared.notifications.sentVideo",
  "m.audio": "shared.notifications.sentAudio",
  "m.file": "shared.notifications.sentFile",
  "m.voice": "shared.notifications.sentVoice",
} as const;

const KINDS = {
  approval: "shared.requests.approvalNeeded",
  choice: "shared.requests.chooseOne",
  question: "shared.requests.question",
} as const;

/** What an arriving message says outside the app. */
export function composeAlert(client: MatrixClient, room: Room, event: MatrixEvent, me: string): LocalAlert {
  const senderId = event.getSender() ?? "";
  const name = getRoomMemberName(room.roomId, senderId) || translate("shared.notifications.someone");
  const avatar = room.getMember(senderId)?.getMxcAvatarUrl();
  const icon = avatar && mxcToAuthenticatedUrl(avatar, client.getHomeserverUrl(), ICON_SIZE, ICON_SIZE);
  const content = readContent(event.getContent());
  const card = parseAgentRequest(content);
  // A card that asks only other people is told like an ordinary message.
  return {
    ...(card?.asks.includes(me) ? describeCard(card, name) : describeMessage(room, content, name)),
    icon: icon || undefined,
    tag: room.roomId,
    roomId: room.roomId,
    eventId: event.getId(),
  };
}

function describeMessage(room: Room, content: Readonly<Record<string, unknown>>, name: string) {
  const body = messageText(content);
  // In a direct chat the title already names the sender, so the body is the text alone. A room
  // that the store doesn't know is treated as a group.
  if (useRoomsStore.getState().getRoom(room.roomId)?.isDirect) return { title: name, body };
  return {
    title: room.name || translate("shared.notifications.newMessageTitle"),
    body: translate("shared.notifications.fromSender", { name, body }),
  };
}

/** A message in a few words: what it says, or what was sent. */
export function messageText(content: Readonly<Record<string, unknown>>): string {
  const msgtype = mediaKindOf(content) ?? content.msgtype;
  const words = wordsWithFile(content);
  if (words) return plainPreview(words);
  // The sender chooses `msgtype`, and `hasOwn` keeps a value like `toString` from matching what
  // `SENT` inherits. Words come first: an `m.image` gets here only when it has none.
  if (typeof msgtype === "string" && Object.hasOwn(SENT, msgtype)) return translate(SENT[msgtype as keyof typeof SENT]);
  // What couldn't be decrypted gets the general words, as does a message whose preview is blank.
  const text = msgtype === "m.bad.encrypted" ? "" : getMessagePreviewText(content).trim();
  return text || translate("shared.notifications.newMessage");
}

function describeCard(card: AgentRequest, name: string) {
  // Judged at the moment of the alert: a request that no longer waits is still shown, but without
  // buttons.
  const waits = effectiveRequestState(card, Date.now()) === "waiting";
  return {
    title: translate("shared.requests.alertTitle", { name, kind: translate(KINDS[card.kind]) }),
    body: card.title,
    actions: waits ? quickAnswerActions(card).map(inUserLanguage) : undefined,
  };
}

/**
 * Only the label is translated. `answer` has to stay as it is, because `phoneSide.ts` parses it
 * again after the tap.
 */
function inUserLanguage({ title, answer }: { title: string; answer: string }) {
  return { answer, title: answer === "allow" || answer === "deny" ? translate(`shared.requests.${answer}`) : title };
}
