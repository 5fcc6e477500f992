import { useEffect, useMemo, useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { getEditDraft, getReplyDraft, saveEditDraft, saveReplyDraft } from "../../model/unsent/drafts.ts";

interface Target {
  replyTo?: TimelineEvent;
  editing?: TimelineEvent;
  /** Each goes up when the composer is to act: on a reply, and to take the focus. */
  replyRequest: number;
  focusRequest: number;
}

export interface ComposerTarget extends Target {
  reply(row: TimelineEvent): void;
  edit(row: TimelineEvent): void;
  cancelReply(): void;
  cancelEdit(): void;
}

/** The message that a composer answers or edits, never both. With a room's ID, the one answered survives a reload. */
export function useComposerTarget(replyDraftRoomId?: string): ComposerTarget {
  const userId = useSessionStore((state) => state.userId);
  const [target, setTarget] = useState<Target>(() => ({
    replyTo: userId && replyDraftRoomId ? getReplyDraft(userId, replyDraftRoomId) : undefined,
    editing: userId && replyDraftRoomId ? getEditDraft(userId, replyDraftRoomId) : undefined,
    replyRequest: 0,
    focusRequest: 0,
  }));

  useEffect(() => {
    // The composer has it now.
    if (userId && replyDraftRoomId) saveEditDraft(userId, replyDraftRoomId, undefined);
  }, [userId, replyDraftRoomId]);

  useEffect(() => {
    if (userId && replyDraftRoomId) saveReplyDraft(userId, replyDraftRoomId, target.replyTo);
  }, [userId, replyDraftRoomId, target.replyTo]);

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
  return useMemo(() => ({ ...target, ...actions }), [target, actions]);
}
