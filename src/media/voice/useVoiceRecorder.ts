import { useEffect, useEffectEvent, useState } from "react";
import { useStore } from "zustand";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import type { MessageComposerProps } from "../composer/composerProps.ts";
import { createVoiceRecorder } from "./voiceRecorder.ts";
import { recorderOf } from "./voiceRecorders.ts";

/** The recorder of a composer. When that goes, a running recording ends, and waits for the next composer there. */
export function useVoiceRecorder(host: MessageComposerProps, onDone: () => void) {
  const { roomId, draftId = roomId, keepDraft, onSendVoiceMessage, editingEvent } = host;
  const userId = useSessionStore((session) => session.userId);
  const [recorder] = useState(() => (keepDraft && userId ? recorderOf(userId, draftId) : createVoiceRecorder()));
  const phase = useStore(recorder.store, (state) => state.phase);
  const error = useStore(recorder.store, (state) => state.error);
  // As files do, it waits while an older message is edited.
  const busy = phase === "recording" || (phase === "recorded" && !editingEvent);
  const done = useEffectEvent(onDone);

  useEffect(() => recorder.deliverTo(onSendVoiceMessage), [recorder, onSendVoiceMessage]);
  useEffect(() => recorder.finish, [recorder]);
  useEffect(() => (busy ? () => done() : undefined), [busy]);
  return { recorder, busy, error };
}
