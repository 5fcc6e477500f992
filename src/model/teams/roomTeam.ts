import type { Room } from "matrix-js-sdk";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { parseTeamState, TEAM_EVENT_TYPE, type TeamRecord } from "./teamRecord.ts";

/** Room ID → when the team's set-up was finished on this device. */
const TEAM_SETUP_DONE_KEY = "wyndlark_team_setup_done";
const TEAM_SETUP_DONE_KEEP_MS = 600_000;

/** Holds where the browser keeps nothing. */
const teamSetupDoneInMemory = new Map<string, number>();
const teamSetupDoneListeners = new Set<() => void>();

/** The team whose room this is. */
export function getRoomTeam(room: Room | null | undefined): TeamRecord | undefined {
  if (!room) return undefined;
  const record = parseTeamState(room.currentState.getStateEvents(TEAM_EVENT_TYPE, "")?.getContent());
  return record && withoutSetupIfDone(room.roomId, record, Date.now());
}

/** The room still says that the set-up is pending for as long as the end of it takes to come back from the server. */
export function withoutSetupIfDone(roomId: string, record: TeamRecord, now: number): TeamRecord {
  if (!record.setup || !readTeamSetupDone(now).has(roomId)) return record;
  const { setup: _done, ...team } = record;
  return team;
}

export function markTeamSetupDone(roomId: string, now = Date.now()): void {
  teamSetupDoneInMemory.set(roomId, now);
  deviceStorage.writeJSON(TEAM_SETUP_DONE_KEY, Object.fromEntries(readTeamSetupDone(now)));
  for (const listener of teamSetupDoneListeners) listener();
}

export function onTeamSetupDone(listener: () => void): () => void {
  teamSetupDoneListeners.add(listener);
  return () => teamSetupDoneListeners.delete(listener);
}

function readTeamSetupDone(now: number): Map<string, number> {
  const stored = deviceStorage.readJSON(TEAM_SETUP_DONE_KEY);
  const marks = new Map<string, number>();
  for (const [roomId, at] of [...Object.entries(isRecord(stored) ? stored : {}), ...teamSetupDoneInMemory]) {
    if (typeof at === "number" && now - at < TEAM_SETUP_DONE_KEEP_MS) marks.set(roomId, at);
  }
  return marks;
}
