/*
 * Lets devices of one account, or a device and its server, get in each other's way while a backup
 * or an identity is being set up. The crossings are staged with `front.intercept`, whose handler
 * can hold a request, answer it in the server's place, or keep the answer from the page; a handler
 * that undoes itself first acts just once. What counts in the end is what the server holds, so
 * several tests finish with a fresh browser that has to open the history with the code that was
 * shown or kept.
 */
import type { AuthDict, MatrixError } from "matrix-js-sdk";
import { createIdentity } from "../../src/security/cryptoMachine.ts";
import { type Account, callApi } from "../harness/accounts.ts";
import { askToSignOut, expect, expectChats, signIn, signOut, test } from "../harness/journey.ts";
import { keptBackupCode } from "../harness/keptBackupCode.ts";
import { chooseBackupPassword, openSettings, submitBackupPassword } from "../settings/steps.ts";
import { askForReset, confirmSigns, createBackup, goOnWithoutOthers, openHistoryWith, takeShownCode } from "./steps.ts";

test("a set-up whose last request crosses another's still ends with a code that opens the backup", async ({
  page,
  account,
  front,
  newBrowser,
}) => {
  // Two signals in opposite directions: `held` tells the test that the page's request has come in,
  // and `letThrough` tells the handler to pass it on.
  const [held, letThrough] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const undo = front.intercept(async ({ method, path }) => {
    if (method !== "POST" || !path.endsWith("/room_keys/version")) return undefined;
    // Undone before the wait, so that the quicker browser's own request isn't held as well.
    undo();
    held.resolve();
    await letThrough.promise;
    return undefined;
  });
  await signIn(page, account);
  await held.promise;
  const quicker = await (await newBrowser()).newPage();
  await signIn(quicker, account);
  await goOnWithoutOthers(quicker);
  await expectChats(quicker);
  const queries = () => front.requests.filter(({ path }) => path.includes("device_signing")).length;
  // Counted when the quicker browser is done and the page is still held, so that a rise comes from
  // the page's second attempt.
  const before = queries();
  letThrough.resolve();
  await expectChats(page);
  // The identity is published anew too, or later devices would stay unverified.
  expect(queries()).toBeGreaterThan(before);
  await quicker.close();

  const third = await (await newBrowser()).newPage();
  await signIn(third, account);
  // Taken from the page that was overtaken: its code has to fit the backup that the account ended
  // up with.
  await openHistoryWith(third, await keptBackupCode(page, account.userId));
});

test("a device locks a backup anew that no code opens any more", async ({ person, anotherDevice, front }) => {
  const ann = await person("ann");
  // What a set-up leaves whose own backup was overtaken: its secrets in place of this device's.
  const put = (type: string, body: object) =>
    callApi(front.origin, `/user/${ann.userId}/account_data/${type}`, { method: "PUT", token: ann.accessToken, body });
  const check = { iv: "AAAAAAAAAAAAAAAAAAAAAA", mac: "AAAA" };
  const algorithm = "m.secret_storage.v1.aes-hmac-sha2";
  await put("m.secret_storage.key.other", { algorithm, ...check, "com.wyndlark.backup": "an earlier one" });
  // The default key now names `other`, which Ann's page didn't make, so the code that it kept no
  // longer belongs to the default key.
  await put("m.secret_storage.default_key", { key: "other" });
  // The first round writes `m.cross_signing.master`. Each write replaces the whole entry, so no
  // copy locked with the earlier key is left under `encrypted`.
  for (const name of [
    "cross_signing.master",
    "cross_signing.self_signing",
    "cross_signing.user_signing",
    "megolm_backup.v1",
  ]) {
    await put(`m.${name}`, { encrypted: { other: { ...check, ciphertext: "AAAA" } } });
  }

  await askToSignOut(ann.page);
  await ann.page.getByTestId("button-back-up-first").click();
  await expect(ann.page.getByTestId("backup-code-grid")).toBeVisible();
  // Another device goes by what the server holds, so its dialog shows whether the new lock has
  // arrived there and isn't just known to the first page.
  const { page } = await anotherDevice(ann);
  await askToSignOut(page);
  await expect(page.getByTestId("dialog-sign-out")).toContainText("with your backup code");
});

test("a change that is told as failed takes no code away, although the server made it", async ({ person, front }) => {
  const ann = await person("ann");
  const { page } = ann;
  const code = await keptBackupCode(page, ann.userId);
  // With `lose` the server carries out the change of the default key, but the page gets no answer
  // and has to take it for failed.
  const undo = front.intercept(({ method, path }) =>
    method === "PUT" && path.endsWith("default_key") ? "lose" : undefined,
  );
  await openSettings(page, "chat-history");
  await page.getByTestId("button-setup-passphrase").click();
  // The step gives back the code that a successful change shows. Here it has to fail, and the
  // alert is how the user learns of it.
  await expect(submitBackupPassword(page, "harbour lights")).rejects.toThrow();
  await expect(page.getByRole("alert")).toBeVisible();
  undo();

  // Whatever the device thinks it owes is paid by then.
  await page.goto("/chats");
  await signOut(page);
  await page.waitForURL("**/login");
  await signIn(page, ann);
  // The code from before the change must still work, although the server has already taken the new
  // default key.
  await openHistoryWith(page, code);
});

