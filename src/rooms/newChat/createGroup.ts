import { EventType, type IContent, type ICreateRoomStateEvent, type MatrixClient, Preset } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import type { Person } from "../../model/people/person.ts";
import { ENCRYPTION_STATE } from "../../model/rooms/encryptionState.ts";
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

/** What was asked for in a try that had no answer → the rooms that the user had before it. */
const unanswered = new Map<string, ReadonlySet<string>>();

/**
 * A private, encrypted group; gives its ID. Without a name it is called after its members. The line can break after the
 * server has made it and before it says so: the next try for the same group takes that one up.
 */
export async function createGroup(
  client: MatrixClient,
  people: readonly Person[],
  { name: typedName, description, photo }: GroupDetails,
): Promise<string> {
  const name = typedName.trim() || namesWithYou(people);
  const topic = description.trim() || undefined;
  const invite = people.map(({ userId }) => userId);
  const wanted = JSON.stringify([client.getUserId(), name, topic, invite, photo?.name, photo?.size]);
  const earlier = unanswered.get(wanted);
  const isIt = (contentOf: (type: string) => IContent | undefined) => contentOf(EventType.RoomName)?.name === name;
  const made = earlier && (await findOwnRoom(client, (roomId) => earlier.has(roomId), isIt));
  unanswered.delete(wanted);
  if (made) return made;

  const state: ICreateRoomStateEvent[] = [ENCRYPTION_STATE];
  if (photo) {
    const { content_uri: url } = await client.uploadContent(photo);
    state.push({ type: EventType.RoomAvatar, state_key: "", content: { url } });
  }
  const before = earlier ?? new Set((await client.getJoinedRooms()).joined_rooms);
  try {
    const { room_id: roomId } = await withRateLimitRetry(() =>
      client.createRoom({ preset: Preset.PrivateChat, name, topic, invite, initial_state: state }),
    );
    return await keepOneRoom(client, { roomId, invited: invite, before, isIt });
  } catch (error) {
    if (isPassingFailure(error)) unanswered.set(wanted, before);
    throw error;
  }
}
