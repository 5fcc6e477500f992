import { ChatTimeline } from "./ChatTimeline.tsx";
import { ThreadTimeline } from "./ThreadTimeline.tsx";
import type { TimelineProps } from "./timelineProps.ts";

/** The rows of a chat or of a thread. */
export function Timeline(props: TimelineProps) {
  const List = props.isThreadContext ? ThreadTimeline : ChatTimeline;
  return <List key={props.roomId} {...props} />;
}
