/*
 * Runs withPasswordCheck against requests that fail in a set order, and plays the user through
 * submitPasswordCheck and cancelPasswordCheck. Check and dialog meet in the shared store: a
 * refused request is parked there as pendingRequest, so a test waits for it before it answers.
 * Checks that are to fail later get their catch at once, so that the rejection is handled whenever
 * it comes.
 */
import { type AuthDict, ConnectionError, MatrixError } from "matrix-js-sdk";
import { beforeEach, expect, test, vi } from "vitest";
import { submitPasswordCheck, withPasswordCheck } from "./passwordCheck.ts";
import { cancelPasswordCheck, usePasswordCheckStore } from "./passwordCheckStore.ts";

/**
 * The status 401 makes readAuthDemand see a demand. Sessions differ between refusals to show which
 * one the next answer continues.
 */
const refusal = (session: string, stage = "m.login.password") =>
  new MatrixError({ session, flows: [{ stages: [stage] }] }, 401);

/** A protected request that meets these failures one after the other and then goes through. */
function requestFailing(...failures: Error[]) {
  return vi.fn(async (_auth: AuthDict | null) => {
    const failure = failures.shift();
    if (failure) throw failure;
  });
}

const check = withPasswordCheck("@alice:hs");
const store = () => usePasswordCheckStore.getState();
const dialogOpens = () => vi.waitFor(() => expect(store().pendingRequest).not.toBeNull());

// setState goes past setPendingRequest, so a request left over from an earlier test is dropped
// without being rejected.
beforeEach(() => usePasswordCheckStore.setState({ pendingRequest: null, error: null, preProvidedPassword: null }));

test("asks for nothing when the server doesn't", async () => {
  await check(requestFailing());
  // A lost connection is no demand and is passed on unchanged; a demand with neither a password
  // nor a provider stage fails without a dialog.
  await expect(check(requestFailing(new ConnectionError("offline")))).rejects.toThrow("offline");
  await expect(check(requestFailing(refusal("s", "m.login.recaptcha")))).rejects.toThrow(
    "not supported by this client",
  );
  expect(store().pendingRequest).toBeNull();
});

test("uses the password of the sign-in once", async () => {
  store().setPreProvidedPassword("secret");
  const request = requestFailing(refusal("s1"));
  await check(request);
  expect(request).toHaveBeenLastCalledWith(expect.objectContaining({ password: "secret", session: "s1" }));
  expect(store().preProvidedPassword).toBeNull();
});

// A refusal brings the newer session s2 and blames the password. A lost connection brings no new
// demand, so s1 stays and no error shows.
test.each([
  ["a refusal", refusal("s2"), "Incorrect account password. Please try again.", "s2"],
  ["a lost connection", new ConnectionError("offline"), null, "s1"],
])("opens the dialog after %s of the sign-in's password", async (_, failure, error, session) => {
  store().setPreProvidedPassword("secret");
  const request = requestFailing(refusal("s1"), failure);
  const checked = check(request);
  await dialogOpens();
  expect(store().error).toBe(error);
  await submitPasswordCheck("right");
  await checked;
  expect(request).toHaveBeenLastCalledWith(expect.objectContaining({ password: "right", session }));
  expect(store().pendingRequest).toBeNull();
});

test("a wrong password keeps the dialog, another failure ends the check", async () => {
  // One failure each for the opening call, the wrong password and the right one. The last is no
  // demand, so it ends both the submit and the waiting check.
  const request = requestFailing(refusal("s1"), refusal("s2"), new ConnectionError("offline"));
  const checked = check(request).catch((error: Error) => error.message);
  await dialogOpens();
  await submitPasswordCheck("wrong");
  expect(store()).toMatchObject({
    error: "Invalid password. Please try again.",
    pendingRequest: { userId: "@alice:hs" },
  });
  await expect(submitPasswordCheck("right")).rejects.toThrow("offline");
  expect(request).toHaveBeenLastCalledWith(expect.objectContaining({ session: "s2" }));
  await expect(checked).resolves.toBe("offline");
  expect(store().pendingRequest).toBeNull();
});

test("an answer that comes after the user cancelled opens nothing", async () => {
  const checked = check(requestFailing(refusal("s1"), refusal("s2"))).catch((error: Error) => error.message);
  await dialogOpens();
  // Not awaited, so that the cancel comes before the answer; submitPasswordCheck then finds its
  // request gone and ignores s2.
  const submitted = submitPasswordCheck("wrong");
  cancelPasswordCheck();
  await submitted;
  await expect(checked).resolves.toBe("User cancelled authentication");
  expect(store()).toMatchObject({ pendingRequest: null, error: null });
});

test("a second check takes the dialog over and ends the first", async () => {
  const first = check(requestFailing(refusal("s1"))).catch((error: Error) => error.message);
  await dialogOpens();
  const second = check(requestFailing(refusal("s2")));
  // The first is rejected only once the second request has taken its place in the store, so the
  // password below answers the second.
  await expect(first).resolves.toBe("User cancelled authentication");
  await submitPasswordCheck("right");
  await second;
});
