import { useEffect, useMemo, useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import { deletedRow, isDeletedRow } from "../../model/messages/deletedRow.ts";
import { findRow } from "../../model/messages/roomTimelines.ts";
import { useMessage } from "../../model/messages/followMessage.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import { getEditDraft, getReplyDraft, onDraftElsewhere, saveReplyDraft } from "../../model/unsent/drafts.ts";

interface Target {
  replyTo?: TimelineEvent;
  editing?: TimelineEvent;
  /** Each goes up when the composer is to act: on a reply, and to take the focus. */
  replyRequest: number;
  focusRequest: number;
}

export interface ComposerTarget extends Target {
  /** What a send changes. Words for a message that was deleted meanwhile go out as a new one. */
  edited?: TimelineEvent;
  reply(row: TimelineEvent): void;
  edit(row: TimelineEvent): void;
  cancelReply(): void;
  cancelEdit(): void;
}

/** The message that a composer answers or edits, never both. It is kept with the composer's draft. */
export function useComposerTarget(draftId: string): ComposerTarget {
  const userId = useSessionStore((state) => state.userId);
  const [target, setTarget] = useState<Target>(() => ({
    ...keptTarget(userId, draftId),
    replyRequest: 0,
    focusRequest: 0,
  }));
  useEffect(() => {
    if (!userId) return undefined;
    return onDraftElsewhere(userId, draftId, () => setTarget((old) => ({ ...old, ...keptTarget(userId, draftId) })));
  }, [userId, draftId]);

  const replyTo = useCurrentRow(target.replyTo);
  useEffect(() => {
    if (userId) saveReplyDraft(userId, draftId, replyTo);
  }, [userId, draftId, replyTo]);

  // Its words are no longer for anybody: not for this device, and not for a quote.
  const chosen = target.editing ?? replyTo;
  const message = useMessage(chosen?.roomId ?? "", chosen?.eventId ?? "");
  if (message?.state === "deleted" && chosen && !isDeletedRow(chosen)) {
    setTarget((old) => ({
      ...old,
      replyTo: old.replyTo && deletedRow(old.replyTo),
      editing: old.editing && deletedRow(old.editing),
    }));
  }

  const actions = useMemo(
    () => ({
      reply: (replyTo: TimelineEvent) =>
        setTarget((old) => ({ replyTo, replyRequest: old.replyRequest + 1, focusRequest: old.focusRequest + 1 })),
      edit(editing: TimelineEvent) {
        if (!isServerEventId(editing.eventId)) return;
        setTarget((old) => ({ editing, replyRequest: old.replyRequest, focusRequest: old.focusRequest + 1 }));
      },
      cancelReply: () => setTarget((old) => (old.replyTo ? { ...old, replyTo: undefined } : old)),
      cancelEdit: () => setTarget((old) => (old.editing ? { ...old, editing: undefined } : old)),
    }),
    [],
  );
  return useMemo(() => {
    const edited = target.editing && !isDeletedRow(target.editing) ? target.editing : undefined;
    return { ...target, ...actions, replyTo, edited };
  }, [target, actions, replyTo]);
}

const keptTarget = (userId: string | null, draftId: string): Pick<Target, "replyTo" | "editing"> => ({
  replyTo: userId ? getReplyDraft(userId, draftId) : undefined,
  editing: userId ? getEditDraft(userId, draftId) : undefined,
});

/** It may say something else by now: words that an edit took back are for nobody to see. */
function useCurrentRow(chosen: TimelineEvent | undefined): TimelineEvent | undefined {
  const current = useTimelineStore(() => chosen && findRow(chosen.roomId, chosen.eventId));
  return chosen && isDeletedRow(chosen) ? chosen : (current ?? chosen);
}
