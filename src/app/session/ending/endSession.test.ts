/*
 * Runs a deletion whose token dies before its answer is there, and checks that the answer alone
 * picks the notice and the logout's options.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { setActiveClient } from "../../client/clientState.ts";
import { useSessionStore } from "../sessionStore.ts";
import { accountDeletedNotice, deleteAccount, handleSessionRevoked, signedOutNotice } from "./endSession.ts";
import { performLogout } from "./performLogout.ts";

vi.mock("./performLogout.ts");

test.each([
  ["went through", true, accountDeletedNotice()],
  ["met a token that was dead already", false, signedOutNotice()],
])("a deletion that %s is told as what it is", async (_, deleted, notice) => {
  const refusal = { errcode: "M_UNKNOWN_TOKEN", httpStatus: 401 };
  const client = {
    // Either way some request meets the dead token before this one has its answer.
    async deactivateAccount() {
      // During a deletion this only notes the loss. After a success the account's own ending comes
      // first, and the noted one finds it under way and does nothing.
      handleSessionRevoked(client, refusal);
      if (!deleted) throw refusal;
    },
  } as unknown as MatrixClient;
  // An ending for any client but the active one is ignored.
  setActiveClient(client);
  await deleteAccount().catch(() => undefined);
  expect(useSessionStore.getState().signedOutNotice).toBe(notice);
  expect(performLogout).toHaveBeenLastCalledWith({ serverLogout: false, keepBackupCode: !deleted });
});
