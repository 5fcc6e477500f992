import { type Ref, useCallback } from "react";
import { MessageComposer } from "../../../media/composer/MessageComposer.tsx";
import { submitMessage, submitVoice } from "../../../media/sending/submitMessage.ts";
import type { AttachHandIn, Composed, VoiceRecording } from "../../../model/unsent/composed.ts";
import type { ComposerTarget } from "../useComposerTarget.ts";

interface ChatComposerProps {
  roomId: string;
  target: ComposerTarget;
  attachRef: Ref<AttachHandIn>;
}

/** The composer, joined to the room's queue. */
export function ChatComposer({ roomId, target, attachRef }: ChatComposerProps) {
  const { replyTo, editing, cancelReply, cancelEdit } = target;
  const send = useCallback(
    (composed: Composed) => {
      submitMessage({ ...composed, roomId, replyTo, editing });
      // Files don't carry it: it waits for the text.
      if (composed.text) cancelReply();
      cancelEdit();
    },
    [roomId, replyTo, editing, cancelReply, cancelEdit],
  );
  const sendVoice = useCallback((recording: VoiceRecording) => submitVoice({ roomId }, recording), [roomId]);
  return (
    <MessageComposer
      roomId={roomId}
      keepDraft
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
  );
}
