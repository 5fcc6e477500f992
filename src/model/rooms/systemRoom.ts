import type { Room } from "matrix-js-sdk";

/** The server's room for sign-in approvals isn't a chat. */
export function isSystemRoom(room: Room | null | undefined): boolean {
  return room?.getType() === "com.wyndlark.system";
}
