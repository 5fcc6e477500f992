import { EventType, type IContent, type ICreateRoomStateEvent, type MatrixClient, Preset } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import type { Person } from "../../model/people/person.ts";
import { ENCRYPTION_STATE } from "../../model/rooms/encryptionState.ts";
import { lastTry } from "../../model/unsent/lastTry.ts";
import { joinNames } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";
import { findOwnRoom } from "./findOwnRoom.ts";
import { keepOneRoom } from "./keepOneRoom.ts";

export interface GroupDetails {
  name: string;
  description: string;
  photo?: File;
}

export const NO_DETAILS: GroupDetails = { name: "", description: "" };

export function namesWithYou(people: readonly Person[]): string {
  return joinNames([...people.map(({ name }) => name), translate("chats.you")]);
}

/**
 * A private, encrypted group; gives its ID. Without a name it is called after its members. The line can break, or the
 * page end, after the server has made it and before it says so: the next try for the same group takes that one up.
 */
export async function createGroup(
  client: MatrixClient,
  people: readonly Person[],
  { name: typedName, description, photo }: GroupDetails,
): Promise<string> {
  const name = typedName.trim() || namesWithYou(people);
  const topic = description.trim() || undefined;
  const invite = people.map(({ userId }) => userId);
  const wanted = JSON.stringify([name, topic, invite, photo?.name, photo?.size]);
  const thisTry = lastTry(client.getSafeUserId(), "group", wanted);
  const earlier = thisTry.knownBefore();
  const isIt = (contentOf: (type: string) => IContent | undefined) => contentOf(EventType.RoomName)?.name === name;
  const made = earlier && (await findOwnRoom(client, (roomId) => earlier.has(roomId), isIt));
  if (made) {
    thisTry.end();
    return made;
  }

  const state: ICreateRoomStateEvent[] = [ENCRYPTION_STATE];
  if (photo) {
    const { content_uri: url } = await client.uploadContent(photo);
    state.push({ type: EventType.RoomAvatar, state_key: "", content: { url } });
  }
  const before = earlier ?? new Set((await client.getJoinedRooms()).joined_rooms);
  thisTry.begin(before);
  try {
    const { room_id: roomId } = await withRateLimitRetry(() =>
      client.createRoom({ preset: Preset.PrivateChat, name, topic, invite, initial_state: state }),
    );
    const kept = await keepOneRoom(client, { roomId, invited: invite, before, isIt });
    thisTry.end();
    return kept;
  } catch (error) {
    if (!isPassingFailure(error)) thisTry.end();
    throw error;
  }
}
