import type { MatrixClient } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { sendMessageOrCancel } from "../../../app/client/sending/pendingEvents.ts";
import { getRoomTeam, markTeamSetupDone } from "../../../model/teams/roomTeam.ts";
import { TEAM_EVENT_TYPE, type TeamRecord } from "../../../model/teams/teamRecord.ts";
import type { MadeTeam } from "./createTeam.ts";
import { findSentWarmups, recordWarmupSent } from "./sentWarmups.ts";
import { buildWarmup, type Warmup, WARMUPS } from "./warmupContent.ts";

type StartFailure = "agents.newTeam.startFailed" | "agents.newTeam.warmUpsFailed";

/**
 * Sends the wanted warm-ups, each once however often this runs, and ends the set-up. Adds what was sent to `sent`. Gives
 * the text for what failed.
 */
export async function startNewTeam(
  client: MatrixClient,
  made: MadeTeam,
  wanted: ReadonlySet<Warmup>,
  sent: Set<Warmup>,
): Promise<StartFailure | undefined> {
  const due = () => WARMUPS.filter((warmup) => wanted.has(warmup) && !sent.has(warmup));
  try {
    if (due().length > 0) for (const warmup of await findSentWarmups(client, made.roomId, due())) sent.add(warmup);
  } catch (error) {
    console.error("[Teams] Checking the sent warm-ups failed:", error);
    return "agents.newTeam.startFailed";
  }
  try {
    for (const warmup of due()) {
      await sendTeamWarmup(client, made, warmup);
      sent.add(warmup);
    }
  } catch (error) {
    console.error("[Teams] Sending the warm-ups failed:", error);
    return "agents.newTeam.warmUpsFailed";
  }
  try {
    await finishTeamSetup(client, made);
  } catch (error) {
    console.error("[Teams] Marking the team set up failed:", error);
    return "agents.newTeam.startFailed";
  }
  return undefined;
}

/** One that fails never goes out later: the user has been told, and tries again or leaves it out. */
async function sendTeamWarmup(client: MatrixClient, { roomId, agents }: MadeTeam, warmup: Warmup): Promise<void> {
  const eventId = await sendMessageOrCancel(client, roomId, buildWarmup(warmup, agents));
  await recordWarmupSent(client, roomId, warmup, eventId);
}

/** Another device may have ended the set-up and changed the team since: then its record stays. */
async function finishTeamSetup(client: MatrixClient, { roomId, team }: MadeTeam): Promise<void> {
  const current = getRoomTeam(client.getRoom(roomId)) ?? team;
  if (!current.setup) return;
  const { setup: _done, ...record } = current;
  await withRateLimitRetry(() => client.sendStateEvent(roomId, TEAM_EVENT_TYPE, record satisfies TeamRecord));
  markTeamSetupDone(roomId);
}
