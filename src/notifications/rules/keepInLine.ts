import { ClientEvent, type EmittedEvents, type MatrixClient, type MatrixEvent, SyncState } from "matrix-js-sdk";
import { hasSynced } from "../../app/client/waitForInitialSync.ts";

interface Keeping {
  /** Brings the account's rules in line with what is wanted; writes nothing when they are. */
  bring(client: MatrixClient): Promise<unknown>;
  /** Records of the account whose change may put the rules out of line. */
  records: readonly string[];
  /** Further events of the client that may. */
  events?: readonly EmittedEvents[];
  onFailure(error: unknown): void;
}

/**
 * Keeps some push rules as they should be until it is stopped. It begins with the first answer of the server, since the
 * kept copy of the rules can be old. However many changes come during a run, one more follows it.
 */
export function keepInLine(client: MatrixClient, { bring, records, events = [], onFailure }: Keeping): () => void {
  let running = false;
  let onceMore = false;
  let stopped = false;

  const run = async (): Promise<void> => {
    if (stopped || !hasSynced(client)) return;
    onceMore = running;
    if (running) return;
    running = true;
    await bring(client).catch(onFailure);
    running = false;
    if (onceMore) await run();
  };
  const onRecord = (event: MatrixEvent) => records.includes(event.getType()) && void run();
  const onSync = (state: SyncState, previous: SyncState | null) => {
    // Also after a break of the line, which may have cut a run short.
    if (state === SyncState.Syncing && previous !== state) void run();
  };

  client.on(ClientEvent.AccountData, onRecord);
  for (const event of events) client.on(event, run);
  client.on(ClientEvent.Sync, onSync);
  void run();
  return () => {
    stopped = true;
    client.off(ClientEvent.AccountData, onRecord);
    for (const event of events) client.off(event, run);
    client.off(ClientEvent.Sync, onSync);
  };
}
