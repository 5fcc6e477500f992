/*
 * Draws one saved message as a card outside the chat: a bare placeholder until the message is
 * known, then a button with its text and facts beside a menu of the entries passed in.
 * SavedItemBubble looks the message up and hands it to KnownItem, which keeps whether the text is
 * unfolded. A press goes one of two ways: a file is opened through openSavedGoalItem, anything
 * else toggles the text if there is more of it to show.
 */
import { useRef, useState } from "react";
import { useOverflows } from "../../../../app/ui/useOverflows.ts";
import { formatRowTime } from "../../../../app/values/formatRowTime.ts";
import { FileTypeBadge } from "../../../../model/files/FileTypeBadge.tsx";
import { useMember } from "../../../../model/people/roomMembers.ts";
import { MemberFace } from "../../../../model/people/Sender.tsx";
import { translate } from "../../../../text/translate.ts";
import { formatKilobytes } from "../../messages/formatKilobytes.ts";
import { firstLineOf } from "../../messages/messageLabel.ts";
import { openSavedGoalItem } from "../../messages/openSavedGoalItem.ts";
import { type ReferencedMessage, useReferencedMessage } from "../../messages/referencedMessage.ts";
import { type SavedItemEntry, SavedItemMenu } from "./SavedItemMenu.tsx";

interface SavedItemBubbleProps {
  roomId: string;
  eventId: string;
  /** How many versions it replaced. */
  earlier?: number;
  onJump: (eventId: string) => void;
  menu: readonly SavedItemEntry[];
  testId?: string;
}

/** A message outside its chat: a file opens, a text unfolds. */
export function SavedItemBubble(props: SavedItemBubbleProps) {
  const { roomId, eventId, testId = "saved-bubble" } = props;
  const message = useReferencedMessage(roomId, eventId);
  // The hooks that need a message live in KnownItem, so returning early here doesn't change the
  // order of hooks between renders.
  if (!message) return <div className="saved-bubble loading" data-testid={testId} />;
  return <KnownItem {...props} testId={testId} message={message} />;
}

function KnownItem(props: SavedItemBubbleProps & { message: ReferencedMessage }) {
  const { roomId, eventId, earlier = 0, onJump, menu, testId, message } = props;
  const [open, setOpen] = useState(false);
  const words = useRef<HTMLSpanElement>(null);
  const isCut = useOverflows(words, open);
  const { file, missing, body } = message;
  const label = labelOf(message);
  const text = body.trim();
  // A file or a missing message never unfolds. A text does if it has a line break, even when its
  // first line fits: "Hi\nthere" is labelled by its first line, so the rest would otherwise stay
  // hidden.
  const more = !file && !missing && (text.includes("\n") || isCut);
  // Joined with `more`, so that a message deleted while it is unfolded falls back to its label.
  const expanded = more && open;

  return (
    <div className="saved-bubble" data-testid={testId}>
      <button
        type="button"
        aria-expanded={more ? expanded : undefined}
        onClick={() => (file ? openSavedGoalItem(roomId, eventId, message, onJump) : setOpen(more && !open))}
      >
        {file ? (
          <FileTypeBadge name={file.body} />
        ) : (
          <span data-testid="saved-avatar">
            <MemberFace roomId={roomId} userId={message.sender} size={32} />
          </span>
        )}
        <span className="words">
          <span
            ref={words}
            className={missing ? "faint" : expanded ? "whole" : "line-clamp-2"}
            data-testid="saved-text"
          >
            {expanded ? text : label}
          </span>
          <small>
            <MessageFacts roomId={roomId} message={message} />
            {earlier > 0 && (
              <>
                {" · "}
                <b>{translate("goals.saved.earlier", { count: earlier })}</b>
              </>
            )}
          </small>
          {more && (
            <span className={open ? "less" : "sr-only"}>
              {translate(open ? "goals.saved.showLess" : "goals.saved.showMore")}
            </span>
          )}
        </span>
      </button>
      <SavedItemMenu items={menu} />
    </div>
  );
}

function labelOf({ missing, file, body }: ReferencedMessage): string {
  // Checked before file and body, so the notice wins over whatever content the message still
  // carries. Any reason other than "deleted" reads as unavailable.
  if (missing) return translate(missing === "deleted" ? "goals.saved.deleted" : "goals.saved.unavailable");
  return file?.body ?? firstLineOf(body);
}

function MessageFacts({ roomId, message }: { roomId: string; message: ReferencedMessage }) {
  const { sender, ts, file } = message;
  const { name } = useMember(roomId, sender);
  // Empty parts are dropped before joining, so no separator is left dangling: with a sender and a
  // time but no file there are two parts and one dot. A size of 0 is left out too.
  return [sender && name, ts ? formatRowTime(ts) : "", file?.info.size && formatKilobytes(file.info.size)]
    .filter(Boolean)
    .join(" · ");
}
