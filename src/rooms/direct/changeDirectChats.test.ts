/*
 * Files two direct chats at once against a small pretend server, while a third entry reaches that
 * server from another device. Both calls wait for the first sync and then write, and the result
 * must hold all three.
 */
import { ClientEvent, createClient, MatrixEvent, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { readDirectChats } from "../../model/rooms/directChats.ts";
import { recordDMInMDirect } from "./changeDirectChats.ts";

test("chats filed at once, before the server has answered, keep each other and another device's", async () => {
  let held = {};
  const echo = (content: object) => {
    const event = new MatrixEvent({ type: "m.direct", content });
    client.store.storeAccountDataEvents([event]);
    client.emit(ClientEvent.AccountData, event);
  };
  // A write replaces the whole content, so whatever the client leaves out of it is lost.
  const fetchFn: typeof fetch = async (_address, request) => {
    if (request?.method === "GET") return Response.json(held);
    held = await new Response(request?.body).json();
    // The echo comes after the answer: until then the device's own copy lacks what was just
    // written.
    setTimeout(() => echo(held), 10);
    return Response.json({});
  };
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs", fetchFn });
  client.clientRunning = true;
  const synced = vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(false);

  const filing = Promise.all([recordDMInMDirect(client, "!bo", "@bo:hs"), recordDMInMDirect(client, "!cy", "@cy:hs")]);
  // Lets both calls get as far as their wait before the other device's entry appears.
  await new Promise((resolve) => setTimeout(resolve));
  // It is on the server, and this device hasn't heard of it.
  held = { "@di:hs": ["!di"] };
  synced.mockReturnValue(true);
  client.emit(ClientEvent.Sync, SyncState.Syncing, null);
  await filing;
  expect(Object.fromEntries(readDirectChats(client))).toEqual({
    "@bo:hs": ["!bo"],
    "@cy:hs": ["!cy"],
    "@di:hs": ["!di"],
  });
});
