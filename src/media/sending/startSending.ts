import { ClientEvent, EventStatus, type MatrixClient, type MatrixEvent, RoomEvent, SyncState } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { transactionIdOf } from "../../app/client/events/eventLookups.ts";
import { onLineBack } from "../../app/client/onLineBack.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { usePendingUploadsStore } from "../attachments/pendingUploadsStore.ts";
import { learnUploadLimit } from "../attachments/uploadLimit.ts";
import { adoptFailedEvent } from "./own/adoptFailedEvent.ts";
import { ownMessages, withdrawnMessages } from "./own/ownMessages.ts";
import { restoreOwnMessages } from "./own/restoreOwnMessages.ts";
import { markConfirmed, settleSkipped } from "./own/settleOwnMessage.ts";
import { followWithdrawn, resumeWithdrawals } from "./own/withdrawOwnMessage.ts";
import { closeQueues, openQueues, wakeQueues } from "./queue/roomQueues.ts";

const started = new WeakSet<MatrixClient>();

/** Runs the rooms' queues for as long as this is the page's client. What is unsent by then stays on the device. */
export function startSending(client: MatrixClient): void {
  if (started.has(client)) return;
  started.add(client);
  resumeWithdrawals(client);
  const restored = restoreOwnMessages(client);

  // The first sync tells which of the restored messages have arrived, and who is in a room by now.
  let synced = false;
  function onSync(state: SyncState | null): void {
    if (state !== SyncState.Syncing) return;
    if (!synced) {
      // Before the first file is picked.
      void learnUploadLimit();
      void restored.finally(() => getClient() === client && openQueues());
    }
    synced = true;
    settleSkipped(client);
  }
  const onEvent = (event: MatrixEvent) => followOwnEvent(client, event);

  client.on(ClientEvent.Sync, onSync);
  client.on(RoomEvent.Timeline, onEvent);
  client.on(RoomEvent.LocalEchoUpdated, onEvent);
  const stopWaking = onLineBack(wakeQueues);
  onSync(client.getSyncState());

  const stopWatching = useSessionStore.subscribe(() => {
    if (getClient() === client) return;
    stopWatching();
    client.off(ClientEvent.Sync, onSync);
    client.off(RoomEvent.Timeline, onEvent);
    client.off(RoomEvent.LocalEchoUpdated, onEvent);
    stopWaking();
    closeQueues();
    for (const txnId of ownMessages.keys()) usePendingUploadsStore.getState().removeUpload(txnId);
    ownMessages.clear();
    withdrawnMessages.clear();
  });
}

function followOwnEvent(client: MatrixClient, event: MatrixEvent): void {
  if (event.getSender() !== client.getUserId()) return;
  const txnId = transactionIdOf(event) ?? answeredWith(event.getId());
  const room = client.getRoom(event.getRoomId());
  if (!txnId || !room) return;

  const message = ownMessages.get(txnId);
  if (withdrawnMessages.has(txnId)) {
    followWithdrawn(client, room.roomId, txnId, event);
  } else if (message) {
    if (!event.status) markConfirmed(message, event);
  } else if (event.status === EventStatus.NOT_SENT) {
    // Its sender hears of the failure first, and may give it up.
    setTimeout(() => getClient() === client && adoptFailedEvent(client, room, txnId, event));
  }
}

/** Not every answer of a server repeats the transaction ID. */
function answeredWith(eventId: string | undefined): string | undefined {
  return [...ownMessages.values()].find(({ row }) => row.eventId === eventId)?.txnId;
}
