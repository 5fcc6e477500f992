/*
 * Asks the server which of the rooms the user has left now hold an invitation, and puts those back
 * into the client by hand. The request goes beside the client's own sync, so its reply changes
 * nothing until the state and membership are set here. From then on a listener carries later
 * membership changes into the restored rooms. A failure is logged and leaves the start to go on.
 */
import { EventType, type IEvent, KnownMembership, type MatrixClient, Method, RoomEvent } from "matrix-js-sdk";

interface InvitesReply {
  rooms?: { invite?: Record<string, { invite_state?: { events?: Partial<IEvent>[] } }> };
}

/**
 * In a sync filter an empty list of types lets no event through, which keeps the reply small.
 */
const NOTHING = { types: [] };

/** The kept copy of the sync forgets an invitation into a room that the user had left: those rooms are asked for once. */
export async function recoverLostInvites(client: MatrixClient): Promise<void> {
  const left = client.getRooms().filter((room) => room.getMyMembership() === KnownMembership.Leave);
  if (left.length === 0) return;
  try {
    const invites = await fetchInvites(
      client,
      left.map(({ roomId }) => roomId),
    );
    // The user's membership may have changed while the request ran, so it is checked again.
    const restored = left.filter((room) => invites[room.roomId] && room.getMyMembership() === KnownMembership.Leave);
    for (const room of restored) {
      const state = invites[room.roomId]?.invite_state?.events ?? [];
      // Events in a sync reply don't name their room, so the ID is added before they are mapped.
      room.currentState.setStateEvents(state.map((raw) => client.getEventMapper()({ ...raw, room_id: room.roomId })));
      // The state has to be in place first, as the recalculation after this derives the room's
      // name from it.
      room.updateMyMembership(KnownMembership.Invite);
      room.recalculate();
    }
    if (restored.length > 0) applyMyMembershipUpdates(client, new Set(restored.map(({ roomId }) => roomId)));
  } catch (error) {
    console.warn("[useRooms] Couldn't check for invitations:", error);
  }
}

async function fetchInvites(client: MatrixClient, roomIds: string[]) {
  const room = { rooms: roomIds, timeline: { limit: 0 }, state: NOTHING, ephemeral: NOTHING, account_data: NOTHING };
  const filter = JSON.stringify({ presence: NOTHING, account_data: NOTHING, room });
  // Without a `since` token the server reports the invitations that stand now, and the zero
  // timeout keeps it from waiting for news.
  const reply = await client.http.authedRequest<InvitesReply>(Method.Get, "/sync", { timeout: "0", filter });
  return reply.rooms?.invite ?? {};
}

/** In a room whose state was set by hand, the answer to the invitation has to be set by hand too. */
function applyMyMembershipUpdates(client: MatrixClient, roomIds: ReadonlySet<string>): void {
  // Passes over older history, removed events and other people's memberships. When the user's own
  // goes from invite to join, both the room's state and its membership follow.
  client.on(RoomEvent.Timeline, (event, room, toStartOfTimeline, removed, data) => {
    if (!room || !roomIds.has(room.roomId) || toStartOfTimeline || removed) return;
    if (data.timeline !== room.getLiveTimeline() || event.getType() !== EventType.RoomMember) return;
    const { membership } = event.getContent();
    if (event.getStateKey() !== room.myUserId || !membership || membership === room.getMyMembership()) return;
    room.currentState.setStateEvents([event]);
    room.updateMyMembership(membership);
  });
}
