import { useSessionStore } from "../../app/session/sessionStore.ts";
import { keptRecording } from "./keptRecording.ts";
import { createVoiceRecorder, type VoiceRecorder } from "./voiceRecorder.ts";

/** By user and draft. What was recorded in a chat or a thread waits there, also when its composer has gone. */
const recorders = new Map<string, VoiceRecorder>();

export function recorderOf(userId: string, draftId: string): VoiceRecorder {
  const key = `${userId}:${draftId}`;
  const known = recorders.get(key);
  if (known && known.store.getState().phase !== "idle") return known;
  const recorder = createVoiceRecorder(keptRecording(userId, draftId));
  recorders.set(key, recorder);
  return recorder;
}

/** For whatever else needs the microphone. */
export function finishRecordings(): void {
  for (const recorder of recorders.values()) recorder.finish();
}

export function forgetRecordings(): void {
  for (const recorder of recorders.values()) recorder.cancel();
  recorders.clear();
}

// Another tab has taken the client over, and finds them on the device.
useSessionStore.subscribe(({ clientReady }, before) => {
  if (before.clientReady && !clientReady) finishRecordings();
});
