import { EventType, HTTPError, type MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { getClient } from "../../app/client/clientState.ts";
import { fetchAccountData } from "../../app/client/fetchAccountData.ts";
import { hasSynced } from "../../app/client/waitForInitialSync.ts";
import { getServiceAccountId } from "../../model/rooms/serviceAccount.ts";
import { createDMRoom } from "./createDMRoom.ts";

/** Says that the user has had their chat with the service account: one who leaves it gets no second. */
const TEAM_CHAT_EVENT_TYPE = "com.wyndlark.team_chat";
const CHECK_INTERVAL_MS = 5000;

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [TEAM_CHAT_EVENT_TYPE]: { roomId: string };
  }
}

let teamChatInFlight: Promise<void> | undefined;

export function getTeamChatRoomId(): string | undefined {
  const roomId: unknown = getClient()?.getAccountData(TEAM_CHAT_EVENT_TYPE)?.getContent().roomId;
  return typeof roomId === "string" ? roomId : undefined;
}

/** Gives every user a direct chat with the people who run the server, once the start is over. The answer stops it. */
export function startTeamChatOpener(client: MatrixClient): () => void {
  const timer = setInterval(() => {
    if (!hasSynced(client)) return;
    clearInterval(timer);
    teamChatInFlight ??= ensureTeamChat(client)
      // The next start tries again.
      .catch((error: unknown) => console.warn("[TeamChat] Couldn't open the team chat:", error))
      .finally(() => (teamChatInFlight = undefined));
  }, CHECK_INTERVAL_MS);
  return () => clearInterval(timer);
}

async function ensureTeamChat(client: MatrixClient): Promise<void> {
  const me = client.getUserId();
  const userId = getServiceAccountId(me);
  if (!userId || userId === me) return;
  if ((await fetchAccountData(client, TEAM_CHAT_EVENT_TYPE))?.roomId) return;
  const roomId = (await findListedChat(client, userId)) ?? (await openChat(client, userId));
  if (roomId) await changeAccountData(client, TEAM_CHAT_EVENT_TYPE, () => ({ roomId }));
}

async function findListedChat(client: MatrixClient, userId: string): Promise<string | undefined> {
  const listed = (await fetchAccountData(client, EventType.Direct))?.[userId];
  if (!Array.isArray(listed)) return undefined;
  const { joined_rooms: joined } = await client.getJoinedRooms();
  return joined.find((roomId) => listed.includes(roomId));
}

/** Nothing on a server without a service account. */
async function openChat(client: MatrixClient, userId: string): Promise<string | undefined> {
  if (!(await client.getProfileInfo(userId).catch(absentWhenNotFound))) return undefined;
  return (await createDMRoom({ client, userId, displayName: "Wyndlark team" })).roomId;
}

function absentWhenNotFound(error: unknown): undefined {
  if (error instanceof HTTPError && error.httpStatus === 404) return undefined;
  throw error;
}
