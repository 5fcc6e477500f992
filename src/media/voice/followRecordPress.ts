import type { VoiceRecorder } from "./voiceRecorder.ts";

const VOICE_TAP_MAX_MS = 350;
const VOICE_CANCEL_SLIDE_PX = 70;

/** Records from a press on. Held, its release sends or, after a slide away, cancels; tapped, the recording goes on. */
export function followRecordPress(recorder: VoiceRecorder, press: PointerEvent): void {
  const pressed = new AbortController();
  void recorder.start("widgets.composer.micUnavailableBrowser");
  // A refused microphone, or a recording that something else has ended, ends the press.
  const isOver = () => ["idle", "recorded"].includes(recorder.store.getState().phase);
  const unsubscribe = recorder.store.subscribe(() => isOver() && letGo());
  if (isOver()) return letGo();

  function letGo(): void {
    pressed.abort();
    unsubscribe();
  }

  function on(type: "pointermove" | "pointerup" | "pointercancel", handle: (event: PointerEvent) => void): void {
    addEventListener(type, (event) => event.pointerId === press.pointerId && handle(event), { signal: pressed.signal });
  }

  on("pointermove", ({ clientX, clientY }) => {
    recorder.armCancel(Math.max(press.clientX - clientX, press.clientY - clientY) > VOICE_CANCEL_SLIDE_PX);
  });
  on("pointerup", ({ timeStamp }) => {
    letGo();
    if (recorder.store.getState().cancelling) recorder.cancel();
    else if (timeStamp - press.timeStamp >= VOICE_TAP_MAX_MS) recorder.send();
  });
  // The system has taken the finger's place, for a call, say: that throws nothing away.
  on("pointercancel", () => (recorder.store.getState().cancelling ? recorder.cancel() : recorder.finish()));
}
