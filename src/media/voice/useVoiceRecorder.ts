import { useEffect, useEffectEvent, useState } from "react";
import { useStore } from "zustand";
import type { VoiceRecording } from "../../model/unsent/composed.ts";
import { createVoiceRecorder } from "./voiceRecorder.ts";

/** A recorder for as long as a composer is there. It is busy while it records or holds a recording. */
export function useVoiceRecorder(onRecording: ((recording: VoiceRecording) => void) | undefined, onDone: () => void) {
  const [recorder] = useState(createVoiceRecorder);
  const busy = useStore(recorder.store, ({ phase }) => phase === "recording" || phase === "recorded");
  const error = useStore(recorder.store, (state) => state.error);
  const done = useEffectEvent(onDone);

  useEffect(() => recorder.deliverTo(onRecording), [recorder, onRecording]);
  useEffect(() => recorder.cancel, [recorder]);
  useEffect(() => (busy ? () => done() : undefined), [busy]);
  return { recorder, busy, error };
}
