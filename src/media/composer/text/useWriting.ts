import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { getDraft, saveDraft, saveEditDraft } from "../../../model/unsent/drafts.ts";
import type { MessageComposerProps } from "../composerProps.ts";
import { type MentionCandidate, toMentionCandidate } from "../mentions/mentionCandidates.ts";
import { followDraft } from "./appendToDraft.ts";
import { editableText } from "./editableText.ts";
import { TYPING_TIMEOUT_MS, typingNotices } from "./typingNotices.ts";
import { createWriting, type Writing } from "./writing.ts";

/** A composer's text: kept as a draft, told of as typing, and following what its host replies to or edits. */
export function useWriting(userId: string, props: MessageComposerProps): Writing {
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
  const [writing] = useState(() =>
    createWriting(keepDraft ? getDraft(userId, draftId) : undefined, isGroup(roomId) ? replyTo?.sender : undefined),
  );

  useLayoutEffect(() => {
    if (!keepDraft) return undefined;
    return writing.store.subscribe(({ draft }, before) => draft !== before.draft && saveDraft(userId, draftId, draft));
  }, [writing, keepDraft, userId, draftId]);

  useLayoutEffect(() => {
    if (!keepDraft) return undefined;
    return followDraft(userId, draftId, (change) => {
      writing.store.setState(({ draft }) => ({ draft: change(draft) }));
      writing.select();
    });
  }, [writing, keepDraft, userId, draftId]);

  useSendTyping(roomId, writing, Boolean(keepDraft) && !disabled);
  useHandEditOver(userId, writing, draftId === roomId ? editingEvent : undefined);

  const editedId = editingEvent?.eventId;
  const textToEdit = useEffectEvent(() => (editingEvent ? editableText(editingEvent) : undefined));
  useLayoutEffect(() => writing.setEdit(editedId ? textToEdit() : undefined), [writing, editedId]);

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

/** A page that has lost the client to another tab loads anew when the user comes back to it. */
function useHandEditOver(userId: string, { store }: Writing, event: TimelineEvent | null | undefined): void {
  useEffect(() => {
    if (!event) return undefined;
    return useSessionStore.subscribe(({ clientReady, isLoggedIn }, before) => {
      const { edit } = store.getState();
      if (clientReady || !before.clientReady || !isLoggedIn || !edit) return;
      const editedContent = { body: edit.text, editedAt: Date.now(), unsent: true };
      saveEditDraft(userId, event.roomId, { ...event, editedContent });
    });
  }, [userId, store, event]);
}

const isGroup = (roomId: string) => useRoomsStore.getState().rooms[roomId]?.isDirect === false;

/** Only in a group does an answer need to say whom it is for. */
function personToMention(roomId: string, { sender }: TimelineEvent): MentionCandidate | undefined {
  const room = getClient()?.getRoom(roomId);
  const member = isGroup(roomId) && sender !== room?.myUserId ? room?.getMember(sender) : undefined;
  return member ? toMentionCandidate(member) : undefined;
}
