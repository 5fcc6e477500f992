import type { MatrixClient } from "matrix-js-sdk";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { isAndroid, isIOS } from "../../app/platform.ts";
import { isJoined } from "../../model/rooms/findDirectChats.ts";
import type { HandedAlertKeys } from "./alertKeyRules.ts";
import { alertKeysBridge } from "./alertKeysBridge.ts";

/*
 * The phone reads encrypted notifications with room keys that the page hands over. After a reload it gets
 * the newest ones again.
 */
export const handedAlertKeys: HandedAlertKeys = new Map();

/** When each session was last seen in use. */
export const sessionLastUsed = new Map<string, number>();

let forgettings = 0;

/** How often all keys were forgotten. A hand-over that began before the last time must not bring them back. */
export const timesForgotten = (): number => forgettings;

export const alertKeysSupported = (): boolean => isAndroid() || isIOS();

/** Looks through what the client holds of the user's rooms. */
export function noteSessionUse(client: MatrixClient): void {
  for (const room of client.getRooms().filter(isJoined)) {
    for (const event of room.getLiveTimeline().getEvents()) {
      const sessionId: unknown = event.getWireContent().session_id;
      if (typeof sessionId !== "string") continue;
      sessionLastUsed.set(sessionId, Math.max(event.getTs(), sessionLastUsed.get(sessionId) ?? 0));
    }
  }
}

/** Of one room, or of all; here and on the phone. */
export function forgetAlertKeys(roomId?: string): void {
  if (roomId) {
    for (const [sessionId, handed] of handedAlertKeys) {
      if (handed.roomId === roomId) handedAlertKeys.delete(sessionId);
    }
  } else {
    forgettings += 1;
    handedAlertKeys.clear();
    sessionLastUsed.clear();
  }
  alertKeysBridge()?.forget(roomId ?? "");
}

export function forgetAllAlertKeys(): void {
  if (alertKeysSupported()) forgetAlertKeys();
}

/** Passes on what the phone could not read. */
export function reportAlertOutcome(): void {
  try {
    const outcome = alertKeysBridge()?.takeOutcome?.();
    if (outcome) reportClientError("alert-unreadable", outcome);
  } catch {
    // An older app has no outcome to give.
  }
}
