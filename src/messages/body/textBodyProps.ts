import type { MentionMember } from "../../model/messages/mentions/mentions.ts";
import type { EventRef } from "../text/eventRefs.ts";

/** What a text needs around it to be drawn, plain or formatted. */
export interface TextBodyProps {
  members: readonly MentionMember[];
  references: readonly EventRef[];
  roomId: string;
  inThread: boolean;
  /** It is made of emoji only. */
  large: boolean;
}
