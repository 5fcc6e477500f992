import { EventType, MatrixError, RelationType, type Room } from "matrix-js-sdk";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { sendOrCancel } from "../../app/client/sending/pendingEvents.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { relationOf } from "../../model/messages/content/eventContent.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import { findRow, updateRowEverywhere } from "../../model/messages/roomTimelines.ts";
import type { ReactionSummary } from "../../model/messages/timelineEvent.ts";
import { standingReactions } from "./collectReactions.ts";

/** Taken back in this page. The room holds them until the deletion comes back from the server. */
const redactedReactionIds = new Set<string>();

/** By room, message and emoji: the last toggle that was asked for. */
const reactionChains = new Map<string, Promise<void>>();

/** Adds the user's reaction or takes it back. It shows at once, and is undone when the server doesn't take it. */
export async function toggleReaction(
  roomId: string,
  eventId: string,
  key: string,
  onFailure: () => void,
): Promise<void> {
  if (!isServerEventId(eventId)) return;
  const chainKey = JSON.stringify([roomId, eventId, key]);
  const toggle = (reactionChains.get(chainKey) ?? Promise.resolve())
    .then(() => toggleNow(roomId, eventId, key))
    .catch(onFailure);
  reactionChains.set(chainKey, toggle);
  await toggle;
  if (reactionChains.get(chainKey) === toggle) reactionChains.delete(chainKey);
}

async function toggleNow(roomId: string, eventId: string, key: string): Promise<void> {
  const row = findRow(roomId, eventId);
  if (!row) return;
  const reacted = row.reactions?.some((summary) => summary.key === key && summary.reacted) ?? false;
  // Before the client is asked for, which may still be starting.
  showOwnReaction(roomId, eventId, key, !reacted);
  try {
    const client = await clientFor(roomId);
    const room = client.getRoom(roomId);
    const ownId = room && findOwnReactionId(room, eventId, key);
    const stands = !ownId || !reacted;
    // The rows may have been built anew meanwhile.
    showOwnReaction(roomId, eventId, key, stands);
    if (ownId && reacted) {
      await sendOrCancel(client, roomId, (txnId) => client.redactEvent(roomId, ownId, txnId));
      redactedReactionIds.add(ownId);
    } else if (!ownId) {
      const content = { "m.relates_to": { rel_type: RelationType.Annotation, event_id: eventId, key } } as const;
      await sendOrCancel(client, roomId, (txnId) => client.sendEvent(roomId, EventType.Reaction, content, txnId));
    }
    // They can also be built anew just before the client holds the reaction. The next tap goes by what they say.
    showOwnReaction(roomId, eventId, key, stands);
  } catch (error) {
    if (error instanceof MatrixError && error.errcode === "M_DUPLICATE_ANNOTATION") return;
    showOwnReaction(roomId, eventId, key, reacted);
    throw error;
  }
}

/** From the server's answer on, a pending reaction has its real ID. */
function findOwnReactionId(room: Room, eventId: string, key: string): string | undefined {
  const own = standingReactions(room).findLast((reaction) => {
    const relation = relationOf(reaction);
    return (
      reaction.getSender() === room.myUserId &&
      relation?.event_id === eventId &&
      relation.key === key &&
      !redactedReactionIds.has(reaction.getId() ?? "")
    );
  });
  return own?.getId();
}

/** Only the user's own part: what others add while the request runs survives its undoing. */
function showOwnReaction(roomId: string, eventId: string, key: string, reacted: boolean): void {
  const me = useSessionStore.getState().userId;
  if (!me) return;
  const shown = findRow(roomId, eventId)?.reactions ?? [];
  const summary = shown.find((known) => known.key === key);
  // Its place among the others stays, too.
  if ((summary?.reacted ?? false) === reacted) return;
  const senders = summary?.senders.filter((id) => id !== me) ?? [];
  if (reacted) senders.push(me);
  const changed: ReactionSummary[] = senders.length > 0 ? [{ key, count: senders.length, senders, reacted }] : [];
  updateRowEverywhere(roomId, eventId, { reactions: [...shown.filter((known) => known.key !== key), ...changed] });
}
