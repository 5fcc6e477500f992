/*
 * Lets two real crypto machines write to each other over a fake IndexedDB, and cuts Ann's page off
 * at a chosen point of reading Bo's first message. A reload then takes back what was half done and
 * opens the same store again. Whether a message can be read afterwards shows if the right sessions
 * were kept or removed.
 */
import "fake-indexeddb/auto";
import {
  DeviceId,
  DeviceLists,
  initAsync,
  KeysUploadRequest,
  OlmMachine,
  ProcessedToDeviceEventType,
  RequestType,
  UserId,
} from "@matrix-org/matrix-sdk-crypto-wasm";
import { IDBFactory } from "fake-indexeddb";
import type { IToDeviceEvent, MatrixClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { noteArrivingKeys, undoHalfArrivedKeys } from "./arrivingKeys.ts";
import { startOver } from "./startOver.ts";

// Never settles, like a page that is about to be loaded anew: whatever waits for it must not go
// on.
vi.mock("./startOver.ts", () => ({ startOver: vi.fn(() => new Promise(() => {})) }));

/* With the real crypto module: how it lays out its store is no promise of its makers. */
await initAsync();

const DEVICE = "DEVICE";
const open = (userId: string, store?: string) => OlmMachine.initialize(new UserId(userId), new DeviceId(DEVICE), store);
/**
 * Ann's store has to end up in the database that undoHalfArrivedKeys opens. Bo gets no store name
 * and lives in memory only.
 */
const openAnn = () => open("@ann:server", "matrix-js-sdk");

/** Tells one device of another. The answer lets it begin a session. */
async function introduce(machine: OlmMachine, other: OlmMachine): Promise<() => Promise<unknown>> {
  const upload = (await other.outgoingRequests()).find((request) => request instanceof KeysUploadRequest);
  const keys = JSON.parse(upload?.body ?? "");
  const answer = (type: RequestType, field: string, value: unknown) =>
    machine.markRequestAsSent(
      "1",
      type,
      JSON.stringify({ [field]: { [other.userId.toString()]: { [DEVICE]: value } } }),
    );
  await answer(RequestType.KeysQuery, "device_keys", keys.device_keys);
  // A claim hands out a single one-time key for a device, while the upload holds many.
  const oneKey = Object.fromEntries(Object.entries(keys.one_time_keys).slice(0, 1));
  return () => answer(RequestType.KeysClaim, "one_time_keys", oneKey);
}

async function write(from: OlmMachine, to: OlmMachine): Promise<IToDeviceEvent> {
  const device = await from.getDevice(to.userId, to.deviceId);
  const content = JSON.parse((await device?.encryptToDeviceEvent("com.example.note", {})) ?? "");
  return { type: "m.room.encrypted", sender: from.userId.toString(), content };
}

async function reads(machine: OlmMachine, message: IToDeviceEvent): Promise<boolean> {
  const [read] = await machine.receiveSyncChanges(JSON.stringify([message]), new DeviceLists(), new Map());
  return read?.type === ProcessedToDeviceEventType.Decrypted;
}

/** Bo's first message reaches a page of Ann's that doesn't live to the end of it. */
async function arrive(until: "session saved" | "all saved") {
  // Each test begins with empty databases, so the note taken before the first message counts no
  // sessions and no read messages.
  vi.stubGlobal("indexedDB", new IDBFactory());
  const [ann, bo] = [await openAnn(), await open("@bo:server")];
  const annBegins = await introduce(ann, bo);
  await (
    await introduce(bo, ann)
  )();
  const first = await write(bo, ann);

  // Taken before the spy replaces it; calling the method by name inside the mock would call the
  // mock again.
  const { put } = IDBObjectStore.prototype;
  const writes = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (this: IDBObjectStore, ...args) {
    const request = put.apply(this, args);
    // The session is already saved in an earlier transaction. Aborting this one loses the read
    // message's record together with its key, so the count stays at 0 while there is one session
    // more.
    if (until === "session saved" && this.name === "olm_hashes") this.transaction.abort();
    return request;
  });
  await new Promise((ended) => {
    // Never settles, so the note isn't removed, just as when the page ends here. The outer promise
    // goes on once the reading is over, whether it worked or failed.
    const processSyncChanges = (_changes: object) => new Promise(() => void reads(ann, first).then(ended, ended));
    const crypto = { processSyncChanges };
    noteArrivingKeys({ getCrypto: () => crypto } as unknown as MatrixClient);
    void crypto.processSyncChanges({ toDeviceEvents: [first] });
  });
  writes.mockRestore();

  async function reload(): Promise<OlmMachine> {
    // The undoing comes between the closing of the old machine and the opening of the new one,
    // which would otherwise load the session that is to go.
    ann.close();
    await undoHalfArrivedKeys();
    return await openAnn();
  }
  return { ann, bo, first, annBegins, reload };
}

test("a message that was half read can be read again", async () => {
  const { first, reload } = await arrive("session saved");
  expect(await reads(await reload(), first)).toBe(true);
});

test("the session of a message that was read to its end stays", async () => {
  // The count of read messages has gone from 0 to 1 since the note, so the undoing leaves this
  // device's sessions alone.
  const { bo, reload } = await arrive("all saved");
  const ann = await reload();
  expect(await reads(ann, await write(bo, ann))).toBe(true);
});

test("a message that finds no room is left to the next page", async () => {
  const { ann, bo, reload } = await arrive("all saved");
  const next = await write(bo, ann);
  const processSyncChanges = (_changes: object) => reads(ann, next);
  const crypto = { processSyncChanges };
  // Without clientRunning, the failure would be passed on without a new start.
  const client = { getCrypto: () => crypto, clientRunning: true } as unknown as MatrixClient;
  noteArrivingKeys(client);
  const writes = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("The disk is full", "QuotaExceededError");
  });
  const goesOn = vi.fn();
  void crypto.processSyncChanges({ toDeviceEvents: [next] }).finally(goesOn);
  await vi.waitFor(() => expect(startOver).toHaveBeenCalledWith(client));
  writes.mockRestore();
  // The call must stay open: if it settled, the library would sync on, and the server would forget
  // the message.
  expect(goesOn).not.toHaveBeenCalled();
  expect(await reads(await reload(), next)).toBe(true);
});

test.each(["the half-opened one", "one of its own"])("a session that was sent with stays: %s", async (which) => {
  const page = await arrive("session saved");
  // Ann now has a session that she began herself beside the one from Bo's message. Sending makes a
  // session's ratchet active, and the undoing deletes only those that are still inactive.
  if (which === "one of its own") await page.annBegins();
  expect(await reads(page.bo, await write(page.ann, page.bo))).toBe(true);
  const ann = await page.reload();
  expect(await reads(ann, await write(page.bo, ann))).toBe(true);
});
