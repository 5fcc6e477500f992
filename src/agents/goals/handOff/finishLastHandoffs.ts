import type { MatrixClient } from "matrix-js-sdk";
import { loadOptional } from "../../../app/waiting/loadOptional.ts";
import { readPendingHandoffs } from "./pendingHandoffs.ts";

/** Before the user signs out. What doesn't get through is finished at their next sign-in on this device. */
export async function finishLastHandoffs(client: MatrixClient): Promise<void> {
  if (readPendingHandoffs(client.getSafeUserId()).length === 0) return;
  const { flushPendingGoalHandoffs } = await loadOptional(() => import("./flushHandoffs.ts"));
  await flushPendingGoalHandoffs(client);
}
