import type { MatrixClient } from "matrix-js-sdk";
import { type EarlierTries, sendMessageOnce } from "../../../app/client/sending/sendMessageOnce.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { buildGoalKeeperContent } from "../../../model/goals/buildGoalContent.ts";
import { threadContent } from "../../../model/messages/content/textContent.ts";
import { dropPendingHandoff } from "./pendingHandoffs.ts";
import { removeUnfinishedGoal } from "./unfinishedGoals.ts";

const ATTEMPTS = 3;
const ATTEMPT_PAUSE_MS = 800;

const keeperNoticeTries: EarlierTries = new Map();
const keeperNoticesSent = new Set<string>();
const keeperNoticesInFlight = new Map<string, Promise<void>>();

/** Names a goal's keeper in its thread: once, however many ask for it. Fails when the server can't be reached. */
export async function finishGoalHandoff(
  client: MatrixClient,
  roomId: string,
  rootId: string,
  keeper: { userId: string; name?: string },
): Promise<void> {
  const content = threadContent(buildGoalKeeperContent(keeper.userId, keeper.name), rootId);
  if (keeperNoticesSent.has(rootId)) return;
  const sending =
    keeperNoticesInFlight.get(rootId) ??
    sendNotice(client, roomId, rootId, content).finally(() => keeperNoticesInFlight.delete(rootId));
  keeperNoticesInFlight.set(rootId, sending);
  await sending;
}

async function sendNotice(client: MatrixClient, roomId: string, rootId: string, content: object): Promise<void> {
  let failure: unknown;
  for (let attempt = 1; attempt <= ATTEMPTS; attempt += 1) {
    try {
      // Given up after each failure: all three would go out later otherwise.
      await sendMessageOnce(client, roomId, content, keeperNoticeTries);
      keeperNoticesSent.add(rootId);
      forgetHandoff(client, roomId, rootId);
      return;
    } catch (error) {
      failure = error;
      await pause(ATTEMPT_PAUSE_MS * attempt);
    }
  }
  throw failure;
}

/** For a goal that has its keeper, or is gone. */
export function forgetHandoff(client: MatrixClient, roomId: string, rootId: string): void {
  dropPendingHandoff(client.getSafeUserId(), rootId);
  const room = client.getRoom(roomId);
  // A note that stays behind is removed by whoever next finds the goal finished.
  if (room) removeUnfinishedGoal(client, room, rootId).catch(() => undefined);
}
