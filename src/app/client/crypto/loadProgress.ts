/*
 * Plays the progress of the encryption load from fixed timetables and hands each report to one
 * listener and to the log. Starting a script first clears the timers of the one before, which are
 * kept in module state, so two never run side by side. The long script passes into an interval
 * that creeps towards 99. Neither script reports 100: the caller stops the timers and reports the
 * end itself.
 */
import type { WasmLoadProgress, WasmLoadStage } from "../wasmLoadProgress.ts";

/**
 * The delay counts from the start of the script, not from the step before.
 */
type Step = [delayMs: number, stage: WasmLoadStage, progress: number, message: string];

const REPEAT_LOAD: Step[] = [
  [0, "initializing", 20, "Loading from cache..."],
  [200, "initializing", 60, "Initializing crypto store..."],
  [400, "initializing", 90, "Almost ready..."],
];

const FIRST_LOAD: Step[] = [
  [0, "downloading", 20, "Downloading encryption module (5.3 MB)..."],
  [3000, "downloading", 35, "Download in progress..."],
  [6000, "downloading", 50, "Still downloading..."],
  [10_000, "compiling", 60, "Compiling WASM module..."],
  [13_000, "compiling", 70, "Optimizing encryption..."],
  [16_000, "initializing", 75, "Initializing crypto store..."],
  [19_000, "initializing", 80, "Setting up encryption keys..."],
  [22_000, "initializing", 85, "Verifying secure storage..."],
];

const CREEP_FROM_MS = 24_000;
const CREEP_EVERY_MS = 2000;
/**
 * Equals the last step of the long script, so the bar neither jumps nor falls back when the creep
 * takes over.
 */
const CREEP_START = 85;
const CREEP_END = 99;
const CREEP_MESSAGES = [
  "Finalizing crypto initialization...",
  "Loading encryption backend...",
  "Almost there...",
  "Starting secure sync...",
  "Just a moment...",
  "Completing setup...",
];

let listener: ((progress: WasmLoadProgress) => void) | undefined;
let timers: ReturnType<typeof setTimeout>[] = [];
let creeping: ReturnType<typeof setInterval> | undefined;

export function setWasmProgressListener(receive: (progress: WasmLoadProgress) => void): void {
  listener = receive;
}

export function reportWasmProgress(stage: WasmLoadStage, progress: number, message: string): void {
  listener?.({ stage, progress, message });
  console.info(`[WASM Cache] ${stage}: ${message} (${progress}%)`);
}

export function stopWasmProgress(): void {
  for (const timer of timers) clearTimeout(timer);
  // The creep needs clearing of its own: `timers` holds only the timeout that begins it, not its
  // interval.
  clearInterval(creeping);
  timers = [];
  creeping = undefined;
}

/** Neither the browser nor the library tells how far the load is: the bar follows the usual times instead. */
export function startWasmProgress(repeat: boolean): void {
  stopWasmProgress();
  for (const [delay, stage, progress, message] of repeat ? REPEAT_LOAD : FIRST_LOAD) {
    if (delay === 0) reportWasmProgress(stage, progress, message);
    else timers.push(setTimeout(() => reportWasmProgress(stage, progress, message), delay));
  }
  if (!repeat) timers.push(setTimeout(creep, CREEP_FROM_MS));
}

/** Ever smaller steps, so that a slow start still moves but never seems done. */
function creep(): void {
  let reached = CREEP_START;
  let run = 0;
  creeping = setInterval(() => {
    if (reached >= CREEP_END) return;
    // From 85 it goes by 2 to 91, by 1 to 95, by 0.5 to 98 and by 0.2 to 99, which the 18th tick
    // reaches 60 s after the start.
    const step = reached < 90 ? 2 : reached < 95 ? 1 : reached < 98 ? 0.5 : 0.2;
    reached = Math.min(CREEP_END, reached + step);
    reportWasmProgress("initializing", Math.floor(reached), CREEP_MESSAGES[run++ % CREEP_MESSAGES.length] ?? "");
  }, CREEP_EVERY_MS);
}
