import type { TimelineEvent } from "./timelineEvent.ts";

/** What is left of a row whose message was deleted, where something still refers to it. */
export const deletedRow = (row: TimelineEvent): TimelineEvent => ({ ...row, content: {}, editedContent: undefined });

export const isDeletedRow = ({ content }: TimelineEvent): boolean => Object.keys(content).length === 0;
