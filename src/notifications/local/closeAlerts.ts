import { withTimeout } from "../../app/waiting/withTimeout.ts";

/** Takes the alerts off the screen, where they say what was written. Those of the phone app are the phone's own. */
export const closeAlerts = (): Promise<void> => withTimeout(closeThose(), 2_000, "Closing the alerts");

async function closeThose(): Promise<void> {
  const worker = await navigator.serviceWorker?.getRegistration();
  for (const alert of (await worker?.getNotifications()) ?? []) alert.close();
}
