/*
 * Joins the composer to one room: a message is submitted with the reply or edit that the target
 * holds, and the target is then cleared. The target belongs to the chat, whose rows start replies
 * and edits; here it is only read and cancelled.
 */
import { type Ref, useCallback, useState } from "react";
import { UnconnectedAgentLine } from "../../../agents/connect/UnconnectedAgentLine.tsx";
import { wasUsedLast } from "../../../media/composer/lastUsed.ts";
import { MessageComposer } from "../../../media/composer/MessageComposer.tsx";
import { submitMessage, submitVoice } from "../../../media/sending/submitMessage.ts";
import { threadKey } from "../../../model/messages/timelineEvent.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import type { AttachHandIn, Composed, VoiceRecording } from "../../../model/unsent/composed.ts";
import type { ComposerTarget } from "../useComposerTarget.ts";

interface ChatComposerProps {
  roomId: string;
  target: ComposerTarget;
  /**
   * Handed on to the composer, so that files dropped anywhere on the chat reach it.
   */
  attachRef: Ref<AttachHandIn>;
}

/** The composer, joined to the room's queue. */
export function ChatComposer({ roomId, target, attachRef }: ChatComposerProps) {
  const { replyTo, editing, edited, cancelReply, cancelEdit } = target;
  const send = useCallback(
    (composed: Composed) => {
      // Nothing here waits for the sending, so the reply and the edit are cleared right away.
      submitMessage({ ...composed, roomId, replyTo, editing: edited });
      // Files don't carry it: it waits for the text.
      if (composed.text) cancelReply();
      // Unlike the reply, an edit ends with each message sent, with or without text.
      cancelEdit();
    },
    [roomId, replyTo, edited, cancelReply, cancelEdit],
  );
  // A thread that stands beside the chat has the focus when it was written in last.
  const [quiet] = useState(() => {
    // Read once on mount and without subscribing: a thread opened later doesn't change quiet. With
    // no active thread it is false.
    const threadId = useThreadsStore.getState().activeThreadId;
    return threadId !== null && wasUsedLast(roomId, threadKey(roomId, threadId));
  });
  // A recording carries only the room. A reply or edit under way isn't sent along and stays as it
  // was.
  const sendVoice = useCallback((recording: VoiceRecording) => submitVoice({ roomId }, recording), [roomId]);
  return (
    <>
      <UnconnectedAgentLine roomId={roomId} />
      <MessageComposer
        roomId={roomId}
        keepDraft
        quiet={quiet}
        onSend={send}
        onSendVoiceMessage={sendVoice}
        attachRef={attachRef}
        focusRequest={target.focusRequest}
        replyTo={replyTo}
        replyRequest={target.replyRequest}
        onCancelReply={cancelReply}
        editingEvent={editing}
        onCancelEdit={cancelEdit}
      />
    </>
  );
}
