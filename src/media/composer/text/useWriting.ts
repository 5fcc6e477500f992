import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { isDeletedRow } from "../../../model/messages/deletedRow.ts";
import { findRow } from "../../../model/messages/roomTimelines.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import {
  type DraftRecord,
  getDraft,
  getEditDraft,
  onDraftElsewhere,
  saveDraft,
  saveEditDraft,
} from "../../../model/unsent/drafts.ts";
import { editTargetOf, ownMessagesOf } from "../../sending/own/ownMessages.ts";
import type { MessageComposerProps } from "../composerProps.ts";
import { type MentionCandidate, toMentionCandidate } from "../mentions/mentionCandidates.ts";
import { followDraft } from "./appendToDraft.ts";
import { editableText, withUnfinishedEdit } from "./editableText.ts";
import { TYPING_TIMEOUT_MS, typingNotices } from "./typingNotices.ts";
import { createWriting, selectionIn, type Writing } from "./writing.ts";

/** A composer's text: kept as a draft, told of as typing, and following what its host replies to or edits. */
export function useWriting(
  userId: string,
  props: MessageComposerProps,
  field: RefObject<HTMLTextAreaElement | null>,
): Writing {
  const {
    roomId,
    draftId = roomId,
    keepDraft,
    disabled,
    editingEvent,
    replyTo,
    replyRequest = 0,
    focusRequest,
  } = props;
  const [writing] = useState(() => {
    // A thread's answers begin with no mention of their own.
    const mentioned = draftId === roomId && isGroup(roomId) ? replyTo?.sender : undefined;
    return createWriting(keepDraft ? getDraft(userId, draftId) : undefined, mentioned);
  });

  useLayoutEffect(() => {
    if (!keepDraft) return undefined;
    return writing.store.subscribe(({ draft }, before) => draft !== before.draft && saveDraft(userId, draftId, draft));
  }, [writing, keepDraft, userId, draftId]);

  useLayoutEffect(() => {
    if (!keepDraft) return undefined;
    return followDraft(userId, draftId, (change, focus) => {
      const caret = document.activeElement === field.current ? selectionIn(field.current) : undefined;
      writing.store.setState(({ draft }) => ({ draft: change(draft) }));
      // Whoever is writing here goes on where they are, and whoever writes elsewhere stays there.
      if (focus || caret) writing.select(focus ? undefined : caret);
    });
  }, [writing, keepDraft, userId, draftId, field]);

  // Whoever has written on in another tab, or sent the text there, finds it so here.
  const takeUp = useEffectEvent(() => {
    const edit = getEditDraft(userId, draftId);
    const isSame = edit?.eventId === editingEvent?.eventId;
    writing.takeUp(getDraft(userId, draftId), edit && isSame ? editableText(edit) : undefined);
  });
  useEffect(() => (keepDraft ? onDraftElsewhere(userId, draftId, takeUp) : undefined), [keepDraft, userId, draftId]);

  useSendTyping(roomId, writing, Boolean(keepDraft) && !disabled);

  const editedId = editingEvent?.eventId;
  const textToEdit = useEffectEvent(() => (editingEvent ? editableText(editingEvent) : undefined));
  const keepEdit = useEffectEvent((edit: DraftRecord | undefined) => {
    if (!keepDraft) return;
    saveEditDraft(userId, draftId, editingEvent && edit?.text ? withUnfinishedEdit(editingEvent, edit) : undefined);
  });
  useLayoutEffect(() => {
    // One that the user has ended. What came back with the composer stays until then.
    if (getEditDraft(userId, draftId)?.eventId !== editedId) keepEdit(undefined);
    writing.setEdit(editedId ? textToEdit() : undefined);
    // From the first change on: whoever only looked at the old words isn't held to them.
    return writing.store.subscribe(({ edit }, before) => edit !== before.edit && keepEdit(edit));
  }, [writing, userId, draftId, editedId]);
  // After a start, a message can stand there without its last edit for a while. Who has changed nothing yet goes on from that.
  const followWords = useEffectEvent((offered: string): string => {
    // Of several own edits, the message has the words of each as it arrives.
    if (ownMessagesOf(roomId).some((own) => editTargetOf(own) === editedId)) return offered;
    const row = editedId ? findRow(roomId, editedId) : undefined;
    if (!row?.editedContent || writing.shown().text !== offered || getEditDraft(userId, draftId)) return offered;
    const edit = editableText(row);
    if (edit.text === offered) return offered;
    writing.setEdit(edit);
    keepEdit(undefined);
    return edit.text;
  });
  useEffect(() => {
    if (!editedId) return undefined;
    let offered = writing.shown().text;
    return useTimelineStore.subscribe(() => {
      offered = followWords(offered);
    });
  }, [writing, editedId]);
  const targetDeleted = editingEvent ? isDeletedRow(editingEvent) : false;
  useEffect(() => {
    // Without the old words: those are for nobody any more.
    if (targetDeleted && getEditDraft(userId, draftId)) keepEdit(writing.store.getState().edit);
  }, [writing, userId, draftId, targetDeleted]);

  // A reply that comes back with the draft has its mention in the text already.
  const answered = useRef(replyRequest);
  useLayoutEffect(() => {
    if (!replyTo) writing.replyTo(undefined);
    else if (answered.current !== replyRequest) writing.replyTo(personToMention(roomId, replyTo));
    answered.current = replyRequest;
  }, [writing, roomId, replyTo, replyRequest]);

  useEffect(() => {
    if (!focusRequest) return undefined;
    // The menu that asked for it gives the focus back first.
    const frame = requestAnimationFrame(() => writing.select());
    return () => cancelAnimationFrame(frame);
  }, [writing, focusRequest]);

  return writing;
}

function useSendTyping(roomId: string, { store }: Writing, enabled: boolean): void {
  useEffect(() => {
    if (!enabled) return undefined;
    const notices = typingNotices((typing) => {
      // A notice that is late would be wrong, so none is sent again.
      getClient()
        ?.sendTyping(roomId, typing, TYPING_TIMEOUT_MS)
        .catch((error: unknown) => console.warn("[useSendTyping] Failed to send:", error));
    });
    const unsubscribe = store.subscribe(({ draft, edit }, before) => {
      if (edit || !draft.text) notices.stop();
      else if (draft.text !== before.draft.text) notices.typed();
    });
    return () => {
      unsubscribe();
      notices.stop();
    };
  }, [roomId, store, enabled]);
}

const isGroup = (roomId: string) => useRoomsStore.getState().rooms[roomId]?.isDirect === false;

/** Only in a group does an answer need to say whom it is for. */
function personToMention(roomId: string, { sender }: TimelineEvent): MentionCandidate | undefined {
  const room = getClient()?.getRoom(roomId);
  const member = isGroup(roomId) && sender !== room?.myUserId ? room?.getMember(sender) : undefined;
  return member ? toMentionCandidate(member) : undefined;
}
