import { isRecord } from "../../app/values/isRecord.ts";

const MODERATOR_LEVEL = 50;

/** What the user may do in a room. */
export interface RoomRights {
  mayChange(stateType: string): boolean;
  /** Only somebody of lower rank. */
  mayRemove(memberLevel: number): boolean;
  mayInvite: boolean;
}

/** From the content of the room's power levels. Nothing is allowed without them, or without a level of one's own. */
export function readRoomRights(powerLevels: unknown, ownLevel: number | undefined): RoomRights {
  if (!isRecord(powerLevels) || ownLevel === undefined) {
    return { mayChange: () => false, mayRemove: () => false, mayInvite: false };
  }
  const events = isRecord(powerLevels.events) ? powerLevels.events : {};
  const stateDefault = levelOr(powerLevels.state_default, MODERATOR_LEVEL);
  return {
    mayChange: (stateType) => ownLevel >= levelOr(events[stateType], stateDefault),
    mayRemove: (memberLevel) => ownLevel >= levelOr(powerLevels.kick, MODERATOR_LEVEL) && memberLevel < ownLevel,
    mayInvite: ownLevel >= levelOr(powerLevels.invite, 0),
  };
}

function levelOr(level: unknown, fallback: number): number {
  return typeof level === "number" ? level : fallback;
}
