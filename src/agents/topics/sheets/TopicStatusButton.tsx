/*
 * Draws a topic's compact status chip as a button, and mounts the status sheet beside it while a
 * local flag is set. The sheet gets the topic together with its root, and its onClose clears the
 * flag again.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { translate } from "../../../text/translate.ts";
import { TopicStatusChip } from "../TopicStatusChip.tsx";
import { TopicStatusSheet } from "./TopicStatusSheet.tsx";

interface TopicStatusButtonProps {
  roomId: string;
  topic: TopicRecord;
  me: string | null;
  nameOf: (userId: string) => string;
}

/** A topic's status, which anybody in the room may change. */
export function TopicStatusButton({ roomId, topic, me, nameOf }: TopicStatusButtonProps) {
  // The sheet exists only while this is true, so each opening mounts a new one and no component
  // state carries over from the last.
  const [open, setOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        className="changeable"
        title={translate("widgets.message.changeStatus")}
        aria-haspopup="dialog"
        onClick={() => setOpen(true)}
        data-testid="button-topic-status"
      >
        <TopicStatusChip topic={topic} me={me} nameOf={nameOf} compact />
        <ChevronDown className="icon s14" aria-hidden />
      </button>
      {open && <TopicStatusSheet roomId={roomId} rootId={topic.rootId} topic={topic} onClose={() => setOpen(false)} />}
    </>
  );
}
