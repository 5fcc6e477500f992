import { pause } from "../../app/waiting/pause.ts";

function isIosSafari(): boolean {
  const agent = navigator.userAgent;
  return /iPad|iPhone|iPod/.test(agent) && agent.includes("WebKit") && !/CriOS|Chrome/.test(agent);
}

/** Safari on iOS drops its database now and then, and works again a moment later. Elsewhere the operation runs once. */
export async function retryOnIosSafari<Result>(
  operation: () => Promise<Result>,
  attempts = 3,
  label = "operation",
): Promise<Result> {
  if (!isIosSafari()) return operation();
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await operation();
    } catch (error) {
      if (attempt >= attempts) throw error;
      console.warn(`[Safari iOS] ${label} failed (attempt ${attempt}/${attempts}), retrying:`, error);
      await pause(1000 * attempt);
    }
  }
}
