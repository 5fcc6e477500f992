import type { MatrixClient, Room } from "matrix-js-sdk";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { setTopicListReadState, useTopicListReadingStore, useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { isInService } from "../../threads/isInService.ts";
import { roomEra } from "../../threads/roomThreads.ts";
import { readMembersTopicLists } from "../lists/readTopicLists.ts";
import { seedMyTopicList } from "../lists/writeTopicList.ts";
import { listRoomTopicThreads } from "./listRoomTopicThreads.ts";

/** What was read once needn't be read again, until the sync has left something out. */
const readEras = new WeakSet<object>();

/** Gathers a room's topics: from its members' lists at once, then from the threads that have changed. */
export async function readRoomTopics(client: MatrixClient, room: Room): Promise<void> {
  const { roomId } = room;
  const era = roomEra(client, roomId);
  if (readEras.has(era)) return;
  readEras.add(era);
  if (useTopicListReadingStore.getState().byRoom.get(roomId) !== "unsure") setTopicListReadState(roomId, "reading");

  const listsRead = await readMembersTopicLists(client, room);
  const threadsRead = await listRoomTopicThreads(client, room);
  if (!isInService(client)) return;
  if (!listsRead || !threadsRead) readEras.delete(era);
  if (roomEra(client, roomId) !== era) return;
  setTopicListReadState(roomId, listsRead && threadsRead ? null : "unsure");
  if (!listsRead || !threadsRead) return;

  const refusal = await seedMyTopicList(client, room, recordsOf(useTopicsStore.getState().byRoom, roomId).values());
  if (!refusal) console.info("[topics] kept older topics in your list");
}
