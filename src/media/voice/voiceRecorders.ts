import { onRecordElsewhere } from "../../model/unsent/unsentRecords.ts";
import { keptRecording } from "./keptRecording.ts";
import { createVoiceRecorder, type VoiceRecorder } from "./voiceRecorder.ts";

/** By user and draft. What was recorded in a chat or a thread waits there, also when its composer has gone. */
const recorders = new Map<string, VoiceRecorder>();

onRecordElsewhere("wyndlark_recordings", (draft) => recorders.get(draft)?.takeUp());

export function recorderOf(userId: string, draftId: string): VoiceRecorder {
  const key = `${userId}:${draftId}`;
  const known = recorders.get(key);
  if (known && known.store.getState().phase !== "idle") return known;
  const recorder = createVoiceRecorder(keptRecording(userId, draftId));
  recorders.set(key, recorder);
  return recorder;
}

/** Takes a finished recording from one draft to another. Each can have only one: with the second, nothing happens. */
export async function moveRecording(userId: string, draftId: string, toDraftId: string): Promise<void> {
  const [from, to] = [keptRecording(userId, draftId), keptRecording(userId, toDraftId)];
  if (from.length() === undefined || to.length() !== undefined) return;
  await to.add(await from.read(), () => true);
  if (to.length() === undefined) return;
  recorders.get(`${userId}:${toDraftId}`)?.takeUp();
  recorderOf(userId, draftId).cancel();
}

/** For whatever else needs the microphone, and for another tab, which finds them on the device. */
export function finishRecordings(): void {
  for (const recorder of recorders.values()) recorder.finish();
}

export function forgetRecordings(): void {
  for (const recorder of recorders.values()) recorder.cancel();
  recorders.clear();
}
