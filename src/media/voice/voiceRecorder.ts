import { createStore } from "zustand";
import { haptics } from "../../app/native/haptics.ts";
import { latestOf } from "../../app/waiting/latest.ts";
import { loadWanted } from "../../app/waiting/loadWanted.ts";
import type { VoiceRecording } from "../../model/unsent/composed.ts";
import type { TextKey } from "../../text/catalogue.ts";
import type { AudioCapture } from "./captureAudio.ts";
import type { KeptRecording } from "./keptRecording.ts";

const VOICE_MIN_MS = 300;
/** At most as much is lost with a page that ends while it records. */
const KEEP_EVERY_SECONDS = 2;
const LIVE_LEVELS = 40;

interface VoiceState {
  /** "recorded": it waits to be sent or thrown away, because something else than the user has ended it. */
  phase: "idle" | "starting" | "recording" | "recorded";
  seconds: number;
  /** The latest input levels, from 0 to 1. */
  levels: readonly number[];
  /** The finger has slid away from the button: letting go throws the recording away. */
  cancelling: boolean;
  error?: TextKey;
}

const IDLE: VoiceState = { phase: "idle", seconds: 0, levels: [], cancelling: false, error: undefined };

export type VoiceRecorder = ReturnType<typeof createVoiceRecorder>;

/** Over plain HTTP no browser can: a permission, which the other texts ask for, wouldn't help. */
const canRecord = () => Boolean(navigator.mediaDevices) && typeof MediaRecorder !== "undefined";

const turnOff = (stream: MediaStream | undefined) => stream?.getTracks().forEach((track) => track.stop());

/** The microphone of one composer, and what has been recorded with it. */
export function createVoiceRecorder(kept?: KeptRecording) {
  const store = createStore(whatIsKept);
  const runs = latestOf();
  let stream: MediaStream | undefined;
  let capture: AudioCapture | undefined;
  let held: VoiceRecording | undefined;
  let sendWhenFinished = false;
  let onRecording: ((recording: VoiceRecording) => void) | undefined;

  function whatIsKept(): VoiceState {
    const keptMs = kept?.length();
    return keptMs === undefined ? IDLE : { ...IDLE, phase: "recorded", seconds: keptMs / 1000 };
  }

  /** Another tab has recorded for the same draft, or has sent or thrown away what waited there. */
  function takeUp(): void {
    if (["starting", "recording"].includes(store.getState().phase)) return;
    runs.drop();
    [capture, held] = [undefined, undefined];
    store.setState(whatIsKept());
  }

  function cancel(error?: TextKey): void {
    runs.drop();
    capture?.stop();
    turnOff(stream);
    [stream, capture, held, sendWhenFinished] = [undefined, undefined, undefined, false];
    kept?.forget();
    store.setState({ ...IDLE, error });
  }

  function handOver(recording: VoiceRecording): void {
    try {
      onRecording?.(recording);
      cancel();
    } catch (error) {
      console.error("[MessageComposer] Failed to send voice message:", error);
      store.setState({ error: "widgets.composer.voiceSendFailed" });
    }
  }

  async function start(whenRefused: TextKey): Promise<void> {
    if (store.getState().phase !== "idle") return;
    const isLatest = runs.begin();
    // Another tab may have sent what this one had counted so far.
    kept?.forget();
    store.setState({ ...IDLE, phase: "starting" });
    // Both at once: a browser asks for the microphone only within the press.
    const loading = loadWanted(() => import("./captureAudio.ts")).catch(() => undefined);
    try {
      const granted = await navigator.mediaDevices.getUserMedia({ audio: true });
      if (!isLatest()) return turnOff(granted);
      stream = granted;
      const code = await loading;
      if (!isLatest()) return;
      if (!code) return cancel("widgets.composer.recorderNotLoaded");
      let keptSeconds = 0;
      capture = code.captureAudio(granted, (seconds, levels) => {
        if (!isLatest()) return;
        store.setState({ seconds, levels: levels.slice(-LIVE_LEVELS) });
        if (!capture || seconds < keptSeconds + KEEP_EVERY_SECONDS) return;
        keptSeconds = seconds;
        void kept?.add(capture.soFar(), isLatest);
      });
    } catch {
      if (isLatest()) cancel(canRecord() ? whenRefused : "shared.errors.voiceUnsupported");
      return;
    }
    store.setState({ phase: "recording" });
    haptics.medium();

    const recording = await capture.finished;
    if (!isLatest()) return;
    if (recording.durationMs < VOICE_MIN_MS) return cancel();
    turnOff(stream);
    held = recording;
    store.setState({ phase: "recorded", seconds: recording.durationMs / 1000, cancelling: false });
    if (sendWhenFinished) handOver(recording);
    if (isLatest()) void kept?.add(recording, isLatest);
  }

  /** Ends a running recording without sending it. */
  function finish(): void {
    if (store.getState().phase === "starting") cancel();
    else capture?.stop();
  }

  /** One that an earlier page has recorded. */
  async function sendKept(): Promise<void> {
    const isLatest = runs.begin();
    const recording = await kept?.read().catch(() => undefined);
    if (!isLatest()) return;
    if (recording) handOver(recording);
    else store.setState({ error: "widgets.composer.voiceSendFailed" });
  }

  /** Stops a running recording first. One that hasn't begun yet is given up. */
  function send(): void {
    if (held) return handOver(held);
    if (store.getState().phase === "recorded") return void sendKept();
    if (!capture) return cancel();
    sendWhenFinished = true;
    capture.stop();
    haptics.light();
  }

  return {
    store,
    start,
    send,
    finish,
    takeUp,
    cancel: () => cancel(),
    armCancel: (cancelling: boolean) => store.setState({ cancelling }),
    deliverTo(receiver: typeof onRecording): void {
      onRecording = receiver;
    },
  };
}
