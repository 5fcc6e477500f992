interface ToneOptions {
  gain?: number;
  wave?: OscillatorType;
}

/** Times are seconds of the context's clock. */
export function playTone(
  context: AudioContext,
  start: number,
  frequency: number,
  duration: number,
  { gain = 0.18, wave = "sine" }: ToneOptions = {},
): void {
  const oscillator = context.createOscillator();
  const volume = context.createGain();
  oscillator.type = wave;
  oscillator.frequency.value = frequency;
  volume.gain.setValueAtTime(0, start);
  volume.gain.linearRampToValueAtTime(gain, start + 0.006);
  volume.gain.exponentialRampToValueAtTime(0.0008, start + duration);
  oscillator.connect(volume).connect(context.destination);
  oscillator.start(start);
  oscillator.stop(start + duration + 0.02);
}

/** A struck note: a short bright overtone gives it its edge. */
function playRingNote(context: AudioContext, start: number, frequency: number): void {
  playTone(context, start, frequency, 0.4, { gain: 0.2 });
  playTone(context, start, frequency * 4, 0.06, { gain: 0.07 });
}

const RING_MELODY = [783.99, 987.77, 1174.66, 987.77, 783.99, 1174.66];

/** Two groups of three notes, felt as well where the device vibrates. */
export function playRingPattern(context: AudioContext): void {
  for (const [index, frequency] of RING_MELODY.entries()) {
    const pause = index > 2 ? 0.12 : 0;
    playRingNote(context, context.currentTime + 0.16 * index + pause, frequency);
  }
  navigator.vibrate?.([300, 200, 300]);
}

/** The sound of a line that rings at the other end. */
export function playRingbackBurst(context: AudioContext): void {
  const start = context.currentTime;
  for (const frequency of [440, 480]) {
    const oscillator = context.createOscillator();
    const volume = context.createGain();
    oscillator.frequency.value = frequency;
    volume.gain.setValueAtTime(0, start);
    volume.gain.linearRampToValueAtTime(0.06, start + 0.03);
    volume.gain.setValueAtTime(0.06, start + 1.2);
    volume.gain.linearRampToValueAtTime(0, start + 1.25);
    oscillator.connect(volume).connect(context.destination);
    oscillator.start(start);
    oscillator.stop(start + 1.3);
  }
}
