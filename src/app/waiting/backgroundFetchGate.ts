/*
 * Somebody who opens a chat from a notification is waiting for it. What is fetched beside it waits behind the gate
 * meanwhile, a few seconds at most.
 */
const LONGEST_HOLD_MS = 8000;

let held: { opened: Promise<void>; open(): void; timer: ReturnType<typeof setTimeout> } | undefined;

export function holdBackgroundFetches(): void {
  releaseBackgroundFetches();
  const { promise: opened, resolve: open } = Promise.withResolvers<void>();
  held = { opened, open, timer: setTimeout(releaseBackgroundFetches, LONGEST_HOLD_MS) };
}

export function releaseBackgroundFetches(): void {
  clearTimeout(held?.timer);
  held?.open();
  held = undefined;
}

export async function waitForBackgroundFetchGate(): Promise<void> {
  await held?.opened;
}
