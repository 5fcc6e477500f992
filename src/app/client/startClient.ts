import {
  ClientEvent,
  createClient,
  HttpApiEvent,
  type IndexedDBStore,
  type MatrixClient,
  MemoryCryptoStore,
  PendingEventOrdering,
} from "matrix-js-sdk";
import type { CryptoBackend } from "matrix-js-sdk/lib/common-crypto/CryptoBackend.js";
import { reportClientError, setReportUser } from "../errors/clientErrorReports.ts";
import { type Credentials, writeCredentials } from "../session/credentials.ts";
import { loadSessionSteps, startSteps } from "../session/sessionSteps.ts";
import { useSessionStore } from "../session/sessionStore.ts";
import { LAST_DEVICE_KEY, LAST_USER_KEY, saveDurableDeviceId } from "../session/signIn/durableDevice.ts";
import { askForLastingStorage } from "../storage/lastingStorage.ts";
import { deviceStorage } from "../storage/quietStorage.ts";
import { clientLogger } from "./clientLogger.ts";
import { getStartUnderWay, sessionLost, setActiveClient, setStartUnderWay } from "./clientState.ts";
import { ownClient } from "./clientTab.ts";
import { preloadCryptoModule } from "./crypto/cryptoModule.ts";
import { reportWasmProgress, setWasmProgressListener } from "./crypto/loadProgress.ts";
import type { CryptoStart } from "./crypto/openCryptoStore.ts";
import { startCrypto } from "./crypto/startCrypto.ts";
import { dropClient } from "./dropClient.ts";
import { passOnNews } from "./events/passOnNews.ts";
import { readAsMessages } from "./events/readAsMessages.ts";
import { onFirstPrepared } from "./firstSync/onFirstPrepared.ts";
import { loadPresentMembers } from "./loadPresentMembers.ts";
import { nameRoom } from "./nameRoom.ts";
import { followLine } from "./onLineBack.ts";
import { installOutgoingSteps, type OutgoingSteps } from "./outgoingSteps.ts";
import { installOwnMembershipFix } from "./ownMembership.ts";
import { dropRoomsWithHoles } from "./roomStore/dropRoomsWithHoles.ts";
import { saveRoomsSooner } from "./roomStore/keepRoomsCurrent.ts";
import { createRoomStore, openRoomStore } from "./roomStore/roomStore.ts";
import { secretStorageKeyCallback } from "./secretStorageKey.ts";
import { createSendScheduler } from "./sending/sendScheduler.ts";
import { transactionIds } from "./sending/transactionIds.ts";
import { primeServerVersions } from "./serverVersions.ts";
import { deleteMatrixDatabases } from "./wipeDatabases.ts";

const UPDATING_LIMIT_MS = 60_000;
const REQUEST_LIMIT_MS = 60_000;
const FIRST_SYNC_EVENTS = 20;

const VERIFICATION_METHODS = ["m.sas.v1", "m.qr_code.show.v1", "m.qr_code.scan.v1", "m.reciprocate.v1"];

/** Whose start is under way. */
let starting: Credentials | undefined;

/**
 * Creates and starts the one client of the page, and gives it once its sync runs (not when the first sync is in). A call
 * for the same session joins the start that is under way; any other waits for it to end.
 */
export async function initClient(
  baseUrl: string,
  userId: string,
  accessToken: string,
  deviceId: string,
): Promise<MatrixClient> {
  const session: Credentials = { homeserver: baseUrl, userId, accessToken, deviceId };
  writeCredentials(session);
  for (let start = getStartUnderWay(); start; start = getStartUnderWay()) {
    console.info("[Init] Initialization already in progress, waiting for it to complete...");
    const isSame = starting !== undefined && sameSession(starting, session);
    const client = await start.catch(() => undefined);
    if (client && isSame) {
      reportWasmProgress("complete", 100, "Encryption ready (cached session)");
      return client;
    }
    if (!client) console.info("[Init] Previous initialization failed, starting new attempt");
  }
  starting = session;
  const start = startClient(session).finally(() => setStartUnderWay(undefined));
  setStartUnderWay(start);
  return await start;
}

const sameSession = (one: Credentials, other: Credentials) =>
  one.homeserver === other.homeserver &&
  one.userId === other.userId &&
  one.accessToken === other.accessToken &&
  one.deviceId === other.deviceId;

