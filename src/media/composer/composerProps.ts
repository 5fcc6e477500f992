import type { Ref } from "react";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { AttachHandIn, Composed, VoiceRecording } from "../../model/unsent/composed.ts";

/** The host keeps what is replied to or edited, and does the sending. It makes a new composer for each chat and thread. */
export interface MessageComposerProps {
  roomId: string;
  /** Has kept all of it when it returns: the box is emptied then. When it throws, everything stays. */
  onSend(composed: Composed): void;
  /** When it throws, the recording stays for another try. */
  onSendVoiceMessage?(recording: VoiceRecording): void;
  replyTo?: TimelineEvent | null;
  /** Rises each time that the user chooses Reply. In a group that mentions who is answered. */
  replyRequest?: number;
  onCancelReply?(): void;
  editingEvent?: TimelineEvent | null;
  onCancelEdit?(): void;
  disabled?: boolean;
  placeholder?: string;
  /** Keeps the text for the next visit, as the waiting files always are, and tells others of the typing. */
  keepDraft?: boolean;
  /** The room's ID, or a thread's key. */
  draftId?: string;
  /** Leaves the focus where it is at first. */
  quiet?: boolean;
  /** Rises to give the text area the focus. */
  focusRequest?: number;
  attachRef?: Ref<AttachHandIn>;
}
