import { ClientEvent, type MatrixEvent, type Room, RoomEvent } from "matrix-js-sdk";

/** People stop to think, and a message takes a moment to arrive: the dots don't flicker for that. */
const TYPING_STOP_GRACE_MS = 6000;

/** Reports who else is typing in a room, in the order in which they began. The answer ends that. */
export function watchTypingUsers(room: Room, report: (userIds: readonly string[]) => void): () => void {
  /** Each with the timer of their removal, once they have stopped. */
  const typing = new Map<string, ReturnType<typeof setTimeout> | undefined>();
  let noticed: string[] = [];

  function remove(userId: string): void {
    clearTimeout(typing.get(userId));
    if (typing.delete(userId)) report([...typing.keys()]);
  }
  /** After each sync, not on the members' own event: the client stops passing that on once a timeline was reset. */
  function readNotices(): void {
    const before = noticed;
    const others = room.getMembers().filter((member) => member.typing && member.userId !== room.myUserId);
    noticed = others.map(({ userId }) => userId);
    for (const userId of noticed.filter((id) => !before.includes(id))) {
      clearTimeout(typing.get(userId));
      report([...typing.set(userId, undefined).keys()]);
    }
    for (const userId of before.filter((id) => !noticed.includes(id) && typing.has(id))) {
      typing.set(
        userId,
        setTimeout(() => remove(userId), TYPING_STOP_GRACE_MS),
      );
    }
  }
  function onTimeline(event: MatrixEvent, _room: unknown, toStart: boolean | undefined, removed: boolean): void {
    if (!toStart && !removed && !event.isState()) remove(event.getSender() ?? "");
  }

  readNotices();
  room.client.on(ClientEvent.Sync, readNotices);
  room.on(RoomEvent.Timeline, onTimeline);
  return () => {
    room.client.off(ClientEvent.Sync, readNotices);
    room.off(RoomEvent.Timeline, onTimeline);
    for (const timer of typing.values()) clearTimeout(timer);
  };
}
