/*
 * Opens the chat over HTTP in a context that isn't secure, and checks that the history can be set
 * up and opened there. Then it follows two tabs of one context: the client runs in one of them,
 * moves when the other is used, and moves back when that one is closed.
 */
import { makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, signIn, test } from "../harness/journey.ts";
import { openHistoryWith, takeShownCode } from "./steps.ts";

/** Browsers count "localhost" as secure, so this machine gets another name. */
const HOST = "wyndlark.test";

test.use({
  // The arguments that are there already are spread in first, since a bare `args` would replace
  // them.
  launchOptions: ({ launchOptions }, provide) =>
    provide({ ...launchOptions, args: [...(launchOptions.args ?? []), `--host-resolver-rules=MAP ${HOST} 127.0.0.1`] }),
});

test("over plain HTTP the history is set up and opened, and one tab runs the client", async ({
  newBrowser,
  front,
  account,
}) => {
  const openPlain = async () => (await newBrowser({ baseURL: `http://${HOST}:${front.port}` })).newPage();
  const first = await openPlain();
  await signIn(first, account);
  expect(await first.evaluate(() => isSecureContext)).toBe(false);
  // Such a page can't seal the code, so its user has to take it.
  const code = await takeShownCode(first);

  const other = await openPlain();
  await signIn(other, account);
  await openHistoryWith(other, code);
  await other.close();

  const second = await first.context().newPage();
  await second.goto("/chats");
  await expectChats(second);
  const syncsOfFirst: string[] = [];
  first.on("request", (request) => request.url().includes("/v3/sync") && syncsOfFirst.push(request.url()));
  await makeRoom(front.origin, account, { name: "News" });
  await expect(second.getByTestId("chat-list")).toContainText("News");
  // The room reached the second tab while the first sent no sync and had no worker, so the client
  // was running in the second.
  expect([syncsOfFirst, first.workers()]).toEqual([[], []]);

  await first.bringToFront();
  await first.mouse.click(800, 300);
  await expect(first.getByTestId("chat-list")).toContainText("News");
  // The click took the client over to the first tab, and the second gives up its worker.
  await expect.poll(() => second.workers()).toEqual([]);

  await first.close();
  await makeRoom(front.origin, account, { name: "More news" });
  await expect(second.getByTestId("chat-list")).toContainText("More news");
});
