import { playRingbackBurst, playRingPattern, playTone } from "./tones.ts";

const RINGTONE_INTERVAL_MS = 2600;
const RINGBACK_INTERVAL_MS = 4000;

declare global {
  interface Window {
    /** The name in older Safari versions. */
    webkitAudioContext?: typeof AudioContext;
  }
}

function openAudio(): AudioContext | undefined {
  const Context = window.AudioContext ?? window.webkitAudioContext;
  if (!Context) return undefined;
  const context = new Context();
  void context.resume().catch(() => {});
  return context;
}

function closeAudio(context: AudioContext): void {
  void context.close().catch(() => {});
}

/** A call never fails because its sound does. */
function quietly(play: () => void): void {
  try {
    play();
  } catch {
    // Then there is no sound.
  }
}

/** A sound that repeats until it is stopped; at most one of it plays. */
function repeatingSound(play: (context: AudioContext) => void, interval: number) {
  let context: AudioContext | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;

  function start(): void {
    if (context) return;
    quietly(() => {
      const opened = openAudio();
      if (!opened) return;
      context = opened;
      play(opened);
      timer = setInterval(() => quietly(() => play(opened)), interval);
    });
  }

  function stop(): void {
    clearInterval(timer);
    if (context) closeAudio(context);
    context = undefined;
  }

  return { start, stop };
}

const ringtone = repeatingSound(playRingPattern, RINGTONE_INTERVAL_MS);
const ringback = repeatingSound(playRingbackBurst, RINGBACK_INTERVAL_MS);

/** Somebody calls. */
export const startRingtone = ringtone.start;

export function stopRingtone(): void {
  quietly(() => navigator.vibrate?.(0));
  ringtone.stop();
}

/** The call that the user places rings at the other end. */
export const startRingback = ringback.start;
export const stopRingback = ringback.stop;

/** Two falling notes. */
export function playCallEndTone(): void {
  quietly(() => {
    const context = openAudio();
    if (!context) return;
    const start = context.currentTime + 0.01;
    playTone(context, start, 783.99, 0.16, { gain: 0.15, wave: "triangle" });
    playTone(context, start + 0.16, 523.25, 0.32, { gain: 0.15, wave: "triangle" });
    setTimeout(closeAudio, 800, context);
  });
}
