/*
 * Draws a chip with a topic's status, worded from the point of view of the user who looks at it.
 * The label is worked out once, and serves as the visible text and as the tooltip.
 */
import { Check } from "lucide-react";
import { classNames } from "../../app/ui/classNames.ts";
import type { TopicRecord } from "../../model/topics/foldTopic.ts";
import { translate } from "../../text/translate.ts";

interface TopicStatusChipProps {
  /**
   * Just these two fields, so that a change line, which has no whole record, can show a chip too.
   */
  topic: Pick<TopicRecord, "status" | "needs">;
  me: string | null;
  nameOf: (userId: string) => string;
  compact?: boolean;
}

/** Looked up once: a list can hold hundreds. */
const LABELS = {
  open: translate("widgets.topics.status.open"),
  working: translate("widgets.topics.status.working"),
  done: translate("widgets.topics.status.done"),
  needsYou: translate("widgets.topics.status.needsYou"),
};

/** Where a topic stands, and whom it needs. */
export function TopicStatusChip({ topic, me, nameOf, compact = false }: TopicStatusChipProps) {
  const { status } = topic;
  const label = topicStatusLabel(topic, me, nameOf);
  return (
    <span
      className={classNames("chip-status", status, compact && "compact")}
      title={label}
      data-testid="topic-status"
      data-status={status}
    >
      {status === "done" && <Check className="icon s12" aria-hidden />}
      <span className="cut">{label}</span>
    </span>
  );
}

function topicStatusLabel(
  { status, needs = "" }: TopicStatusChipProps["topic"],
  me: string | null,
  nameOf: (userId: string) => string,
): string {
  if (status !== "needs") return LABELS[status];
  return needs === me ? LABELS.needsYou : translate("widgets.topics.status.needs", { name: nameOf(needs) });
}
