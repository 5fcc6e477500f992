import type { IToDeviceEvent, MatrixClient } from "matrix-js-sdk";
import type { CryptoBackend } from "matrix-js-sdk/lib/common-crypto/CryptoBackend.js";
import { requestResult, transactionDone } from "../../storage/openDatabase.ts";
import { deviceStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";
import { CRYPTO_DATABASE } from "../wipeDatabases.ts";
import { isIndexedDbCorruption } from "./databaseHealth.ts";
import { startOver } from "./startOver.ts";

/*
 * The first key from another device comes in a message that opens a session with it. The crypto module saves that
 * session, with the message used up, and only in a second step the key. When the page ends in between, the server brings
 * the message again, but nothing can read it any more, and what the key unlocks is lost for good.
 *
 * So a note says what the store held before. A start that finds one takes the half-done step back.
 */
const NOTE_KEY = "crypto_keys_arriving";
const SESSIONS = "session";
/** One for each message that was read, written together with the key that it brought. */
const READ_MESSAGES = "olm_hashes";
const OPENS_SESSION = 0;

/** What the store holds of one other device. */
interface DeviceRecords {
  senderKey: string;
  sessions: string[];
  readMessages: number;
}

/** For a client whose encryption runs, before its first sync. */
export function noteArrivingKeys(client: MatrixClient): void {
  // The library keeps this side of its encryption out of the public type.
  const crypto = client.getCrypto() as CryptoBackend;
  const receive = crypto.processSyncChanges.bind(crypto);
  crypto.processSyncChanges = async (changes) => {
    const senderKeys = new Set(changes.toDeviceEvents.flatMap(sessionOpener));
    if (senderKeys.size > 0) {
      await inCryptoStore("readonly", async (store) => {
        deviceStorage.writeJSON(NOTE_KEY, await Promise.all([...senderKeys].map((key) => recordsOf(store, key))));
      });
    }
    const received = await receive(changes).catch((error: unknown) => keepUnsaved(client, error));
    if (senderKeys.size > 0) deviceStorage.remove(NOTE_KEY);
    return received;
  };
}

/**
 * The library goes on after a failure, and with its next request the server forgets the keys that came. Where the store
 * refused them, a new page gets them once more. This one couldn't read them again.
 */
async function keepUnsaved(client: MatrixClient, error: unknown): Promise<never> {
  if (!isIndexedDbCorruption(error)) deviceStorage.remove(NOTE_KEY);
  else if (client.clientRunning) {
    console.error("[E2EE] Couldn't save what a sync brought; loading the page anew:", error);
    await startOver(client);
  }
  throw error;
}

/** Before the crypto module opens its store. */
export async function undoHalfArrivedKeys(): Promise<void> {
  const note = deviceStorage.readJSON(NOTE_KEY);
  if (!Array.isArray(note)) return;
  await inCryptoStore("readwrite", async (store) => {
    for (const before of note.filter(isDeviceRecords)) {
      const now = await recordsOf(store, before.senderKey);
      if (now.readMessages !== before.readMessages) continue;
      const sessions = store.objectStore(SESSIONS);
      for (const key of now.sessions.filter((session) => !before.sessions.includes(session))) {
        if (hasOnlyReceived(await requestResult(sessions.get(key)))) sessions.delete(key);
      }
    }
  });
  deviceStorage.remove(NOTE_KEY);
}

/** The page may have sent with a new session meanwhile, or begun one itself: the other device then answers in it. */
function hasOnlyReceived(stored: unknown): boolean {
  const session: unknown = typeof stored === "string" ? JSON.parse(atob(stored)) : undefined;
  const ratchet = isRecord(session) && isRecord(session.pickle) ? session.pickle.sending_ratchet : undefined;
  return isRecord(ratchet) && ratchet.type === "inactive";
}

function sessionOpener({ content }: IToDeviceEvent): string[] {
  const { sender_key: senderKey, ciphertext } = isRecord(content) ? content : {};
  const parts = isRecord(ciphertext) ? Object.values(ciphertext) : [];
  const opens = parts.some((part) => isRecord(part) && part.type === OPENS_SESSION);
  return opens && typeof senderKey === "string" ? [senderKey] : [];
}

async function recordsOf(store: IDBTransaction, senderKey: string): Promise<DeviceRecords> {
  const range = IDBKeyRange.bound(`${senderKey}\u001D`, `${senderKey}\u001E`);
  const [sessions, readMessages] = await Promise.all([
    requestResult(store.objectStore(SESSIONS).getAllKeys(range)),
    requestResult(store.objectStore(READ_MESSAGES).count(range)),
  ]);
  return { senderKey, sessions: sessions.map(String), readMessages };
}

const isDeviceRecords = (value: unknown): value is DeviceRecords =>
  isRecord(value) && typeof value.senderKey === "string" && Array.isArray(value.sessions);

async function inCryptoStore(mode: IDBTransactionMode, work: (store: IDBTransaction) => Promise<void>): Promise<void> {
  let database: IDBDatabase | undefined;
  try {
    const opening = indexedDB.open(CRYPTO_DATABASE);
    // Only the crypto module may create it.
    opening.addEventListener("upgradeneeded", () => opening.transaction?.abort());
    database = await requestResult(opening);
    const transaction = database.transaction([SESSIONS, READ_MESSAGES], mode);
    await Promise.all([transactionDone(transaction), work(transaction)]);
  } catch (error) {
    // A precaution must hold up neither the keys nor the start.
    console.warn("[E2EE] Couldn't look after arriving keys:", error);
  } finally {
    database?.close();
  }
}
