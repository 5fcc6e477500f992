import { pause } from "../../../app/waiting/pause.ts";

/** Whoever presses a key during a search waits for no more than this. */
const STEP_MS = 4;

let stepBegan = 0;

/** Called after each piece of a search's work, it gives way when a step's time is over. */
export async function letKeysThrough(): Promise<void> {
  if (performance.now() - stepBegan < STEP_MS) return;
  await pause(0);
  stepBegan = performance.now();
}
