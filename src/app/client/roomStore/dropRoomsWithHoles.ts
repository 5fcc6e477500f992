import type { Credentials } from "../../session/credentials.ts";
import { sessionSteps } from "../../session/sessionSteps.ts";
import { readKeptData, writeKeptData } from "../../storage/keptUserData.ts";
import { deleteMatrixDatabases } from "../wipeDatabases.ts";

const ANSWER_LIMIT_MS = 3000;

/** Has the kept rooms asked for anew when messages are missing in them that no sync brings any more. */
export async function dropRoomsWithHoles({ homeserver, userId }: Credentials): Promise<void> {
  // Without a line, chats with holes are better than none.
  if (!readKeptData("roomsHaveHoles", userId) || !(await isServerThere(homeserver))) return;
  try {
    await deleteMatrixDatabases({ onlySavedChats: true });
    for (const drop of sessionSteps().withKeptRooms) await drop(userId);
    writeKeptData("roomsHaveHoles", userId, null);
  } catch (error) {
    console.warn("[Store] Couldn't drop the kept rooms; the next start tries again:", error);
  }
}

async function isServerThere(homeserver: string): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(ANSWER_LIMIT_MS);
    return (await fetch(`${homeserver.replace(/\/$/, "")}/_matrix/client/versions`, { signal })).ok;
  } catch {
    return false;
  }
}
