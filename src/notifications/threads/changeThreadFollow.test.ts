/*
 * Checks that thread choices made before the first sync are added to the server's newest record
 * and don't overwrite it with the client's older copy.
 */
import { ClientEvent, createClient, MatrixEvent, SyncState } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { pause } from "../../app/waiting/pause.ts";
import { getThreadFollows } from "../../model/threads/unread/threadFollows.ts";
import { refollowThreadOnReply, setThreadFollow } from "./changeThreadFollow.ts";

const record = (content: object) => new MatrixEvent({ type: "im.wyndlark.thread_follows", content });

test("choices made right after a start keep those of other devices", async () => {
  let onServer: object = { $mine: "off" };
  const client = createClient({
    baseUrl: "http://localhost",
    userId: "@me:hs",
    // Each request is answered with what onServer holds at that moment, so a late read sees later
    // changes.
    fetchFn: async () => Response.json(onServer),
  });
  let synced = false;
  client.isInitialSyncComplete = () => synced;
  // A save replaces the whole record, on the server and in the client's store, so an entry missing
  // from content is lost.
  client.setAccountData = async (_type, content) => {
    onServer = content;
    client.store.storeAccountDataEvents([record(content)]);
    return {};
  };
  client.store.storeAccountDataEvents([record(onServer)]);
  refollowThreadOnReply(client, "$mine");
  const choices = [setThreadFollow(client, "$a", "on"), setThreadFollow(client, "$b", "off")];
  // Gives the choices the chance to write too early, while synced is still false.
  await pause(0);

  // The second of these is so new that no sync has told of it.
  client.store.storeAccountDataEvents([record({ $mine: "off", $ofTheirs: "on" })]);
  // $alsoTheirs is only on the server. It can survive only if the record is read from there before
  // the save.
  onServer = { $mine: "off", $ofTheirs: "on", $alsoTheirs: "off" };
  synced = true;
  client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Prepared);
  await Promise.all(choices);
  // $mine is gone because the reply took back its "off"; the entries of the other devices stand
  // beside both new choices.
  expect(getThreadFollows(client)).toEqual({ $ofTheirs: "on", $alsoTheirs: "off", $a: "on", $b: "off" });
});
