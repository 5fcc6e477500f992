import type { Room } from "matrix-js-sdk";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { parseTeamState, TEAM_EVENT_TYPE, type TeamRecord } from "./teamRecord.ts";

/** Room ID → when the team's set-up was finished on this device. */
const TEAM_SETUP_DONE_KEY = "wyndlark_team_setup_done";
const TEAM_SETUP_DONE_KEEP_MS = 600_000;

/** Holds where the browser keeps nothing. */
const teamSetupDoneInMemory = new Map<string, number>();
const ownChangeListeners = new Set<() => void>();

interface WrittenTeam {
  eventId: string;
  team: TeamRecord;
  /** What the room can show until the sync brings it. */
  earlierIds: ReadonlySet<string | undefined>;
}

/** By room ID: what this page has written last. */
const writtenTeams = new Map<string, WrittenTeam>();

const stateOf = (room: Room) => room.currentState.getStateEvents(TEAM_EVENT_TYPE, "");

/** The team whose room this is. */
export function getRoomTeam(room: Room | null | undefined): TeamRecord | undefined {
  if (!room) return undefined;
  const state = stateOf(room);
  const written = writtenTeams.get(room.roomId);
  const isLate = written?.earlierIds.has(state?.getId()) ?? false;
  const record = parseTeamState(isLate ? written?.team : state?.getContent());
  return record && withoutSetupIfDone(room.roomId, record, Date.now());
}

/** After the server has taken it: the next change must not start from the record before it. */
export function noteWrittenTeam(room: Room, eventId: string, team: TeamRecord): void {
  const earlier = writtenTeams.get(room.roomId);
  const current = stateOf(room)?.getId();
  if (current === eventId) return;
  const earlierIds = new Set(earlier?.earlierIds).add(earlier?.eventId).add(current);
  writtenTeams.set(room.roomId, { eventId, team, earlierIds });
  for (const listener of ownChangeListeners) listener();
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
  for (const listener of ownChangeListeners) listener();
}

/** After what this page has done, which the room shows only later. */
export function onOwnTeamChange(listener: () => void): () => void {
  ownChangeListeners.add(listener);
  return () => ownChangeListeners.delete(listener);
}

function readTeamSetupDone(now: number): Map<string, number> {
  const stored = deviceStorage.readJSON(TEAM_SETUP_DONE_KEY);
  const marks = new Map<string, number>();
  for (const [roomId, at] of [...Object.entries(isRecord(stored) ? stored : {}), ...teamSetupDoneInMemory]) {
    if (typeof at === "number" && now - at < TEAM_SETUP_DONE_KEEP_MS) marks.set(roomId, at);
  }
  return marks;
}
