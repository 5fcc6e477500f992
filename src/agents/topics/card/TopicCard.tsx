/*
 * Sets a message's own content into a topic's card, between a band with the title and a last row
 * that depends on the place. Inside the thread that row has the controls for status and owner;
 * elsewhere it has a chip that only shows the status, and a button to the thread if the caller can
 * open it. One nameOf, bound to the room, serves the band, the chip and the controls.
 */
import type { ReactNode } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { formatMessageTime } from "../../../app/values/timeText.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { nameInRoom } from "../../../model/people/nameInRoom.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { useThreadInfo } from "../../../model/threads/useThreadInfo.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { translate } from "../../../text/translate.ts";
import { TopicOwnerPicker } from "../sheets/TopicOwnerPicker.tsx";
import { TopicStatusButton } from "../sheets/TopicStatusButton.tsx";
import { TopicStatusChip } from "../TopicStatusChip.tsx";
import { TopicBand } from "./TopicBand.tsx";

interface TopicCardProps {
  row: TimelineEvent;
  topic: TopicRecord;
  /**
   * Decides alone whether the band says "you": the sender isn't compared with the signed-in user
   * here.
   */
  own: boolean;
  inThread: boolean;
  /**
   * Without it there is no button; in the thread it goes unused.
   */
  onOpen?: () => void;
  /** What the message itself says. */
  children: ReactNode;
}

/** What the bubble of a topic's first message shows. */
export function TopicCard({ row, topic, own, inThread, onOpen, children }: TopicCardProps) {
  const { roomId, sender, timestamp } = row;
  const me = useSessionStore((state) => state.userId);
  const nameOf = (userId: string) => nameInRoom(roomId, userId);
  // Joined into one string, the names compare equal until one of them changes, which a new array
  // never would. Somebody who isn't set stands in as an empty ID.
  useFromMembers(() => [sender, topic.needs ?? "", topic.owner ?? ""].map(nameOf).join("\n"));
  return (
    <>
      <TopicBand
        status={topic.status}
        who={own ? translate("widgets.message.you") : nameOf(sender)}
        time={formatMessageTime(timestamp)}
      />
      <div className="inside">
        <h4 data-testid="topic-heading">{topic.title}</h4>
        {children}
        {inThread ? (
          <div className="end wrapped">
            <TopicStatusButton {...{ roomId, topic, me, nameOf }} />
            <TopicOwnerPicker {...{ roomId, topic, nameOf }} />
          </div>
        ) : (
          <div className="end">
            <TopicStatusChip topic={topic} me={me} nameOf={nameOf} compact />
            {onOpen && <OpenTopic roomId={roomId} rootId={topic.rootId} onOpen={onOpen} />}
          </div>
        )}
      </div>
    </>
  );
}

/**
 * A component of its own, so that the hook for the thread runs only where the button is shown.
 * Without replies the button has a plain text, with 3 it names the count.
 */
function OpenTopic({ roomId, rootId, onOpen }: { roomId: string; rootId: string; onOpen: () => void }) {
  const { replyCount: count } = useThreadInfo(roomId, rootId);
  return (
    <button type="button" onClick={onOpen} data-testid="button-open-topic-thread">
      {count > 0 ? translate("widgets.message.topicReplies", { count }) : translate("widgets.message.open")}
    </button>
  );
}
