import type { MatrixClient } from "matrix-js-sdk";

/* What was deleted while this page listened. An answer of the server that was on its way by then still has it. */

const deleted = new WeakMap<MatrixClient, Set<string>>();

export function noteDeletion(client: MatrixClient, eventId: string): void {
  deleted.set(client, (deleted.get(client) ?? new Set()).add(eventId));
}

export const wasDeleted = (client: MatrixClient, eventId: string): boolean =>
  deleted.get(client)?.has(eventId) === true;

/** Changes with every deletion. */
export const countDeletions = (client: MatrixClient): number => deleted.get(client)?.size ?? 0;
