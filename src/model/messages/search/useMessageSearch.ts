import { EventType, type ISearchResults, type MatrixClient } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { translate } from "../../../text/translate.ts";
import { isEncryptedRoom, mergeSearchResults, type MessageSearchHit, searchLoadedRows } from "./searchHits.ts";

const TYPING_PAUSE_MS = 300;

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
    let wanted = true;
    const timer = setTimeout(async () => {
      const findings = await search(client, term, roomId);
      if (wanted) setAnswer({ ...findings, question });
    }, TYPING_PAUSE_MS);
    return () => {
      wanted = false;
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
        results: await mergeSearchResults(findings.results, more, roomId),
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

async function search(client: MatrixClient, term: string, roomId?: string): Promise<Findings> {
  const results = searchLoadedRows(client, term, roomId);
  // A room that the client doesn't hold yet may be encrypted too, and then the words must stay on the device.
  if (roomId && (!client.getRoom(roomId) || isEncryptedRoom(client, roomId))) return { ...NOTHING, results };
  try {
    const filter = { limit: 50, types: [EventType.RoomMessage], ...(roomId && { rooms: [roomId] }) };
    const response = await client.searchRoomEvents({ term, filter });
    return { ...NOTHING, response, results: await mergeSearchResults(results, response, roomId) };
  } catch {
    return { ...NOTHING, results, error: translate("shared.errors.searchFailed") };
  }
}
