import { EventType, type MatrixClient, type Room } from "matrix-js-sdk";
import { isRecord } from "../../../app/values/isRecord.ts";

type PowerLevels = Readonly<Record<string, unknown>>;

interface RoomCreateInfo {
  sender?: string;
  roomVersion?: unknown;
  additionalCreators?: unknown;
}

/** State that every member must be able to write. Rooms that other apps have made keep it for moderators. */
const MEMBER_EDITABLE_STATE_TYPES = [
  EventType.RoomPinnedEvents,
  "com.wyndlark.topic_index",
  "com.wyndlark.agent_status",
];

/** From this version on, creators stand above all levels, and in no list of them. */
const CREATORS_RULE_VERSION = 12;

const powerLevelsFixedRooms = new Set<string>();

const level = (value: unknown): number | undefined => (typeof value === "number" ? value : undefined);
const entry = (list: unknown, key: string): number | undefined => (isRecord(list) ? level(list[key]) : undefined);
const membersLevel = (levels: PowerLevels): number => level(levels.users_default) ?? 0;
const requiredFor = (levels: PowerLevels, type: string): number =>
  entry(levels.events, type) ?? level(levels.state_default) ?? 50;

/** The levels under which members can write what is theirs; nothing when they can already, or the user may not change that. */
export function repairedPowerLevels(
  levels: PowerLevels,
  created: RoomCreateInfo,
  userId: string,
): PowerLevels | undefined {
  const creators = [created.sender, ...(Array.isArray(created.additionalCreators) ? created.additionalCreators : [])];
  const mayChange =
    (Number(created.roomVersion) >= CREATORS_RULE_VERSION && creators.includes(userId)) ||
    (entry(levels.users, userId) ?? membersLevel(levels)) >= requiredFor(levels, EventType.RoomPowerLevels);
  const tooHigh = MEMBER_EDITABLE_STATE_TYPES.filter((type) => requiredFor(levels, type) > membersLevel(levels));
  if (!mayChange || tooHigh.length === 0) return undefined;
  const lowered = Object.fromEntries(tooHigh.map((type) => [type, membersLevel(levels)]));
  return { ...levels, events: { ...(isRecord(levels.events) && levels.events), ...lowered } };
}

/** Once for each room and page, and never failing. */
export async function repairPowerLevels(client: MatrixClient, room: Room): Promise<void> {
  const { roomId, myUserId } = room;
  const creation = room.currentState.getStateEvents(EventType.RoomCreate, "");
  if (!creation || powerLevelsFixedRooms.has(roomId)) return;
  powerLevelsFixedRooms.add(roomId);
  const { room_version: roomVersion, additional_creators: additionalCreators } = creation.getContent();
  try {
    // The server's: the kept copy may be older than somebody's change, which would then be undone.
    const levels = await client.getStateEvent(roomId, EventType.RoomPowerLevels, "");
    const repaired = repairedPowerLevels(
      levels,
      { sender: creation.getSender(), roomVersion, additionalCreators },
      myUserId,
    );
    if (repaired) await client.sendStateEvent(roomId, EventType.RoomPowerLevels, repaired, "");
  } catch {
    // The chat works without it, and the next page tries again.
  }
}
