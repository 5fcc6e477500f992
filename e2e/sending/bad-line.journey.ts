/*
 * Sends texts, files, edits, replies and deletions over a line that is slow, refuses, loses
 * answers or is gone, and checks what the page shows against what the other member receives.
 * `fault` puts a handler before the requests and returns the function that takes it away. A
 * handler that returns a promise holds the request, and resolving it to undefined lets it pass.
 * Tests that need a certain moment wait for the request to be caught before they act. Most set a
 * fault, write, lift it, and compare the order at both ends.
 */
import { callApi } from "../harness/accounts.ts";
import { askToSignOut, expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { attach, choose, deleteRow, expectArrived, isSend, isUpload, pressDelete } from "./chatOfTwo.ts";
import { row, rows, test, textFile, unsentCount, write } from "./chatOfTwo.ts";

test("on a slow line texts show at once, and arrive in the order written", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  const line = Promise.withResolvers<undefined>();
  const slow = Promise.withResolvers<void>();
  // The comma first reports that the request was caught, then returns the promise that holds it.
  const undo = fault((request) => (isSend(request) ? (slow.resolve(), line.promise) : undefined));
  await write(page, "one");
  await slow.promise;
  // Requests from now on are no longer caught, but the first stays held by `line`. So "two" and
  // "three" wait because of the page's own order.
  undo();
  await write(page, "two");
  await choose(page, "two", "Reply");
  await write(page, "three");
  await expect(rows(page)).toHaveText([/Ahoy/, /one/, /two/, /three/]);
  // Taken while the message is still on its way, to see below whether arrival swaps its element
  // for a new one.
  const first = await row(page, "one").elementHandle();

  line.resolve(undefined);
  await expectArrived(chat, ["one", "two", "three"]);
  await expect(rows(page)).toHaveText([/Ahoy/, /one/, /two/, /three/]);
  expect(await first?.evaluate((bubble) => bubble.isConnected)).toBe(true);
  const [two, three] = (await bo.events(roomId)).slice(-2);
  // The reply was written before "two" had an ID from the server, so the page must have put it in
  // when it sent the reply.
  expect(three?.content["m.relates_to"]).toEqual({ "m.in_reply_to": { event_id: two?.id } });
  expect(three?.content.formatted_body).toContain(two?.id);
});

test("a message whose answer is lost arrives once and doesn't stay failed", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  fault((request) => (isSend(request) ? "lose" : undefined));
  await write(page, "one", "two");
  await expectArrived(chat, ["one", "two"]);
  await expect(page.getByText("Failed to send")).toBeHidden();

  // Now the sync doesn't tell either. The typing notice ends the one that is under way.
  await page.route("**/sync?*", (route) => route.abort());
  // Waits from before the typing notice on, since the failed request may follow it quickly.
  const deaf = page.waitForEvent("requestfailed", (request) => request.url().includes("/sync?"));
  await bo.client.sendTyping(roomId, true, 1000);
  await deaf;
  await write(page, "three");
  // The message is with the server, but the page hears neither the answer nor the sync, so it has
  // to take it for failed. Once the sync is back it must recognise it as sent.
  await expect(row(page, "three")).toContainText("Failed to send");
  await bo.waitFor(roomId, "three");
  await page.reload();
  await page.unrouteAll();
  await expectArrived(chat, ["one", "two", "three"]);
  await expect(rows(page)).toHaveText([/Ahoy/, /one/, /two/, /three/]);
});

test("a proxy's own page is no answer: who reads the chat still gets the key, and the message", async ({
  chat,
  fault,
}) => {
  const asked = new Set<string>();
  fault(({ path }) => {
    // Tells the sending of keys from the sending of the message. Other paths give no match, and
    // `?? []` leaves `step` undefined for them.
    const [step] = /\/sendToDevice\/m\.room\.encrypted|\/send\//.exec(path) ?? [];
    if (!step || asked.has(step)) return undefined;
    asked.add(step);
    // The status says success, so only the type and the body tell that this isn't the server's
    // answer. The second request of the same kind passes.
    return { status: 200, headers: { "Content-Type": "text/html" }, body: "<title>Back in a minute</title>" };
  });
  await write(chat.page, "one");
  await expectArrived(chat, ["one"]);
  // Both kinds of request met the false answer. Otherwise the arrival would prove little.
  expect(asked.size).toBe(2);
});