test("a reset shows a code that opens the new backup elsewhere, and a device that missed it adds its earlier keys", async ({
  person,
  peer,
  room,
  front,
  newBrowser,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const backup = () => callApi(front.origin, "/room_keys/version", { method: "GET", token: ann.accessToken });
  await bo.say(await room([ann, bo]), "Ferry at noon");
  await expect.poll(backup).toMatchObject({ count: 1 });
  // The device notes that only once it has the answer.
  await ann.page.waitForTimeout(1000);
  // Keeps Ann's first device away from the chats while the other browser resets the backup, so
  // that it learns of the reset only when it comes back.
  await ann.page.goto("/terms");

  const forgetful = await (await newBrowser()).newPage();
  await signIn(forgetful, ann);
  await askForReset(forgetful);
  await createBackup(forgetful);
  const code = await takeShownCode(forgetful);

  const third = await (await newBrowser()).newPage();
  await signIn(third, ann);
  await openHistoryWith(third, code);

  // The new backup starts empty, as neither of the two new browsers had the key to Bo's message.
  // Ann's first device still has it, so a later count of 1 shows that this device has added its
  // key.
  expect(await backup()).toMatchObject({ count: 0 });
  await ann.page.goto("/login/setup");
  await openHistoryWith(ann.page, code);
  await expect.poll(backup).toMatchObject({ count: 1 });
});

test("a reset is done with one password, and shows its code, although another device signed in and an answer got lost", async ({
  person,
  peer,
  newBrowser,
  front,
}) => {
  const ann = await person("ann");
  const forgetful = await (await newBrowser()).newPage();
  await signIn(forgetful, ann);
  // Waits until the sign-in is complete; a reload before that might find no session to go on with.
  await expect(forgetful.getByTestId("button-enter-backup-code")).toBeVisible();
  // The password typed at sign-in is gone with the page.
  await forgetful.reload();
  await askForReset(forgetful);
  await createBackup(forgetful);
  // A locator is looked up anew at each use, so this one serves for both times that the question
  // appears.
  const password = forgetful.getByTestId("input-uia-password");
  // Whoever changes their mind is told of no failure.
  await forgetful.getByTestId("button-uia-cancel").click();
  const create = forgetful.getByTestId("button-create-backup");
  await expect(create).toBeEnabled();
  await expect(forgetful.getByTestId("secure-session-error")).toBeHidden();
  await create.click();
  await expect(password).toBeVisible();
  // The app looks the account's keys up again, and finds the earlier identity.
  const lookedUp = forgetful.waitForResponse("**/keys/query");
  await peer(ann);
  // The app must have seen the earlier identity before the password is given, or the test would
  // not meet the case that it is about.
  await lookedUp;
  // The server makes the backup, and can't be asked about it for longer than the app repeats what may pass.
  let awayUntil = 0;
  // The first POST sets `awayUntil` to 25 seconds ahead, and its answer is lost although the
  // backup is made. `||=` keeps that time: a POST 10 seconds later loses its answer too, but
  // doesn't prolong the silence. Other requests to this path are dropped until then and reach the
  // server afterwards. Before the first POST, `awayUntil` is 0, and they pass.
  const answerAgain = front.intercept(({ method, path }) => {
    if (!path.endsWith("/room_keys/version")) return undefined;
    if (method !== "POST") return Date.now() < awayUntil ? "drop" : undefined;
    awayUntil ||= Date.now() + 25_000;
    return "lose";
  });
  await password.fill(ann.password);
  await forgetful.getByTestId("button-uia-submit").click();
  // The question must be gone first, since the next line accepts it as well as the code. Should it
  // come back there, `takeShownCode` would find no code, so one password has to be enough.
  await expect(password).toBeHidden();
  await expect(forgetful.getByTestId("backup-code-grid").or(password)).toBeVisible({ timeout: 60_000 });
  answerAgain();
  const code = await takeShownCode(forgetful);

  const third = await (await newBrowser()).newPage();
  await signIn(third, ann);
  await openHistoryWith(third, code);
});

test("a reset that another device's change has overtaken leaves the account as that one made it", async ({
  person,
  peer,
  front,
  newBrowser,
}) => {
  const ann = await person("ann");
  const identity = async () => {
    const body = { device_keys: { [ann.userId]: [] } };
    return (await callApi<{ master_keys: object }>(front.origin, "/keys/query", { token: ann.accessToken, body }))
      .master_keys;
  };
  const forgetful = await (await newBrowser({ viewport: { width: 320, height: 568 } })).newPage();
  await signIn(forgetful, ann);
  await expect(forgetful.getByTestId("button-enter-backup-code")).toBeVisible();
  await forgetful.reload();
  await askForReset(forgetful);
  await createBackup(forgetful);
  const password = forgetful.getByTestId("input-uia-password");
  const failure = forgetful.getByTestId("secure-session-error");
  // Both attempts in this test have to end in the same failure, so the expectation belongs to the
  // step.
  const givePassword = async () => {
    await password.fill(ann.password);
    await forgetful.getByTestId("button-uia-submit").click();
    await expect(failure).toHaveText("We could not set up message recovery. Try again.");
  };
  await expect(password).toBeVisible();
  // Ann's first device changes the password while the reset waits for its own, so the reset goes
  // on from a state that no longer holds. The identity is read after this change, as that is what
  // the reset must leave alone.
  await chooseBackupPassword(ann.page, "the later one");
  const before = await identity();
  await givePassword();
  // On the screen of 320 by 568 chosen above, the whole message has to be in view, not just a part
  // of it.
  await expect(failure).toBeInViewport({ ratio: 1 });
  // No code would hold another one.
  expect(await identity()).toEqual(before);

  const other = await peer(ann);
  // The second crossing happens inside a request: when the page uploads its signatures, the peer
  // publishes an identity of its own, and the upload goes on only after that. `undo` comes first,
  // because an upload of signatures by the peer would otherwise set off the handler again.
  const undo = front.intercept(async ({ path }) => {
    if (!path.endsWith("/signatures/upload")) return undefined;
    undo();
    const { publish } = await createIdentity(other.client);
    await publish((send) => withPassword(send, ann));
    return undefined;
  });
  await forgetful.getByTestId("button-create-backup").click();
  await givePassword();
});

/**
 * Goes through Matrix's two steps for a request that needs a password: the first send, without an
 * answer, is refused, and the refusal carries the `session` that the second has to name. If the
 * first isn't refused, the second goes out without a session. An error of the second send reaches
 * the caller.
 */
async function withPassword<Answer>(
  send: (answer: AuthDict | null) => Promise<Answer>,
  { username, password }: Account,
): Promise<void> {
  const refusal = await send(null).then(
    () => undefined,
    (error: MatrixError) => error,
  );
  const identifier = { type: "m.id.user", user: username };
  await send({ type: "m.login.password", identifier, password, session: refusal?.data.session });
}

test("a new password that holds is told with its code, although the account got another identity at the same time", async ({
  person,
  front,
  newBrowser,
}) => {
  const ann = await person("ann");
  let switched = false;
  // The flag turns with the request that stores the new default key, which itself still reaches
  // the server. Key queries pass until then; afterwards they are answered with no keys, so the
  // device can't find its identity although the password has taken hold.
  const undo = front.intercept(({ method, path }) => {
    if (switched && path.endsWith("/keys/query")) return { status: 200, body: { device_keys: {}, master_keys: {} } };
    switched ||= method === "PUT" && path.endsWith("default_key");
    return undefined;
  });
  await openSettings(ann.page, "chat-history");
  await ann.page.getByTestId("button-setup-passphrase").click();
  const code = await submitBackupPassword(ann.page, "harbour lights");
  // The second browser has to see the account's real keys, so the false answers end before it
  // signs in.
  undo();

  const other = await (await newBrowser()).newPage();
  await signIn(other, ann);
  await openHistoryWith(other, code);
});

test("a device that another one let in is approved without a further question, and warns of the code that it never saw", async ({
  person,
  newBrowser,
}) => {
  const ann = await person("ann");
  const laptop = await (await newBrowser()).newPage();
  await laptop.goto("/login/phone");
  await laptop.getByRole("button", { name: "Use my username instead" }).click();
  await laptop.getByTestId("input-phone-signin-user").fill(ann.username);
  await laptop.getByTestId("button-phone-signin-ask").click();
  const number = await laptop.getByTestId("text-signin-number").innerText();
  // The laptop shows a number, and Ann's page has to press the button with the same one.
  await ann.page.getByTestId("phone-signin-sheet").getByRole("button", { name: number }).click();
  await confirmSigns(laptop, ann.page);

  // The chats must open right after the signs are confirmed, with no code asked for and no second
  // approval.
  await expectChats(laptop);
  await askToSignOut(laptop);
  // The laptop was let in without ever being shown the code, so its dialog has to warn instead of
  // counting on the user having it.
  await expect(laptop.getByTestId("dialog-sign-out")).toContainText("doesn't have your backup code");
  await expect(laptop.getByTestId("button-confirm-sign-out")).toHaveText("Sign out anyway");
});
