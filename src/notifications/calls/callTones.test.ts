/*
 * Tests the repeating ringtone and its behaviour without audio, using a fake audio context that
 * only counts oscillators and closings. Fake timers drive the repetition and reveal any interval
 * left running.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { playCallEndTone, startRingtone, stopRingtone } from "./callTones.ts";

const oscillators = vi.fn();
const close = vi.fn(async () => {});

class FakeAudio {
  currentTime = 0;
  destination = {};
  resume = async () => {};
  close = close;
  createGain = () => ({
    gain: { setValueAtTime() {}, linearRampToValueAtTime() {}, exponentialRampToValueAtTime() {} },
    connect() {},
  });
  createOscillator = () => {
    oscillators();
    return { frequency: {}, connect: (next: unknown) => next, start() {}, stop() {} };
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  oscillators.mockClear();
  close.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("one ringtone plays, again and again, until it is stopped", () => {
  vi.stubGlobal("AudioContext", FakeAudio);
  // Stopping a ringtone that never started must do no harm.
  stopRingtone();
  startRingtone();
  startRingtone();
  // One pattern takes 12 oscillators. Two starts still give 12, because the second finds a context
  // already open.
  expect(oscillators).toHaveBeenCalledTimes(12);
  // Exactly one interval of the ringtone, so the pattern plays once more and the count reaches 24.
  vi.advanceTimersByTime(2600);
  expect(oscillators).toHaveBeenCalledTimes(24);
  stopRingtone();
  expect(close).toHaveBeenCalledTimes(1);
  expect(vi.getTimerCount()).toBe(0);
});

test("without audio there is silence, not a failure", () => {
  vi.stubGlobal("AudioContext", undefined);
  startRingtone();
  playCallEndTone();
  stopRingtone();
  // No context could be opened, so neither the repetition nor the delayed closing was scheduled.
  expect(vi.getTimerCount()).toBe(0);
});
