import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { deviceNameFromDisplayName } from "../../model/devices/deviceNames.ts";
import { isSystemRoom } from "../../model/rooms/systemRoom.ts";
import { translate } from "../../text/translate.ts";
import { readSigninRequest, SIGNIN_RESULT_EVENT_TYPE, systemUserOf } from "./signinRequest.ts";

const EVENTS_LOOKED_AT = 30;

export interface PhoneSigninRequest {
  id: string;
  /** The new device. */
  device: string;
  choices: number[];
  expiresTs: number;
  sentTs: number;
  /** Still waits for an answer. */
  live: boolean;
}

/** Answered, closed or failed on this device since the app started. */
export const dismissedPhoneSignins = new Set<string>();

/** The newest request of the server to this user. When that one is settled, an older one is no longer worth asking. */
export function findOpenPhoneSignin(client: MatrixClient, userId: string, now: number): PhoneSigninRequest | undefined {
  const systemUserId = systemUserOf(userId);
  const newest = client
    .getRooms()
    .filter((room) => room.getMyMembership() === "join" && isSystemRoom(room))
    .flatMap((room) => listPhoneSigninRequests(room.getLiveTimeline().getEvents(), systemUserId, now))
    .toSorted((one, other) => other.sentTs - one.sentTs)[0];
  return newest?.live ? newest : undefined;
}

/** The requests among a room's latest events. Only what the server's own user wrote counts: anybody could ask the same. */
export function listPhoneSigninRequests(
  timeline: MatrixEvent[],
  systemUserId: string,
  now: number,
): PhoneSigninRequest[] {
  const events = timeline.slice(-EVENTS_LOOKED_AT).filter((event) => event.getSender() === systemUserId);
  const answered = new Set<unknown>(
    events.filter((event) => event.getType() === SIGNIN_RESULT_EVENT_TYPE).map((event) => event.getContent().id),
  );
  return events.flatMap((event) => {
    const request = readSigninRequest(event.getContent());
    if (!request) return [];
    const { id, choices, expiresTs, deviceName } = request;
    return {
      id,
      device: deviceNameFromDisplayName(deviceName ?? translate("auth.approve.aComputer")),
      choices,
      expiresTs,
      sentTs: event.getTs(),
      live: expiresTs > now && !dismissedPhoneSignins.has(id) && !answered.has(id),
    };
  });
}
