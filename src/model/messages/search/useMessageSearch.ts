import { EventType, type ISearchResults, type MatrixClient } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { translate } from "../../../text/translate.ts";
import { useRoomsStore } from "../../rooms/roomsStore.ts";
import { findOnDevice } from "./findOnDevice.ts";
import { addHits, isEncryptedRoom, type MessageSearchHit, readSearchResults, searchLoadedRows } from "./searchHits.ts";

const TYPING_PAUSE_MS = 300;
/** Within this time most searches are through, and show all that they found in one go. */
const SHOW_EVERY_MS = 700;

interface Findings {
  results: readonly MessageSearchHit[];
  loading: boolean;
  /** Empty when there is none. */
  error: string;
  /** The server's answer so far, from which further pages are asked. */
  response?: ISearchResults;
}

export interface MessageSearch extends Omit<Findings, "response"> {
  /** The room is encrypted: only what this device has loaded is searched. */
  localOnly: boolean;
  hasMore: boolean;
  loadMore(): void;
  retry(): void;
}

const NOTHING: Findings = { results: [], loading: false, error: "" };

/** Finds messages in one room, or without one in all. */
export function useMessageSearch(query: string, roomId?: string): MessageSearch {
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState<Findings & { question: string }>();
  const client = getClient();
  const term = query.trim();
  const localOnly = Boolean(client && roomId && isEncryptedRoom(client, roomId));
  const question = JSON.stringify([term, roomId, localOnly, hasRooms, attempt]);

  useEffect(() => {
    if (!client || !term) return undefined;
    const unwanted = new AbortController();
    const show = (findings: Findings) => void (unwanted.signal.aborted || setAnswer({ ...findings, question }));
    const timer = setTimeout(() => void search(client, term, roomId, unwanted.signal, show), TYPING_PAUSE_MS);
    return () => {
      unwanted.abort();
      clearTimeout(timer);
      setAnswer(undefined);
    };
  }, [client, term, roomId, question]);

  const { response, ...findings } =
    answer?.question === question ? answer : { ...NOTHING, loading: Boolean(client && term) };

  async function loadMore(): Promise<void> {
    if (!client || !response?.next_batch || findings.loading) return;
    const waiting = { ...findings, response, question, loading: true, error: "" };
    setAnswer(waiting);
    // The client adds a page to the answer that it is given: after a failure, the same page must be asked for again.
    const outcome = await client
      .backPaginateRoomEventsSearch({ ...response, results: [] })
      .then(async (more) => ({
        response: more,
        results: addHits(findings.results, await readSearchResults(more, roomId)),
      }))
      .catch(() => ({ error: translate("widgets.search.moreFailed") }));
    setAnswer((now) => (now === waiting ? { ...waiting, ...outcome, loading: false } : now));
  }

  return {
    ...findings,
    localOnly,
    hasMore: Boolean(response?.next_batch),
    loadMore: () => void loadMore(),
    retry: () => setAttempt((count) => count + 1),
  };
}

/** Asks the server and goes through the device at the same time. Whoever waits for one of them sees what the other found. */
async function search(
  client: MatrixClient,
  term: string,
  roomId: string | undefined,
  unwanted: AbortSignal,
  show: (findings: Findings) => void,
): Promise<void> {
  let findings: Findings = { ...NOTHING, loading: true };
  let found: readonly MessageSearchHit[] = [];
  const take = (hits: readonly MessageSearchHit[]) => void (found = [...found, ...hits]);
  function showFound(news?: Partial<Findings>): void {
    findings = { ...findings, ...news, results: addHits(findings.results, found) };
    found = [];
    show(findings);
  }

  async function searchHere(): Promise<void> {
    take(await searchLoadedRows(client, term, roomId, unwanted));
    // In one room, whatever is found later is older, and stands below these.
    if (roomId) showFound();
    await searchDevice(client, term, roomId, unwanted, take);
  }

  const timer = setInterval(showFound, SHOW_EVERY_MS);
  unwanted.addEventListener("abort", () => clearInterval(timer));
  const [answered] = await Promise.all([searchServer(client, term, roomId, take), searchHere()]);
  clearInterval(timer);
  showFound({ ...answered, loading: false });
}

/** The liveliest chats come first. */
async function searchDevice(
  client: MatrixClient,
  term: string,
  roomId: string | undefined,
  unwanted: AbortSignal,
  take: (hits: readonly MessageSearchHit[]) => void,
): Promise<void> {
  const chats = useRoomsStore.getState().getRooms();
  for (const id of roomId ? [roomId] : chats.map((chat) => chat.roomId)) {
    const room = isEncryptedRoom(client, id) && client.getRoom(id);
    if (room && !unwanted.aborted) take(await findOnDevice(room, term, unwanted));
  }
}

async function searchServer(
  client: MatrixClient,
  term: string,
  roomId: string | undefined,
  take: (hits: readonly MessageSearchHit[]) => void,
): Promise<Partial<Findings>> {
  // A room that the client doesn't hold yet may be encrypted too, and then the words must stay on the device.
  if (roomId && (!client.getRoom(roomId) || isEncryptedRoom(client, roomId))) return {};
  try {
    const filter = { limit: 50, types: [EventType.RoomMessage], ...(roomId && { rooms: [roomId] }) };
    const response = await client.searchRoomEvents({ term, filter });
    take(await readSearchResults(response, roomId));
    return { response };
  } catch {
    return { error: translate("shared.errors.searchFailed") };
  }
}