async function startClient(session: Credentials): Promise<MatrixClient> {
  try {
    const { beforeStart, outgoing } = await loadSessionSteps();
    await ownClient();
    dropClient();
    const isNewHere = await makeRoomFor(session);
    await dropRoomsWithHoles(session);
    startSteps(beforeStart, session.userId);
    void askForLastingStorage();
    setReportUser(session.userId);

    const cryptoStart: CryptoStart = { running: false };
    const roomStore = createRoomStore();
    const client = createGuardedClient(session, roomStore, cryptoStart, outgoing);
    setActiveClient(client);
    // The page has nothing else to do while the worker reads the rooms.
    preloadCryptoModule();
    const hasRooms = await openRoomStore(client, roomStore);
    const stopUpdatingTimer = hasRooms ? showKeptRooms() : () => {};
    await primeServerVersions(client);

    setWasmProgressListener(useSessionStore.getState().setWasmLoadProgress);
    await startCrypto(client, session.deviceId, isNewHere, cryptoStart);
    if (!hasRooms) await lookForNewDevices(client);
    saveDurableDeviceId(session.deviceId);
    installOwnMembershipFix(client);
    loadPresentMembers(client);

    saveRoomsSooner(client);
    client.on(ClientEvent.Sync, onFirstPrepared(client, session.deviceId, stopUpdatingTimer));
    await client.startClient({
      initialSyncLimit: FIRST_SYNC_EVENTS,
      pendingEventOrdering: PendingEventOrdering.Detached,
      lazyLoadMembers: true,
    });
    return client;
  } catch (error) {
    console.error("[Init] Initialization failed:", error);
    reportClientError("startup-failed", error);
    throw error;
  }
}

/** Removes what another user or device has left in the databases. Answers whether this device never ran here before. */
async function makeRoomFor({ userId, deviceId }: Credentials): Promise<boolean> {
  const lastUser = deviceStorage.read(LAST_USER_KEY);
  const lastDevice = deviceStorage.read(LAST_DEVICE_KEY);
  if (!lastUser) {
    await deleteMatrixDatabases({ onlySavedChats: true });
  } else if (lastUser !== userId) {
    console.info(`[Security] User switch detected: ${lastUser} → ${userId}`);
    await deleteMatrixDatabases({ savedChats: true });
  } else if (lastDevice && lastDevice !== deviceId) {
    console.info(`[Security] Device ID mismatch detected for same user ${userId}`);
    await deleteMatrixDatabases({ savedChats: true });
  }
  deviceStorage.write(LAST_USER_KEY, userId);
  deviceStorage.write(LAST_DEVICE_KEY, deviceId);
  return lastUser !== userId || lastDevice !== deviceId;
}

function createGuardedClient(
  session: Credentials,
  store: IndexedDBStore,
  cryptoStart: CryptoStart,
  outgoing: OutgoingSteps,
): MatrixClient {
  const client = createClient({
    baseUrl: session.homeserver,
    userId: session.userId,
    accessToken: session.accessToken,
    deviceId: session.deviceId,
    timelineSupport: true,
    verificationMethods: VERIFICATION_METHODS,
    cryptoCallbacks: { getSecretStorageKey: secretStorageKeyCallback(() => cryptoStart.running) },
    store,
    // Where the library looks for keys of its former encryption. Left to itself it makes a database to look into; one
    // that a dying page leaves there keeps every later start waiting for the server.
    cryptoStore: new MemoryCryptoStore(),
    scheduler: createSendScheduler(),
    localTimeoutMs: REQUEST_LIMIT_MS,
    logger: clientLogger,
    roomNameGenerator: nameRoom,
  });
  // The library would follow every room's members for group calls, which nothing here shows. It has no switch for that.
  client.matrixRTC.start = () => {};
  client.on(HttpApiEvent.SessionLoggedOut, (error) => sessionLost(client, error));
  followLine(client);
  passOnNews(client);
  readAsMessages(client);
  installOutgoingSteps(client, outgoing);
  client.makeTxnId = transactionIds();
  return client;
}

/**
 * A sync that goes on from no kept one doesn't tell who has got new devices meanwhile. Those couldn't read what is sent
 * from here.
 */
async function lookForNewDevices(client: MatrixClient): Promise<void> {
  await (client.getCrypto() as CryptoBackend).markAllTrackedUsersAsDirty();
}

/** Lets the views show the kept rooms, marked as old until the server has answered. Gives what stops the clock on that. */
function showKeptRooms(): () => void {
  const { setClientReady, setSyncUpdating } = useSessionStore.getState();
  setClientReady(true);
  setSyncUpdating(true);
  const timer = setTimeout(() => setSyncUpdating(false), UPDATING_LIMIT_MS);
  return () => clearTimeout(timer);
}
