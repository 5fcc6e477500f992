/*
 * Checks that a note counts only when its saved field is exactly true and its key is among those
 * asked about. The stubbed client answers every request with the note, or with a 404 where there
 * is none.
 */
import { MatrixError, type MatrixClient } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { isCodeNoted } from "./codeNote.ts";

function accountWith(note: object | undefined): MatrixClient {
  return {
    getSafeUserId: () => "@ann:hs",
    http: {
      async authedRequest() {
        if (note) return note;
        throw new MatrixError({ errcode: "M_NOT_FOUND" }, 404);
      },
    },
  } as unknown as MatrixClient;
}

// "before" fails since only "now" is asked about, "yes" since it isn't true.
test.each<[string, object | undefined, boolean]>([
  ["an account from before the note", undefined, false],
  ["a saved code", { key: "now", saved: true }, true],
  ["a code that only another device keeps", { key: "now", saved: false, heldBy: "PHONE" }, false],
  ["an earlier code", { key: "before", saved: true }, false],
  ["nonsense", { key: "now", saved: "yes" }, false],
])("whether the user has the code, by the account's note: %s", async (_name, note, found) => {
  expect(await isCodeNoted(accountWith(note), ["now"])).toBe(found);
});
