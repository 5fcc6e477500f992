import type { MatrixClient } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { setActiveClient, setStartUnderWay } from "../../client/clientState.ts";
import { loadSessionSteps, type SessionSteps, setSessionSteps } from "../sessionSteps.ts";
import { useSessionStore } from "../sessionStore.ts";
import { accountDeletedNotice, deleteAccount, handleSessionRevoked, signedOutNotice, signOut } from "./endSession.ts";
import { performLogout } from "./performLogout.ts";

vi.mock("./performLogout.ts");

test.each([
  ["went through", true, accountDeletedNotice()],
  ["went through while another client took over", true, accountDeletedNotice(), {} as MatrixClient],
  ["met a token that was dead already", false, signedOutNotice()],
])("a deletion that %s is told as what it is", async (_, deleted, notice, next?: MatrixClient) => {
  const refusal = { errcode: "M_UNKNOWN_TOKEN", httpStatus: 401 };
  const client = {
    // Either way some request meets the dead token before this one has its answer.
    async deactivateAccount() {
      handleSessionRevoked(client, refusal);
      if (!deleted) throw refusal;
      if (next) setActiveClient(next);
    },
  } as unknown as MatrixClient;
  setActiveClient(client);
  await deleteAccount().catch(() => undefined);
  expect(useSessionStore.getState().signedOutNotice).toBe(notice);
  expect(performLogout).toHaveBeenLastCalledWith({ serverLogout: false, keepBackupCode: !deleted });
});

test("a sign-out while the next client starts leaves the last keys to that one, and clears nothing before", async () => {
  const upload = vi.fn();
  setSessionSteps(async () => ({ lastUploads: [upload] }) as unknown as SessionSteps);
  await loadSessionSteps();
  vi.mocked(performLogout).mockClear();
  setActiveClient({} as MatrixClient);
  const start = Promise.withResolvers<MatrixClient>();
  setStartUnderWay(start.promise);
  const signedOut = signOut();
  await new Promise((resolve) => setTimeout(resolve));
  expect(performLogout).not.toHaveBeenCalled();
  const next = { next: true } as unknown as MatrixClient;
  start.resolve(next);
  await signedOut;
  expect(upload).toHaveBeenCalledExactlyOnceWith(next, expect.any(Number));
  expect(performLogout).toHaveBeenCalled();
});
