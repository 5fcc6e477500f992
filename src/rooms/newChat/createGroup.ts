import { EventType, type IContent, type ICreateRoomStateEvent, type MatrixClient, Preset } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import { readRefusal } from "../../app/errors/readRefusal.ts";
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

/** A homeserver as it comes makes no room with more invitations. */
const MOST_INVITED_AT_ONCE = 10;

export interface MadeGroup {
  roomId: string;
  /** Whom the server didn't let the user invite. */
  missing: readonly Person[];
}

export function namesWithYou(people: readonly Person[]): string {
  return joinNames([...people.map(({ name }) => name), translate("chats.you")]);
}

/**
 * A private, encrypted group. Without a name it is called after its members. The line can break, or the page end, after the
 * server has made it and before everybody is invited: the next try for the same group takes that one up.
 */
export async function createGroup(
  client: MatrixClient,
  people: readonly Person[],
  { name: typedName, description, photo }: GroupDetails,
): Promise<MadeGroup> {
  const name = typedName.trim() || namesWithYou(people);
  const topic = description.trim() || undefined;
  const invite = people.map(({ userId }) => userId);
  const wanted = JSON.stringify([name, topic, invite, photo?.name, photo?.size]);
  const thisTry = lastTry(client.getSafeUserId(), "group", wanted);
  const earlier = thisTry.knownBefore();
  const isIt = (contentOf: (type: string) => IContent | undefined) => contentOf(EventType.RoomName)?.name === name;
  const finish = async (roomId: string): Promise<MadeGroup> => {
    const missing = await inviteAll(client, roomId, people.slice(MOST_INVITED_AT_ONCE));
    thisTry.end();
    return { roomId, missing };
  };
  const made = earlier && (await findOwnRoom(client, (roomId) => earlier.has(roomId), isIt));
  if (made) return await finish(made);

  const state: ICreateRoomStateEvent[] = [ENCRYPTION_STATE];
  if (photo) {
    const { content_uri: url } = await client.uploadContent(photo);
    state.push({ type: EventType.RoomAvatar, state_key: "", content: { url } });
  }
  const before = earlier ?? new Set((await client.getJoinedRooms()).joined_rooms);
  thisTry.begin(before);
  const invited = invite.slice(0, MOST_INVITED_AT_ONCE);
  try {
    const { room_id: roomId } = await withRateLimitRetry(() =>
      client.createRoom({ preset: Preset.PrivateChat, name, topic, invite: invited, initial_state: state }),
    );
    return await finish(await keepOneRoom(client, { roomId, invited, before, isIt }));
  } catch (error) {
    if (!isPassingFailure(error)) thisTry.end();
    throw error;
  }
}

/** One after another, as fast as the server takes it. Gives those whom it refuses. */
async function inviteAll(client: MatrixClient, roomId: string, people: readonly Person[]): Promise<Person[]> {
  if (people.length === 0) return [];
  // An earlier try may have come some way.
  const { chunk = [] } = await client.members(roomId);
  const asked = new Set(chunk.map((event) => event.state_key));
  const refused: Person[] = [];
  let unanswered = 0;
  for (const person of people) {
    if (asked.has(person.userId)) continue;
    try {
      await withRateLimitRetry(() => client.invite(roomId, person.userId));
    } catch (error) {
      // One alone can be with a server that doesn't answer. After a second one, it's the line.
      if (!readRefusal(error).status) unanswered += 1;
      if (unanswered > 1) throw error;
      console.warn("[NewChat] Couldn't invite:", error);
      refused.push(person);
    }
  }
  return refused;
}