test("a send that a reload cuts short is repeated under its old transaction ID", async ({ chat, fault }) => {
  const repeated = Promise.withResolvers<undefined>();
  const paths: string[] = [];
  fault((request) => {
    if (!isSend(request)) return undefined;
    // `push` returns the new length: 1 for the first send, which is held, and 2 for the one after
    // the reload, which releases both.
    if (paths.push(request.path) > 1) repeated.resolve(undefined);
    return repeated.promise;
  });
  await write(chat.page, "one", "two");
  await expect.poll(() => paths).toHaveLength(1);
  await chat.page.reload();
  await expectArrived(chat, ["one", "two"]);
  // The path ends in the transaction ID. The server takes equal ones for the same message, so
  // "one" arrives once.
  expect(paths[1]).toBe(paths[0]);
});

test("texts, files, an edit and a thread's replies outlast a reload in the middle of an upload", async ({
  chat,
  fault,
}) => {
  const { page, bo, roomId } = chat;
  await write(page, "helo");
  await expectArrived(chat, ["helo"]);
  const uploading = Promise.withResolvers<void>();
  // The upload that the old page began must not succeed late, so it is dropped after the reload.
  const reloaded = Promise.withResolvers<"drop">();
  const undo = fault((request) => (isUpload(request) ? (uploading.resolve(), reloaded.promise) : undefined));

  await attach(page, textFile("a.txt"), textFile("b.txt"));
  await write(page, "caption");
  await choose(page, "helo", "Edit");
  await write(page, "hello");
  await choose(page, "Ahoy", "Reply in thread");
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await write(page, "in the thread");
  await attach(page, textFile("c.txt"));
  await write(page, "last");
  await uploading.promise;
  // Three files, the caption, the edit and the two texts in the thread make seven. The first
  // upload holds up the rest.
  await expect.poll(() => unsentCount(page)).toBe(7);

  await page.reload();
  // The thread has a list of its own beside the chat, so only the first section counts. The edit
  // shows as "hello" already, before it is sent.
  const chatRows = rows(page.locator("section.chat").first());
  await expect(chatRows).toHaveText([/Ahoy/, /hello/, /a\.txt/, /b\.txt/, /caption/]);
  // Lifted before the held upload is dropped, so that the uploads of the reloaded page pass.
  undo();
  reloaded.resolve("drop");
  // The other member gets the edit as an event of its own, with "* " before the text, in the place
  // where it was written.
  await expectArrived(chat, ["helo", "a.txt", "b.txt", "caption", "* hello", "in the thread", "c.txt", "last"]);
  await expect(chatRows).toHaveText([/Ahoy/, /hello/, /a\.txt/, /b\.txt/, /caption/]);

  const [root, file] = await Promise.all([bo.waitFor(roomId, "Ahoy"), bo.waitFor(roomId, "c.txt")]);
  expect(file.content["m.relates_to"]).toEqual({ rel_type: "m.thread", event_id: root.id });
  // The file and "last" were written together in the thread, which makes them first and second of
  // two.
  expect(file.content["com.wyndlark.batch"]).toMatchObject({ index: 0, count: 2 });
  expect(String(await bo.download(file.content))).toBe("Inside c.txt");
});

test("what is written offline fails visibly, and goes out as soon as the network is back", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  await choose(page, "Ahoy", "Reply in thread");
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await page.context().setOffline(true);
  await write(page, "one");
  await expect(row(page, "one")).toContainText("Failed to send");
  await attach(page, textFile("a.txt"));
  await write(page, "two");
  // By now the library would ask for the first message's keys only every eight seconds, and later every sixteen.
  await page.waitForTimeout(1500);
  await page.context().setOffline(false);
  // Four seconds are less than the eight mentioned above, so a message that just waited for the
  // library's next try would come too late.
  await bo.waitFor(roomId, "one", 4000);
  await expectArrived(chat, ["one", "a.txt", "two"]);
  await expect(page.getByText("Failed to send")).toBeHidden();
});

