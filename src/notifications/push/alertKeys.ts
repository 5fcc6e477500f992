/*
 * Exports the client's room keys and gives the phone those it lacks, so that it can read
 * notifications on its own. startAlertKeys decides when: shortly after the start, at an interval,
 * when the page is hidden, and soon after a message was decrypted with a session not handed over
 * yet. handOverAlertKeys does the work: export, check that nothing was forgotten meanwhile, pick,
 * put, and then record. The record and the times of use are shared through alertKeysState.
 */
import {
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
} from "matrix-js-sdk";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { isJoined } from "../../model/rooms/findDirectChats.ts";
import { pickAlertKeys, rememberHandedKeys } from "./alertKeyRules.ts";
import { alertKeysBridge } from "./alertKeysBridge.ts";
import {
  alertKeysSupported,
  forgetAlertKeys,
  handedAlertKeys,
  noteSessionUse,
  reportAlertOutcome,
  sessionLastUsed,
  timesForgotten,
} from "./alertKeysState.ts";
import { nativePushState } from "./nativePushState.ts";

const ALERT_KEYS_INTERVAL_MS = 10 * 60_000;
const FIRST_HAND_OVER_MS = 1000;
/** A burst of decryptions leads to one hand-over. */
const NEW_SESSION_MS = 500;

/** Keeps the phone supplied with the room keys that it reads notifications with, while the app is closed. */
export function startAlertKeys(client: MatrixClient): () => void {
  if (!alertKeysSupported()) return () => {};
  const handOver = () => {
    // Failures end here, so a timer never leaves a rejected promise behind. Keys that weren't
    // recorded are offered again at the next hand-over.
    handOverAlertKeys(client)
      .catch((error: unknown) => {
        console.warn("[AlertKeys] Couldn't hand keys over:", error);
        reportClientError("alert-keys", error);
      })
      .finally(reportAlertOutcome);
  };
  let newSessionTimer: ReturnType<typeof setTimeout> | undefined;
  const onDecrypted = (event: MatrixEvent, error?: Error) => {
    // The session ID stands in the encrypted content as it was sent, not in the decrypted one.
    const sessionId: unknown = event.getWireContent().session_id;
    if (error || event.isDecryptionFailure() || typeof sessionId !== "string") return;
    // Reading an old message now counts as use now, so its session moves to the front of those
    // worth keeping.
    sessionLastUsed.set(sessionId, Math.max(event.getTs(), Date.now()));
    if (handedAlertKeys.has(sessionId)) return;
    // Each further decryption restarts the wait: with new sessions at 0, 200 and 400 ms, the
    // hand-over comes at 900.
    clearTimeout(newSessionTimer);
    newSessionTimer = setTimeout(handOver, NEW_SESSION_MS);
  };
  const onVisibility = () => document.visibilityState === "hidden" && handOver();

  const firstTimer = setTimeout(handOver, FIRST_HAND_OVER_MS);
  const interval = setInterval(handOver, ALERT_KEYS_INTERVAL_MS);
  client.on(MatrixEventEvent.Decrypted, onDecrypted);
  client.on(RoomEvent.MyMembership, forgetLeftRoom);
  document.addEventListener("visibilitychange", onVisibility);
  return () => {
    clearTimeout(firstTimer);
    clearTimeout(newSessionTimer);
    clearInterval(interval);
    client.off(MatrixEventEvent.Decrypted, onDecrypted);
    client.off(RoomEvent.MyMembership, forgetLeftRoom);
    document.removeEventListener("visibilitychange", onVisibility);
  };
}

function forgetLeftRoom(room: Room, membership: string): void {
  if (membership === KnownMembership.Leave || membership === KnownMembership.Ban) forgetAlertKeys(room.roomId);
}

export async function handOverAlertKeys(client: MatrixClient): Promise<void> {
  const crypto = client.getCrypto();
  if (!crypto || !alertKeysBridge() || !nativePushState.available) return;
  // Has to be read before the export is awaited; read later, it would already include a sign-out
  // that happened during the export.
  const forgotten = timesForgotten();
  const exported = await crypto.exportRoomKeys();
  // The user may have signed out or left a room meanwhile: from here to the hand-over nothing may wait.
  const bridge = alertKeysBridge();
  if (!bridge || forgotten !== timesForgotten()) return;
  noteSessionUse(client);
  const keys = exported
    .filter(({ room_id, session_key }) => session_key && isJoined(client.getRoom(room_id)))
    .map(({ session_id, room_id, session_key }) => ({ session_id, room_id, key: session_key }));
  // Nothing waits between picking and recording, so two hand-overs that overlap can't both give
  // the phone the same keys.
  const picked = pickAlertKeys(keys, sessionLastUsed, handedAlertKeys);
  if (picked.length === 0) return;
  const batch = Object.fromEntries(picked.map(({ session_id, room_id, key }) => [session_id, { room_id, key }]));
  // Throwing before the record is written keeps refused keys among those that the phone lacks.
  if (!bridge.put(JSON.stringify(batch))) throw new Error("native code couldn't keep them");
  rememberHandedKeys(handedAlertKeys, picked);
}
