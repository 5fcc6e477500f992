import { ClientEvent, type MatrixClient, RoomEvent, SyncState } from "matrix-js-sdk";
import type { RequestStep } from "../outgoingSteps.ts";

const SAVE_DELAY_MS = 1000;
/**
 * All rooms are written each time, megabytes of a large account: the more rooms, the longer the rest between two saves.
 * What the user has sent is missed most, and waits least.
 */
const REST_PER_ROOM_MS = { sent: 10, received: 100 };

/**
 * The library saves the rooms every five minutes. A page that starts without a connection would lack all that was said
 * since, the user's own messages too.
 */
export function saveRoomsSooner(client: MatrixClient): void {
  let news: keyof typeof REST_PER_ROOM_MS | undefined;
  let planned: { at: number; timer: ReturnType<typeof setTimeout> } | undefined;
  let savedAt = -Infinity;
  let saving = Promise.resolve();

  function save(): void {
    if (!planned) return;
    clearTimeout(planned.timer);
    planned = undefined;
    savedAt = performance.now();
    // The library skips a save that is asked for during another.
    saving = saving.then(() => (client.clientRunning ? client.store.save(true) : undefined));
  }
  function planSave(restMs: number): void {
    const at = Math.max(performance.now(), savedAt + restMs) + SAVE_DELAY_MS;
    if (planned && planned.at <= at) return;
    clearTimeout(planned?.timer);
    planned = { at, timer: setTimeout(save, at - performance.now()) };
  }

  client.on(RoomEvent.Timeline, (_event, _room, _toStart, _removed, { liveEvent }) => {
    if (liveEvent) news ??= "received";
  });
  const onRecord = () => (news ??= "received");
  client.on(RoomEvent.Tags, onRecord).on(RoomEvent.AccountData, onRecord).on(ClientEvent.AccountData, onRecord);
  client.on(RoomEvent.LocalEchoUpdated, (event) => {
    if (!event.status) news = "sent";
  });
  // The store is handed a sync only after its events were told of. The first one the library saves by itself.
  client.on(ClientEvent.Sync, (state, previous) => {
    if (state !== SyncState.Syncing) return;
    if (news && previous !== SyncState.Prepared) planSave(REST_PER_ROOM_MS[news] * client.getRooms().length);
    news = undefined;
  });
  // A phone ends a hidden page without notice.
  const onVisibility = () => document.hidden && save();
  document.addEventListener("visibilitychange", onVisibility);
  client.on(ClientEvent.Sync, (state) => {
    if (state === SyncState.Stopped) document.removeEventListener("visibilitychange", onVisibility);
  });
}

/**
 * A page begins where its kept rooms end, and the last page has asked from there already. A homeserver that remembers its
 * answers would tell everything since again, one sync at a time. Under a filter that is new to it, it answers with the present.
 */
export const catchUpAtOnce: RequestStep = (client, pass) => {
  // Leaves out a kind of event that doesn't exist. The same for every try: a slow answer may be ready by the next.
  const novelty = { presence: { not_types: [`com.wyndlark.start.${Date.now()}`] } };
  let caughtUp = false;
  return async (...args) => {
    const [method, path, query, ...rest] = args;
    if (caughtUp || path !== "/sync" || !query?.since) return await pass(...args);
    const usual = client.store.getFilter(client.getSafeUserId(), String(query.filter));
    const filter = usual ? JSON.stringify({ ...usual.getDefinition(), ...novelty }) : query.filter;
    const answer = await pass(method, path, { ...query, filter }, ...rest);
    caughtUp = true;
    return answer;
  };
};
