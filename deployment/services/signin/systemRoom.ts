import { oneAfterAnother } from "../../../src/app/waiting/oneAfterAnother.ts";
import { callHomeserver, type HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import { SYSTEM_USER } from "../../homeserver/synapseConfig.ts";
import { unlessMissing } from "../accounts.ts";
import { roomPath } from "../sendToRoom.ts";

const SYSTEM_ROOM_TYPE = "com.wyndlark.system";

const inTurn = oneAfterAnother();

/** The room in which the deployment speaks to a user; made at the first need, and once. The user is in it afterwards. */
export function systemRoomOf(homeserver: HomeserverAccess, userId: string): Promise<string> {
  return inTurn(userId, () => findOrMakeRoom(homeserver, userId));
}

async function findOrMakeRoom(homeserver: HomeserverAccess, userId: string): Promise<string> {
  // Remembered where no other user can change it.
  const memory = `/_matrix/client/v3/user/${SYSTEM_USER}/account_data/com.wyndlark.system_room.${encodeURIComponent(userId)}`;
  const kept = await unlessMissing(callHomeserver(homeserver, memory));
  if (typeof kept?.room_id === "string") {
    await join(homeserver, kept.room_id, userId);
    return kept.room_id;
  }
  const { room_id } = await callHomeserver(homeserver, "/_matrix/client/v3/createRoom", {
    method: "POST",
    body: {
      preset: "private_chat",
      name: "Wyndlark",
      creation_content: { type: SYSTEM_ROOM_TYPE },
      power_level_content_override: { events_default: 100, invite: 100 },
    },
  });
  const roomId = String(room_id);
  await join(homeserver, roomId, userId);
  await callHomeserver(homeserver, memory, { method: "PUT", body: { room_id: roomId } });
  return roomId;
}

/** Does nothing for who is in the room already; who left it is asked back. */
async function join(homeserver: HomeserverAccess, roomId: string, userId: string): Promise<void> {
  const room = roomPath(roomId);
  const enter = () => callHomeserver(homeserver, `${room}/join`, { method: "POST", as: userId, body: {} });
  try {
    await enter();
  } catch (error) {
    if (!(error instanceof MatrixError && error.status === 403)) throw error;
    await callHomeserver(homeserver, `${room}/invite`, { method: "POST", body: { user_id: userId } });
    await enter();
  }
}
