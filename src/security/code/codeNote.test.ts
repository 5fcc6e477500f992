import { MatrixError, type MatrixClient } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { findNotedCode } from "./codeNote.ts";

const LAPTOP = "LAPTOP";

function accountWith(note: object | undefined): MatrixClient {
  return {
    getSafeUserId: () => "@ann:hs",
    getDeviceId: () => LAPTOP,
    getDevices: async () => ({ devices: [{ device_id: LAPTOP }, { device_id: "PHONE" }] }),
    http: {
      async authedRequest() {
        if (note) return note;
        throw new MatrixError({ errcode: "M_NOT_FOUND" }, 404);
      },
    },
  } as unknown as MatrixClient;
}

test.each<[string, object | undefined, string | undefined]>([
  ["an account from before the note", undefined, undefined],
  ["a saved code", { key: "now", saved: true, heldBy: "GONE" }, "user"],
  ["a code that another device keeps", { key: "now", saved: false, heldBy: "PHONE" }, "device"],
  ["a device that was signed out", { key: "now", saved: false, heldBy: "GONE" }, undefined],
  ["a code that this device has lost", { key: "now", saved: false, heldBy: LAPTOP }, undefined],
  ["an earlier code", { key: "before", saved: true, heldBy: "PHONE" }, undefined],
  ["nonsense", { key: "now", saved: "yes", heldBy: 1 }, undefined],
])("where the code is, by the account's note: %s", async (_name, note, found) => {
  expect(await findNotedCode(accountWith(note), ["now"])).toBe(found);
});
