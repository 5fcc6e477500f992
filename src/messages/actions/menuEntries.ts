import {
  Copy,
  Flag,
  Forward,
  type LucideIcon,
  MessageSquareReply,
  Pencil,
  Pin,
  PinOff,
  Reply,
  Trash,
} from "lucide-react";
import { maySaveToGoal } from "../../agents/goals/saving/maySaveToGoal.ts";
import { isGoalRootContent } from "../../model/goals/goalContent.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { TextKey } from "../../text/catalogue.ts";
import { isMediaWithoutUpload } from "../body/shownMediaKind.ts";
import type { MessageHandlers } from "../bubble/bubbleProps.ts";
import { isUnsent, mayPinIn } from "./offeredActions.ts";

export interface MenuEntry {
  icon: LucideIcon;
  label: TextKey;
  run: () => void;
  danger?: boolean;
  /** It may fail, or has more to ask. */
  closesItself?: boolean;
}

export interface MessageFacts {
  row: TimelineEvent;
  own: boolean;
  isPinned: boolean;
  handlers: MessageHandlers;
}

/** What the row does itself, without the chat around it. */
interface OwnActions {
  copy: () => void;
  forward: () => void;
  saveToGoal: () => void;
  askToDelete: () => void;
}

const entry = (icon: LucideIcon, label: TextKey, run: () => void): MenuEntry => ({ icon, label, run });
const ownEntry: typeof entry = (...parts) => ({ ...entry(...parts), closesItself: true });

/** The ways to answer a message, which the toolbar shows as well. */
export function replyEntries({ row, handlers: { onReply, onThread } }: MessageFacts): MenuEntry[] {
  return [
    onReply && entry(Reply, "widgets.message.reply", () => onReply(row)),
    // A thread can be read where nothing can be answered: its badge opens it.
    onReply && onThread && entry(MessageSquareReply, "widgets.message.replyInThread", () => onThread(row)),
  ].filter((offered) => offered !== undefined);
}

export function furtherEntries({ row, own, isPinned, handlers }: MessageFacts, actions: OwnActions): MenuEntry[] {
  const { onPin, onEdit, onDelete } = handlers;
  const entries = [ownEntry(Copy, "widgets.message.copy", actions.copy)];
  if (onPin && mayPinIn(row.roomId)) {
    const toggle = () => onPin(row.roomId, row.eventId);
    entries.push(isPinned ? entry(PinOff, "widgets.message.unpin", toggle) : entry(Pin, "widgets.message.pin", toggle));
  }
  if (!isMediaWithoutUpload(row)) entries.push(ownEntry(Forward, "widgets.message.forward", actions.forward));
  // A goal's card shows its title and its description, which no edit of the words changes.
  const hasWords = (readContent(row.content).msgtype ?? "m.text") === "m.text" && !isGoalRootContent(row.content);
  if (own && onEdit && hasWords) {
    entries.push(entry(Pencil, "widgets.message.edit", () => onEdit(row)));
  }
  if (maySaveToGoal(row)) entries.push(ownEntry(Flag, "widgets.message.saveToGoal", actions.saveToGoal));
  if (own && onDelete) {
    const label = isUnsent(row) ? "widgets.message.delete" : "widgets.message.deleteForEveryone";
    entries.push({ ...ownEntry(Trash, label, actions.askToDelete), danger: true });
  }
  return entries;
}
