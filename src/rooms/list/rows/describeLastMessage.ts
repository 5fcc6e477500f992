/*
 * Turns a chat's last message into the words and icon of its row. `describeLastMessage` says what
 * was sent and `senderPrefix` who sent it; they are separate so that a row can style the text
 * without the name. Both work on the stored preview alone and need the user's ID to recognise
 * their own messages.
 */
import { FileText, Image, type LucideIcon, Mic, Video } from "lucide-react";
import { cutText } from "../../../app/values/cutText.ts";
import { summarizeCallEvent } from "../../../model/calls/summarizeCallEvent.ts";
import { displayNameOrLocalpart } from "../../../model/people/shortUserId.ts";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { translate } from "../../../text/translate.ts";
import { withDurationLabel } from "../withDurationLabel.ts";

/** A longer name would leave no room for what was said. */
const SENDER_MAX_CHARS = 16;

type PreviewedRoom = Pick<ChatListRoom, "lastMessage" | "isDirect" | "isSelf">;

interface LastMessageLine {
  text: string;
  icon?: LucideIcon;
  missed?: boolean;
}

export function describeLastMessage({ lastMessage }: PreviewedRoom, me: string): LastMessageLine {
  if (!lastMessage) return { text: translate("widgets.preview.noMessages") };
  const { text, fileName, call, sender, timestamp, durationMs } = lastMessage;
  if (call) {
    // Whether the call was the user's own and when it took place are not part of the stored call,
    // so they are added from the message around it.
    const { label, duration, icon, missed } = summarizeCallEvent({ ...call, isOwn: sender === me, timestamp });
    return { text: duration ? `${label} · ${duration}` : label, icon, missed };
  }
  switch (lastMessage.msgtype) {
    case "m.image":
      // The stored text is shown only when there is a file name; without one, a general word
      // stands in.
      return { text: fileName ? text : translate("widgets.preview.photo"), icon: Image };
    case "m.video":
      return { text: fileName ? text : withDurationLabel(translate("widgets.preview.video"), durationMs), icon: Video };
    case "m.audio":
      return { text: fileName ? text : withDurationLabel(translate("widgets.preview.voice"), durationMs), icon: Mic };
    case "m.file":
      // Empty parts drop out before joining: a text and "a.pdf" give both with a dot between,
      // "a.pdf" alone stands by itself, and neither gives the general word.
      return {
        text: [text, fileName].filter(Boolean).join(" · ") || translate("widgets.preview.file"),
        icon: FileText,
      };
    default:
      return { text };
  }
}

/** Who wrote the last message, where the chat's name doesn't say it. */
export function senderPrefix({ lastMessage, isDirect, isSelf }: PreviewedRoom, me: string): string {
  // The order of these checks matters: notes to self get no prefix even though the user wrote
  // them, while in a direct chat the user's own messages still get one.
  if (!lastMessage?.sender || isSelf) return "";
  if (lastMessage.sender === me) return translate("chats.list.youSaid");
  if (isDirect) return "";
  const name = displayNameOrLocalpart(lastMessage.sender, lastMessage.senderName);
  // The ellipsis counts towards the limit: a name of 22 characters keeps 15 and gets "…", 16 in
  // all. `trimEnd` avoids a space before it when the cut falls between two words.
  const short = name.length > SENDER_MAX_CHARS ? `${cutText(name, SENDER_MAX_CHARS - 1).trimEnd()}…` : name;
  return translate("chats.list.senderSaid", { name: short });
}