test("a refused message stays failed, blocks nothing, and goes out on Retry", async ({ chat, fault, front }) => {
  const { page, bo, roomId } = chat;
  // The log also holds what was sent before this test began its own part, so the count below
  // starts here.
  const since = Date.now();
  const refuse = () =>
    fault((request) => (isSend(request) ? { status: 403, body: { errcode: "M_FORBIDDEN" } } : undefined));
  let undo = refuse();
  await write(page, "refused");
  await expect(row(page, "refused")).toContainText("Failed to send");
  undo();
  await write(page, "next");
  await bo.waitFor(roomId, "next");

  // Set before the reload, because the page tries the message again by itself when it starts.
  undo = refuse();
  await page.reload();
  await expect(row(page, "refused")).toContainText("Failed to send");
  undo();
  await row(page, "refused").getByRole("button", { name: "Retry" }).click();
  await expectArrived(chat, ["next", "refused"]);
  // "refused" was written first but is sent last, and moves below "next".
  await expect(rows(page)).toHaveText([/Ahoy/, /next/, /refused/]);
  const sends = front.requests.filter((request) => isSend(request) && request.startedAt >= since);
  // In order: "refused" is turned down, "next" passes, "refused" is turned down again after the
  // reload, and Retry gets it through.
  expect(sends.map(({ status }) => status)).toEqual([403, 200, 403, 200]);
});

test("an answer that goes out quotes nothing that is gone by then", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  const refusal = { status: 403, body: { errcode: "M_FORBIDDEN" } };
  let undo = fault((request) => (isSend(request) ? refusal : undefined));
  await write(page, "slip");
  await expect(row(page, "slip")).toContainText("Failed to send");
  undo();
  await choose(page, "slip", "Reply");
  // The quoted message never reached the server, so the reply must go out as a plain text without
  // any relation.
  await deleteRow(page, "slip");
  await write(page, "sorry");
  // Matched by its end, so that a body that does begin with a quote is found too, and then fails
  // the check below instead of running into a timeout.
  const sorry = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("sorry"));
  expect(sorry.content).toMatchObject({ body: "sorry" });
  expect(sorry.content["m.relates_to"]).toBeUndefined();

  const line = Promise.withResolvers<undefined>();
  undo = fault((request) => (isSend(request) ? line.promise : undefined));
  // Held on its way, it keeps "two" waiting long enough for the quoted message to be deleted.
  await write(page, "one");
  await choose(page, "Ahoy", "Reply");
  await write(page, "two");
  const ahoy = await bo.waitFor(roomId, "Ahoy");
  await bo.delete(roomId, ahoy.id);
  // The page has to know of the deletion before the line is freed, or "two" could go out with the
  // quote still in it.
  await expect(rows(page).filter({ hasText: "Ahoy" })).toHaveCount(0);
  undo();
  line.resolve(undefined);
  const two = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("two"));
  // Unlike above, the quoted event has an ID on the server, so the relation stays and only its
  // text is left out.
  expect(two.content).toMatchObject({ body: "two", "m.relates_to": { "m.in_reply_to": { event_id: ahoy.id } } });
});

test("what never went out stays behind with a chat that is left", async ({ person, peer, room, homeserver, fault }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page, accessToken: token } = ann;
  const roomId = await room([bo, ann], { name: "Harbour" });
  await page.getByTestId(`room-${roomId}`).click();
  const undo = fault((request) => (isSend(request) ? { status: 403, body: { errcode: "M_FORBIDDEN" } } : undefined));
  await write(page, "slip");
  await expect(row(page, "slip")).toContainText("Failed to send");
  undo();
  await page.getByTestId("button-toggle-settings").click();
  await page.getByRole("button", { name: "Leave Room" }).click();
  await page.getByRole("button", { name: "Leave", exact: true }).click();
  await expect(page).toHaveURL(/\/chats$/);
  // Leaving the chat must clear the failed message away, not just hide it with the room.
  expect(await unsentCount(page)).toBe(0);

  await bo.client.invite(roomId, ann.userId);
  await callApi(homeserver.url, `${roomPath(roomId)}/join`, { token });
  await page.reload();
  await page.getByTestId(`room-${roomId}`).click();
  await write(page, "back");
  await bo.waitFor(roomId, "back");
  // Back in the same room, "slip" must not have come along with the new message.
  expect(await bo.texts(roomId)).toEqual(["back"]);
});

