import type { Room } from "matrix-js-sdk";
import { scrollPlaces } from "../../../messages/list/scrolling/scrollPlaces.ts";
import type { OpenChat } from "../openChat.ts";

type JumpedTo = Pick<OpenChat, "contextRows" | "stretches">;

const left = new WeakMap<Room, JumpedTo>();

/** Whoever leaves a chat at a message from outside of its loaded history finds it there again. Else a visit begins anew. */
export function takeUpStretches(room: Room, closed: AbortSignal): JumpedTo {
  const jumpedTo = left.get(room) ?? { contextRows: new Map(), stretches: [] };
  left.delete(room);
  closed.addEventListener("abort", () => {
    const place = scrollPlaces.get(room.roomId);
    if (place && jumpedTo.contextRows.has(place.id)) left.set(room, jumpedTo);
  });
  return jumpedTo;
}
