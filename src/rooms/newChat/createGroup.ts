import { EventType, type ICreateRoomStateEvent, type MatrixClient, Preset } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { joinNames } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";
import { ENCRYPTION_STATE } from "../encryptionState.ts";
import type { Person } from "../person.ts";

export interface GroupDetails {
  name: string;
  description: string;
  photo?: File;
}

export const NO_DETAILS: GroupDetails = { name: "", description: "" };

export function namesWithYou(people: readonly Person[]): string {
  return joinNames([...people.map(({ name }) => name), translate("chats.you")]);
}

/** A private, encrypted group; gives its ID. Without a name it is called after its members. */
export async function createGroup(
  client: MatrixClient,
  people: readonly Person[],
  details: GroupDetails,
): Promise<string> {
  const state: ICreateRoomStateEvent[] = [ENCRYPTION_STATE];
  if (details.photo) {
    const { content_uri: url } = await client.uploadContent(details.photo);
    state.push({ type: EventType.RoomAvatar, state_key: "", content: { url } });
  }
  const room = await withRateLimitRetry(() =>
    client.createRoom({
      preset: Preset.PrivateChat,
      name: details.name.trim() || namesWithYou(people),
      topic: details.description.trim() || undefined,
      invite: people.map(({ userId }) => userId),
      initial_state: state,
    }),
  );
  return room.room_id;
}
