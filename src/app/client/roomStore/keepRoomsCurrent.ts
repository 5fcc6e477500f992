import { ClientEvent, type MatrixClient, RoomEvent, SyncState } from "matrix-js-sdk";

const SAVE_DELAY_MS = 1000;
/** All rooms are written each time: the longer that takes, the longer the rest until the next save. */
const REST_PER_SAVE = 50;
const LONGEST_REST_MS = 15_000;

/**
 * The library saves the rooms every five minutes. A page that starts without a connection would lack all that was said
 * since, the user's own messages too.
 */
export function saveRoomsSooner(client: MatrixClient): void {
  let hasNews = false;
  let isUnsaved = false;
  let resting = false;

  async function save(): Promise<void> {
    if (!isUnsaved || !client.clientRunning) return;
    isUnsaved = false;
    await client.store.save(true);
  }
  function saveAfter(delayMs: number): void {
    resting = true;
    setTimeout(async () => {
      resting = isUnsaved;
      if (!resting) return;
      const began = performance.now();
      await save();
      saveAfter(Math.min(LONGEST_REST_MS, SAVE_DELAY_MS + REST_PER_SAVE * (performance.now() - began)));
    }, delayMs);
  }

  client.on(RoomEvent.Timeline, (_event, _room, _toStart, _removed, { liveEvent }) => (hasNews ||= Boolean(liveEvent)));
  client.on(RoomEvent.LocalEchoUpdated, (event) => (hasNews ||= !event.status));
  // The store is handed a sync only after its events were told of. The first one the library saves by itself.
  client.on(ClientEvent.Sync, (state, previous) => {
    if (state !== SyncState.Syncing) return;
    isUnsaved ||= hasNews && previous !== SyncState.Prepared;
    hasNews = false;
    if (isUnsaved && !resting) saveAfter(SAVE_DELAY_MS);
  });
  // A phone ends a hidden page without notice.
  document.addEventListener("visibilitychange", () => document.hidden && void save());
}

/**
 * A page begins where its kept rooms end, and the last page has asked from there already. A homeserver that remembers its
 * answers would tell everything since again, one sync at a time. Under a filter that is new to it, it answers with the present.
 */
export function catchUpAtOnce(client: MatrixClient): void {
  // Leaves out a kind of event that doesn't exist. The same for every try: a slow answer may be ready by the next.
  const novelty = { presence: { not_types: [`com.wyndlark.start.${Date.now()}`] } };
  let caughtUp = false;
  const request = client.http.authedRequest.bind(client.http);
  client.http.authedRequest = async <Answer>(...args: Parameters<typeof request>): Promise<Answer> => {
    const [method, path, query, ...rest] = args;
    if (caughtUp || path !== "/sync" || !query?.since) return await request<Answer>(...args);
    const usual = client.store.getFilter(client.getSafeUserId(), String(query.filter));
    const filter = usual ? JSON.stringify({ ...usual.getDefinition(), ...novelty }) : query.filter;
    const answer = await request<Answer>(method, path, { ...query, filter }, ...rest);
    caughtUp = true;
    return answer;
  };
}