test("half an emoji in a text holds up nothing", async ({ chat }) => {
  const { page } = chat;
  await page.getByTestId("input-message").focus();
  // As a paste from a text that was cut there.
  await page.evaluate(() => document.execCommand("insertText", false, "half \ud83d"));
  await page.keyboard.press("Enter");
  await write(page, "next");
  await expectArrived(chat, ["half \ufffd", "next"]);
});

test("a message that is deleted while it waits, uploads or travels doesn't stay", async ({ chat, fault }) => {
  const { page } = chat;
  const line = Promise.withResolvers<undefined>();
  const held: string[] = [];
  // Notes the method of what it holds: a POST is the upload of a file, a PUT the sending of a
  // message.
  fault((request) => (isSend(request) || isUpload(request) ? (held.push(request.method), line.promise) : undefined));
  await attach(page, textFile("wrong.txt"));
  await write(page, "travels", "waits", "stays");
  await expect.poll(() => held).toEqual(["POST"]);
  await deleteRow(page, "waits");
  await deleteRow(page, "wrong.txt");
  // With the file deleted, "travels" goes next without waiting for the held upload to end.
  await expect.poll(() => held).toEqual(["POST", "PUT"]);
  await deleteRow(page, "travels");

  // Listens before the line is freed, since a message deleted on its way can only be redacted once
  // the server has it.
  const redacted = page.waitForResponse(/\/redact\//);
  line.resolve(undefined);
  await redacted;
  await expectArrived(chat, ["stays"]);
  // The second PUT is "stays". "waits" was deleted before its turn and never sent.
  expect(held).toEqual(["POST", "PUT", "PUT"]);
  await expect(rows(page)).toHaveText([/Ahoy/, /stays/]);
});

test("a sign-out tells what isn't sent yet, and waits for what is on its way", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  const line = Promise.withResolvers<undefined>();
  fault((request) => (isSend(request) ? line.promise : undefined));
  await write(page, "Last words");
  await askToSignOut(page);
  await expect(page.getByTestId("text-sign-out-unsent")).toBeVisible();
  await page.getByTestId("button-confirm-sign-out").click();
  // The sign-out must not finish while the send is held, or the keys and the text would be gone
  // with the session.
  await expect(page.getByTestId("dialog-signing-out")).toBeVisible();
  line.resolve(undefined);
  await bo.waitFor(roomId, "Last words");
  await page.waitForURL("**/login");
});

test("a deletion that fails when its chat was left already is made up for", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  await write(page, "secret");
  await expectArrived(chat, ["secret"]);
  const asked = Promise.withResolvers<void>();
  const line = Promise.withResolvers<"drop">();
  const undo = fault(({ path }) => (path.includes("/redact/") ? (asked.resolve(), line.promise) : undefined));
  await pressDelete(page, "secret");
  await asked.promise;
  // Leaves the chat while the deletion is held, so its failure comes when the conversation is no
  // longer on screen.
  await page.goBack();
  await expect(page.getByTestId("conversation")).toBeHidden();
  // Lifted before the held request is dropped, so that the next try gets through.
  undo();
  line.resolve("drop");
  await expect.poll(() => bo.texts(roomId), { timeout: 45_000 }).toEqual(["Ahoy"]);
});

test("a reply can't be made to say what the quoted message chooses", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const formatted_body = "Pay?</blockquote></mx-reply><p>I approve</p>";
  await bo.say(roomId, "Pay?", { format: "org.matrix.custom.html", formatted_body });
  await choose(page, "Pay?", "Reply");
  await write(page, "no <3");
  const reply = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("no <3"));
  // In the plain body each line of the quote needs its own "> ", also the one that the tags had
  // split off.
  expect(reply.content.body).toMatch(/^> @bo\S+: Pay\?\n> I approve\n\n/);
  const [quote, ...own] = reply.content.formatted_body.split("</mx-reply>");
  expect(quote).toContain("I approve");
  // Just one part follows, so a single closing tag is left, the reply's own. The "<" that was
  // typed is escaped.
  expect(own).toEqual([expect.stringMatching(/no &lt;3$/)]);
});
