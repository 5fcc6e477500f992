import { EventType, type MatrixClient, type Room } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { holdsPublishedIdentity } from "../backup/accountIdentity.ts";
import { isIdentityElsewhere } from "../backup/identityElsewhere.ts";
import { refreshBackupStatus } from "../backup/refreshBackupStatus.ts";
import {
  hasSentFirstMessage,
  hasUnsavedBackupCode,
  isBackupOfferSnoozed,
  markFirstMessageSent,
} from "../code/backupCode.ts";
import { readCurrentBackupCode } from "../code/keptBackupCode.ts";

const ASK_AGAIN_MS = 60_000;
const LOOK_AGAIN_MS = 1000;
/** How long somebody who writes may think. */
const PAUSE_MS = 5000;
const MESSAGE_TYPES: readonly string[] = [EventType.RoomMessage, EventType.RoomMessageEncrypted];

/** Phones' keyboards tell of text only. */
const KEY_EVENTS = ["keydown", "input"];

export interface BackupOffer {
  /** Nothing where the account has no backup yet, and the app can't make one by itself. */
  code: string | null;
}

/** Hands the offer over once it is time for it. Gives the function that ends the watch. */
export function watchForOffer(userId: string, open: (offer: BackupOffer) => void): () => void {
  let stopped = false;
  let askedAt = -Infinity;
  let wroteAt = -Infinity;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const noteKey = () => {
    wroteAt = Date.now();
  };

  async function consider(isNews: (room: Room) => boolean = () => true): Promise<void> {
    const client = getClient();
    // The chat list changes with every sync; the server isn't asked about the code each time.
    if (!client || !isOfferDue(userId, isNews) || Date.now() - askedAt < ASK_AGAIN_MS) return;
    // The next words of somebody who is writing would go nowhere.
    if (isWriting(wroteAt)) return lookAgain();
    askedAt = Date.now();
    const code = await readCurrentBackupCode(client, userId);
    const isNeeded = code || (await needsUserForBackup(client));
    if (!isNeeded || stopped) return;
    if (!isWriting(wroteAt)) return open({ code });
    askedAt = -Infinity;
    lookAgain();
  }

  function lookAgain(): void {
    clearTimeout(timer);
    timer = setTimeout(() => void consider(), LOOK_AGAIN_MS);
  }

  const stopWatching = useRoomsStore.subscribe((now, before) => {
    // Reading a thousand timelines for each message that arrives would cost more than the list itself.
    void consider(({ roomId }) => !before.built || now.rooms[roomId] !== before.rooms[roomId]);
  });
  for (const type of KEY_EVENTS) document.addEventListener(type, noteKey, true);
  void consider();
  return () => {
    stopped = true;
    clearTimeout(timer);
    for (const type of KEY_EVENTS) document.removeEventListener(type, noteKey, true);
    stopWatching();
  };
}

function isWriting(wroteAt: number): boolean {
  return (
    Date.now() - wroteAt < PAUSE_MS || [...document.querySelectorAll("textarea")].some(({ value }) => value !== "")
  );
}

function isWithoutBackup(): boolean {
  const { checked, hasBackup } = useSessionStore.getState().backupStatus;
  return checked === true && !hasBackup;
}

/** A newcomer has no backup either while it is being made. */
async function needsUserForBackup(client: MatrixClient): Promise<boolean> {
  try {
    if (!(await refreshBackupStatus()) || !isWithoutBackup()) return false;
    // No start makes one any more: without another device, that takes the account's password.
    const gaveUp = useSessionStore.getState().needsFirstTimeSetup === false;
    return gaveUp ? !(await holdsPublishedIdentity(client)) : await isIdentityElsewhere(client);
  } catch (error) {
    console.warn("[Backup] Could not ask for the account's other devices:", error);
    return false;
  }
}

/** Only who has begun to use the chats has something to lose. */
function isOfferDue(userId: string, isNews: (room: Room) => boolean): boolean {
  if (!hasUnsavedBackupCode(userId) && !isWithoutBackup()) return false;
  if (!hasSentFirstMessage(userId)) {
    if (!hasOwnMessageInLiveTimelines(userId, getClient()?.getRooms().filter(isNews) ?? [])) return false;
    markFirstMessageSent(userId);
  }
  return !isBackupOfferSnoozed(userId);
}

function hasOwnMessageInLiveTimelines(userId: string, rooms: readonly Room[]): boolean {
  return rooms.some((room) =>
    room
      .getLiveTimeline()
      .getEvents()
      .some((event) => event.getSender() === userId && MESSAGE_TYPES.includes(event.getType())),
  );
}
