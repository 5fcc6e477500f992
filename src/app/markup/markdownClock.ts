const USUAL_LIMIT_MS = 250;
const LEAST_LIMIT_MS = 15;
const REGAINED_PER_MS = 0.05;

let deadline = 0;
let patienceMs = USUAL_LIMIT_MS;
let lastLateAt = 0;

/**
 * What one text of others may take. Many slow ones together would still hold up the page, so each that takes too long
 * halves this for the next; it comes back within seconds.
 */
export function usualTimeLimit(): number {
  return Math.min(USUAL_LIMIT_MS, patienceMs + (performance.now() - lastLateAt) * REGAINED_PER_MS);
}

export function startClock(timeLimitMs: number): void {
  deadline = performance.now() + timeLimitMs;
}

/** Asked before each block and each piece of a line. */
export function watchTheClock(): void {
  const now = performance.now();
  if (now <= deadline) return;
  patienceMs = Math.max(LEAST_LIMIT_MS, usualTimeLimit() / 2);
  lastLateAt = now;
  throw new Error("This Markdown takes too long.");
}
