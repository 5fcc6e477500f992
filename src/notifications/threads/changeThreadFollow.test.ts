import { ClientEvent, createClient, MatrixEvent, SyncState } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { pause } from "../../app/waiting/pause.ts";
import { getThreadFollows } from "../../model/threads/unread/threadFollows.ts";
import { refollowThreadOnReply, setThreadFollow } from "./changeThreadFollow.ts";

const record = (content: object) => new MatrixEvent({ type: "im.wyndlark.thread_follows", content });

test("choices made right after a start keep those of other devices", async () => {
  const client = createClient({
    baseUrl: "http://localhost",
    userId: "@me:hs",
    fetchFn: async () => Response.json({}),
  });
  let synced = false;
  client.isInitialSyncComplete = () => synced;
  client.setAccountData = async (_type, content) => {
    client.store.storeAccountDataEvents([record(content)]);
    return {};
  };
  client.store.storeAccountDataEvents([record({ $mine: "off" })]);
  refollowThreadOnReply(client, "$mine");
  const choices = [setThreadFollow(client, "$a", "on"), setThreadFollow(client, "$b", "off")];
  await pause(0);

  client.store.storeAccountDataEvents([record({ $mine: "off", $ofTheirs: "on" })]);
  synced = true;
  client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Prepared);
  await Promise.all(choices);
  expect(getThreadFollows(client)).toEqual({ $ofTheirs: "on", $a: "on", $b: "off" });
});
