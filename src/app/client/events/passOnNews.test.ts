/*
 * Puts one event into a stored room, maps a page that brings it along again, and checks that
 * `passOnNews` still lets the client report a replacement of each message on that page.
 */
import { createClient, type MatrixEvent, MatrixEventEvent, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { passOnNews } from "./passOnNews.ts";

const message = (id: string, more: object = {}) => ({
  type: "m.room.message",
  room_id: "!a",
  sender: "@bo:hs",
  event_id: id,
  content: { msgtype: "m.text", body: id },
  ...more,
});

test("the client tells of an edit also where it knew another message of the same page, or an earlier edit", async () => {
  const client = createClient({ baseUrl: "https://hs", userId: "@me:hs" });
  passOnNews(client);
  const room = new Room("!a", client, "@me:hs");
  client.store.storeRoom(room);
  const edit = message("$edit");
  // This has to come before the page is mapped: only an event that the room already holds makes
  // the library go silent.
  await room.addLiveEvents([client.getEventMapper()(edit)], { addToState: false });

  const edited = message("$edited", { unsigned: { "m.relations": { "m.replace": edit } } });
  const page = [edited, message("$after")].map(client.getEventMapper());
  const told: (string | undefined)[] = [];
  client.on(MatrixEventEvent.Replaced, (event: MatrixEvent) => void told.push(event.getId()));
  const next = client.getEventMapper()(message("$next"));
  for (const event of page) event.makeReplaced(next);
  // The exact list also rules out doubled listeners, which would name an ID twice.
  expect(told).toEqual(["$edited", "$after"]);
});
