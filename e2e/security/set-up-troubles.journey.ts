/*
 * Disturbs the first set-up of a backup and the approval of a new device, and checks that the
 * account ends up usable. The faults are set at the front server: requests are refused, held back,
 * or have their answers lost, mostly until the test calls the function that `intercept` returned.
 * Where a test needs a certain moment, a promise resolved inside the handler tells when the
 * request has come. What the server really holds is asked with `callApi`, apart from what the page
 * says.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { expect, expectChats, signIn, test } from "../harness/journey.ts";
import { confirmSigns } from "./steps.ts";

const BACKUP = "/room_keys/version";

test("a failed look-up is not taken for an account without a backup", async ({ page, account, front, newBrowser }) => {
  await signIn(page, account);
  await expectChats(page);
  const backup = () =>
    callApi<{ version: string }>(front.origin, BACKUP, { method: "GET", token: account.accessToken });
  // Taken before the fault is set, since this look-up goes through the same front server. The same
  // version at the end proves that the new device didn't make a backup of its own.
  const { version } = await backup();

  const answerAgain = front.intercept(({ path }) => (path.endsWith(BACKUP) ? { status: 500 } : undefined));
  const device = await (await newBrowser()).newPage();
  await signIn(device, account);
  await expect(device.getByTestId("button-checking-continue")).toBeVisible();
  answerAgain();
  await expect(device.getByTestId("secure-session-restore")).toBeVisible();
  expect((await backup()).version).toBe(version);
});

test("a server that refuses the new keys keeps nobody from the chats", async ({ page, account, front }) => {
  const allow = front.intercept(({ path }) => (path.includes("device_signing") ? { status: 403 } : undefined));
  await signIn(page, account);
  await expect(page.getByTestId("secure-session-create")).toBeVisible();
  // The refusal is still in force here, so the way to the chats can't depend on the keys getting
  // accepted later.
  await page.getByTestId("button-create-skip").click();
  await expectChats(page);
  allow();
});

test("a page reloaded just after the backup was made finds its way back in", async ({ page, account, front }) => {
  const made = Promise.withResolvers<void>();
  let isMade = false;
  const answerAgain = front.intercept(({ method, path }) => {
    if (!path.endsWith(BACKUP)) return undefined;
    // Until the POST has come, look-ups pass and the page learns that there is no backup. After it
    // they are dropped, so the page can't find the new one before it is reloaded.
    if (method !== "POST") return isMade ? "drop" : undefined;
    isMade = true;
    made.resolve();
    return "lose";
  });
  await signIn(page, account);
  // A reload before this moment would only test a set-up that hadn't got as far as the backup.
  await made.promise;
  await page.reload();
  answerAgain();
  await expect(page.getByTestId("secure-session-ready")).toBeVisible();
  await expectChats(page);
});

test("a set-up that dies with its tab is made up for", async ({ page, account, front }) => {
  const identityGone = Promise.withResolvers<void>();
  const answerAgain = front.intercept(({ path }) => {
    if (!path.includes("device_signing")) return undefined;
    identityGone.resolve();
    return "lose";
  });
  await signIn(page, account);
  await identityGone.promise;
  // In the same context, so it shares the session that the first tab has signed in.
  const next = await page.context().newPage();
  // The first tab leaves before the fault is lifted. Otherwise it could repeat its request and
  // finish the set-up itself.
  await page.goto("about:blank");
  answerAgain();
  await next.goto("/");
  await expectChats(next);
  const backup = () => callApi(front.origin, BACKUP, { method: "GET", token: account.accessToken });
  // A look-up that fails counts as null, which doesn't match, so the poll goes on until there is a
  // backup. It holds no keys yet, as nothing was written.
  await expect.poll(() => backup().catch(() => null)).toMatchObject({ count: 0 });
});

test("whoever doesn't wait for their backup has it made all the same, and isn't told meanwhile that there is none", async ({
  page,
  account,
  front,
  room,
}) => {
  // Counts what the front server has logged so far, so callers compare two readings rather than
  // rely on one.
  const requests = (wanted = "POST") =>
    front.requests.filter(({ method, path }) => method === wanted && path.endsWith(BACKUP)).length;
  const before = requests();
  const roomId = await room([account]);
  const held = Promise.withResolvers<void>();
  const undo = front.intercept(async ({ method, path }) => {
    // Only the request that makes the backup waits here. Once `held` resolves, the handler returns
    // undefined and the request goes on as usual.
    if (method === "POST" && path.endsWith(BACKUP)) await held.promise;
    return undefined;
  });
  await signIn(page, account);
  await page.getByTestId("button-checking-continue").click();
  await expectChats(page);
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("input-message").fill("Ferry at noon");
  // Read before Enter, because the message sets off the look-ups that are counted next. At least
  // two more must follow.
  const lookUps = requests("GET");
  await page.keyboard.press("Enter");
  // For the code that this device keeps already, and for the offer to ask another one.
  await expect.poll(() => requests("GET")).toBeGreaterThan(lookUps + 1);
  // `toBeHidden` passes at once, so an offer that comes up a little late would go unnoticed
  // without this wait.
  await page.waitForTimeout(1000);
  await expect(page.getByTestId("backup-offer")).toBeHidden();
  held.resolve();
  const backup = () => callApi(front.origin, BACKUP, { method: "GET", token: account.accessToken });
  await expect.poll(() => backup().catch(() => null)).toMatchObject({ count: 0 });
  undo();
  // One POST in all: going on to the chats early didn't start a second set-up beside the held one.
  expect(requests()).toBe(before + 1);
});

test("an approval ends when the signs differ, when the answer gets lost, and when the other device says no", async ({
  page,
  account,
  newBrowser,
  front,
}) => {
  await signIn(page, account);
  await expectChats(page);
  const device = await (await newBrowser()).newPage();
  await signIn(device, account);
  await expect(device.getByTestId("secure-session-restore")).toBeVisible();
  await expectAccessible(device);

  await device.getByTestId("button-request-device-approval").click();
  await page.getByTestId("button-device-approval-approve").click();
  await expect(device.getByTestId("button-approval-sas-match")).toBeVisible();
  await expectAccessible(device);
  await expectAccessible(page);
  // First ending: the signs are said to differ. The asking device goes back to its first screen,
  // and the other can no longer confirm.
  await device.getByTestId("button-approval-sas-mismatch").click();
  await expect(device.getByTestId("secure-session-restore")).toBeVisible();
  await expect(page.getByTestId("button-device-approval-match")).toBeHidden();
  await page.getByTestId("button-close-device-approval").click();

  await device.getByTestId("button-request-device-approval").click();
  await page.getByTestId("button-device-approval-approve").click();
  const match = device.getByTestId("button-approval-sas-match");
  await expect(match).toBeVisible();
  // Set only once the signs are up, since the steps before need these same messages to get
  // through.
  const reconnect = front.intercept(({ path }) => (path.includes("/sendToDevice/") ? { status: 403 } : undefined));
  await match.click();
  await expect(device.getByTestId("secure-session-error")).toContainText("could not complete device approval");
  reconnect();
  await page.getByTestId("button-close-device-approval").click();

  await device.getByTestId("button-request-device-approval").click();
  // Third ending: the other device declines, and the asking one is told so.
  await page.getByTestId("button-device-approval-decline").click();
  await expect(device.getByTestId("secure-session-error")).toHaveText("The approval request was cancelled.");
});

test("every device is asked for the history, and the question goes where another one has settled it", async ({
  person,
  anotherDevice,
  newBrowser,
}) => {
  const ann = await person("ann");
  // `as const` makes this a tuple, so `asked[0]` is known to be a page.
  const asked = [ann.page, (await anotherDevice(ann)).page] as const;
  const questions = asked.map((page) => page.getByTestId("incoming-device-approval"));
  const device = await (await newBrowser()).newPage();
  await signIn(device, ann);
  const ask = async () => {
    await device.getByTestId("button-request-device-approval").click();
    for (const question of questions) await expect(question).toBeVisible();
  };

  await ask();
  await device.getByTestId("button-cancel-device-approval").click();
  for (const question of questions) await expect(question).toBeHidden();
  await ask();
  await asked[0].getByTestId("button-device-approval-decline").click();
  for (const question of questions) await expect(question).toBeHidden();
  // After the decline the asking device still shows its request. It has to be cancelled before
  // `ask` can press the button again.
  await device.getByTestId("button-cancel-device-approval").click();
  await ask();
  await asked[0].getByTestId("button-device-approval-approve").click();
  // The first device is left out, because it goes on to show the signs that `confirmSigns` needs
  // there.
  for (const question of questions.slice(1)) await expect(question).toBeHidden();
  await confirmSigns(device, asked[0]);
});

test("an approval comes through although the server was out of reach at its last step", async ({
  person,
  newBrowser,
  front,
}) => {
  const ann = await person("ann");
  const device = await (await newBrowser()).newPage();
  await signIn(device, ann);
  await device.getByTestId("button-request-device-approval").click();
  await ann.page.getByTestId("button-device-approval-approve").click();
  // The new device says it again after two seconds. What it has to say next is ready sooner.
  let tries = 0;
  // The path is tested before `tries` is raised, so other requests don't count. Only the first of
  // these messages gets the 502, and its repetition passes.
  front.intercept(({ path }) =>
    path.includes("/sendToDevice/m.key.verification.mac/") && ++tries === 1 ? { status: 502 } : undefined,
  );
  await confirmSigns(device, ann.page);
  await expect(ann.page.getByTestId("incoming-device-approval")).toBeHidden();
});

test("a device is heard although the one that it asks hasn't learnt of it yet, unless it has stopped asking", async ({
  person,
  newBrowser,
}) => {
  const ann = await person("ann");
  const question = ann.page.getByTestId("incoming-device-approval");
  for (const stops of [true, false]) {
    const learnt = Promise.withResolvers<void>();
    // The handler of the first turn stays in place, but Playwright asks the one added last first,
    // so the second turn is held by its own promise.
    await ann.page.route("**/keys/query", async (route) => {
      await learnt.promise;
      await route.continue();
    });
    const device = await (await newBrowser()).newPage();
    await signIn(device, ann);
    const says = (what: string) => device.waitForResponse(new RegExp(`sendToDevice/m\\.key\\.verification\\.${what}`));
    // The wait for the response starts together with the click. Started after it, it could miss a
    // quick answer.
    await Promise.all([says("request"), device.getByTestId("button-request-device-approval").click()]);
    if (stops) await Promise.all([says("cancel"), device.getByTestId("button-cancel-device-approval").click()]);
    // What it says reaches the other device with its next sync.
    await ann.page.waitForTimeout(1000);
    learnt.resolve();
    // Gives a question that shouldn't come the time to show up. Without it the check for a hidden
    // one would pass too early.
    if (stops) await ann.page.waitForTimeout(1000);
    await expect(question).toBeVisible({ visible: !stops });
  }
});
