import type { MatrixClient, Room } from "matrix-js-sdk";
import { changeRoomAccountData } from "../app/client/changeRoomAccountData.ts";

/** The user's own preferences for a chat, kept in their account. Writers keep every key that isn't theirs. */
const ROOM_PREFERENCES_EVENT_TYPE = "com.wyndlark.room_preferences";
/** True once the app has muted this room by itself: it never does so again. */
export const STARTED_MUTED_KEY = "startedMuted";

interface RoomPreferences {
  archived?: boolean;
  [STARTED_MUTED_KEY]?: boolean;
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface RoomAccountDataEvents {
    [ROOM_PREFERENCES_EVENT_TYPE]: RoomPreferences;
  }
}

export function readRoomPreferences(room: Room): Record<string, unknown> {
  return room.getAccountData(ROOM_PREFERENCES_EVENT_TYPE)?.getContent() ?? {};
}

export async function writeRoomPreferences(client: MatrixClient, room: Room, changes: RoomPreferences): Promise<void> {
  await changeRoomAccountData(client, room, ROOM_PREFERENCES_EVENT_TYPE, (held) => ({ ...held, ...changes }));
}
