/*
 * Records a stream with MediaRecorder and measures its loudness alongside. Chunks and levels pile
 * up in two arrays, from which soFar builds a recording at any moment without stopping. The
 * recorder's stop event, whether stop() caused it or the input ended, clears the timer, closes the
 * meter and resolves the promise. The stream's tracks are left for the caller to turn off.
 */
import type { VoiceRecording } from "../../model/unsent/composed.ts";
import { extractWaveform } from "./extractWaveform.ts";

const RECORDER_TYPES = ["audio/webm;codecs=opus", "audio/webm", "audio/mp4", "audio/ogg;codecs=opus"];
const STEP_MS = 100;
const FFT_SIZE = 256;
/** Speech seldom comes near the microphone's full level. */
const LEVEL_GAIN = 3;

export interface AudioCapture {
  stop(): void;
  soFar(): VoiceRecording;
  /** Also comes when the input ends by itself. */
  finished: Promise<VoiceRecording>;
}

/** Records a stream. Ten times a second it tells the running time and the levels so far, from 0 to 1. */
export function captureAudio(
  stream: MediaStream,
  onStep: (seconds: number, levels: readonly number[]) => void,
): AudioCapture {
  // The first supported type wins; with none, undefined leaves the choice to the browser.
  const mimeType = RECORDER_TYPES.find((type) => MediaRecorder.isTypeSupported(type));
  const recorder = new MediaRecorder(stream, { mimeType });
  const chunks: Blob[] = [];
  recorder.addEventListener("dataavailable", ({ data }) => data.size > 0 && chunks.push(data));
  recorder.start(STEP_MS);
  const startedAt = performance.now();

  const levels: number[] = [];
  const meter = openLevelMeter(stream);
  const timer = setInterval(() => {
    if (meter) levels.push(meter.read());
    // The same array is passed each time and goes on growing, so a receiver that wants a fixed
    // state must copy it.
    onStep((performance.now() - startedAt) / 1000, levels);
  }, STEP_MS);

  const soFar = (): VoiceRecording => ({
    blob: new Blob(chunks, { type: recorder.mimeType || mimeType || "audio/webm" }),
    durationMs: Math.round(performance.now() - startedAt),
    waveform: extractWaveform(levels),
  });
  const finished = new Promise<VoiceRecording>((resolve) => {
    // The last dataavailable comes before stop, so the chunks are complete here.
    recorder.addEventListener("stop", () => {
      clearInterval(timer);
      meter?.close();
      resolve(soFar());
    });
  });
  return { stop: () => recorder.state !== "inactive" && recorder.stop(), soFar, finished };
}

/** A recording does without its levels where the browser can't measure them. */
function openLevelMeter(stream: MediaStream): { read(): number; close(): void } | undefined {
  try {
    const context = new AudioContext();
    context.resume().catch(() => {});
    const analyser = new AnalyserNode(context, { fftSize: FFT_SIZE });
    context.createMediaStreamSource(stream).connect(analyser);
    const samples = new Uint8Array(FFT_SIZE);
    return {
      read() {
        analyser.getByteTimeDomainData(samples);
        // Silence lies at 128. A sample of 160 is 32 away, a quarter of the range, which the gain
        // raises to 0.75.
        const peak = samples.reduce((highest, sample) => Math.max(highest, Math.abs(sample - 128)), 0);
        return Math.min(1, (peak / 128) * LEVEL_GAIN);
      },
      close: () => void context.close().catch(() => {}),
    };
  } catch {
    return undefined;
  }
}
