/*
 * Follows requests from the moment an agent sends them until they are answered, withdrawn, expired
 * or deleted, and checks what the app still shows as waiting. Agents act through their own clients
 * while the page is open, blank or reloaded, so the list has to come right both live and from a
 * fresh start. Several tests send dozens of messages in between, to put the requests far back in
 * the chat. Where the answers of the server matter, an intercept delays or replaces them, and a
 * second device shows whether the result depends on what the first one had seen.
 */
import { openChat, rowOf, write } from "../bubble/bubbles.ts";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { test } from "../harness/agents.ts";
import { callDirectory } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { changeTopic, startTopic, topicRow } from "../topics/topics.ts";
import { cardIn, cardOf, openWaiting, request, waitingCard, waitingRow } from "./cards.ts";

test("what an agent closed or deleted while the app was shut never shows as waiting", async ({
  person,
  agent,
  room,
  front,
}) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  const titles = ["Still open?", "Run the migration?", "Delete the copies?"];
  const asked = titles.map((title) => request(title, ann));
  const eventIds: string[] = [];
  for (const one of asked) eventIds.push(await heron.send(roomId, cardOf(one)));
  // The first ID is skipped because that request stays open. The second is withdrawn and the third
  // deleted below.
  const [, closed = "", deleted = ""] = eventIds;
  await openChat(page, roomId);
  await expect(waitingRow(page)).toContainText("3");

  // The count of three was awaited before this, so the app has known all of them as open. On a
  // blank page nothing of it runs, and it has to find out about the changes at its next start.
  await page.goto("about:blank");
  await heron.edit(roomId, closed, cardOf({ ...asked[1]!, state: "withdrawn", withdrawn_reason: "elsewhere" }));
  await heron.delete(roomId, deleted);
  for (let line = 0; line < 40; line += 1) await heron.say(roomId, `Line ${line}`);

  const looked = Promise.withResolvers<void>();
  const release = Promise.withResolvers<void>();
  // Holds back each request for relations until release is resolved, then lets it through
  // untouched. Resolving looked more than once does no harm, as a promise settles a single time.
  const undo = front.intercept(async ({ path }) => {
    if (!path.includes("/relations/")) return undefined;
    looked.resolve();
    await release.promise;
    return undefined;
  });
  await page.goto("/chats/waiting");
  await looked.promise;
  await expect(page.getByTestId("waiting-for-you-page").getByRole("status", { name: "Loading" })).toBeVisible();
  // An empty page alone would pass this too early. The Loading status seen just before proves that
  // the app is still finding out, and that it shows no card it is unsure of.
  await expect(page.getByTestId("waiting-card")).toBeHidden();
  release.resolve();
  undo();
  // A list of patterns fixes the number and the order as well, so this fails if either of the two
  // other cards turns up.
  await expect(page.getByTestId("waiting-card")).toHaveText([/Still open\?/]);
});

test("what was asked before a long talk is found behind it", async ({ person, agent, room }) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const { page } = ann;
  // The app is kept shut while everything is sent, so it cannot have collected the requests as
  // they came in.
  await page.goto("about:blank");
  const roomId = await room([ann, heron], { name: "Harbour", encrypted: false });
  const own = await room([ann, heron], { direct: true, encrypted: false });
  await heron.send(own, cardOf(request("Between us?", ann)));
  await heron.send(roomId, cardOf(request("Buy the paint?", ann)));
  const topic = await startTopic(heron, roomId, "Paint the hull");
  await heron.sayInThread(roomId, topic, "Red, or blue?");
  // The user is notified of each.
  for (let line = 0; line < 120; line += 1) await heron.say(roomId, `Line ${line}`);

  await page.goto("/chats/waiting");
  // The newest request stands first: the one in the group was sent after the one in the direct
  // chat.
  await expect(page.getByTestId("waiting-card")).toHaveText([/Buy the paint\?/, /Between us\?/]);
  // What is answered in a group, its other members read.
  await expect(waitingCard(page, "Buy the paint?").locator(".where")).toHaveText("in Harbour");
  await expect(waitingCard(page, "Between us?").locator(".where")).toBeHidden();
  await openChat(page, roomId);
  await page.getByTestId("topic-summary").click();
  await expect(topicRow(page, "Paint the hull")).toContainText("Heron: Red, or blue?");
});

test("an answer counts on every device, however much was said since", async ({
  person,
  anotherDevice,
  agent,
  room,
}) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  const denied = await heron.send(roomId, cardOf(request("Delete the copies?", ann)));
  await heron.send(roomId, cardOf(request("Tidy up?", ann)));
  // This one asks the agent and not the user. The user's typed yes must therefore leave the card
  // waiting, although it names the right ID.
  const others = request("Set sail?", heron);
  const foreign = await heron.send(roomId, cardOf(others));
  await openChat(page, roomId);
  await write(page, `yes ${others.id}`);
  await expect(page.getByTestId("message-bubble").filter({ hasText: `yes ${others.id}` })).toBeVisible();
  await cardIn(page, denied).getByRole("button", { name: "Deny" }).click();
  await expect(cardIn(page, denied)).toContainText("Denied by you");
  await expect(cardIn(page, foreign)).toHaveAttribute("data-state", "waiting");
  await openWaiting(page);
  // The click needs exactly one card with such a button, since Playwright refuses a locator that
  // matches several. The denied request and the one for the agent must both be absent by now.
  await page.getByTestId("waiting-card").getByRole("button", { name: "Dismiss" }).click();
  await expect(page.getByTestId("waiting-for-you-page")).toContainText("Nothing is waiting for you");
  // Dismissing is an answer too, sent to the chat as a pass. Waiting for it here makes sure that
  // it lies before the sixty lines that follow.
  await heron.waitFor(roomId, ({ content }) => content["com.wyndlark.response"]?.answer === "pass");
  for (let line = 0; line < 60; line += 1) await heron.say(roomId, `Line ${line}`);
  await heron.send(roomId, cardOf(request("Still open?", ann)));

  await page.goto("/chats/waiting");
  await expect(page.getByTestId("waiting-card")).toHaveText([/Still open\?/]);
  // This device is opened after all the answers were given, so it has to learn of them from the
  // chat, behind sixty newer messages.
  const home = await anotherDevice(ann);
  await home.page.goto("/chats/waiting");
  await expect(home.page.getByTestId("waiting-card")).toHaveText([/Still open\?/]);
  await expect(page.getByTestId("waiting-card")).toHaveText([/Still open\?/]);
});

test("what was read but not answered waits on, on every device", async ({
  person,
  anotherDevice,
  agent,
  room,
  front,
}) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  await heron.send(roomId, cardOf(request("Buy the paint?", ann)));
  await heron.send(roomId, cardOf(request("Set sail?", ann)));
  const topic = await startTopic(heron, roomId, "Harbour lights");
  // A topic that needs the user counts like a request: two cards and this topic make the three
  // expected below.
  await changeTopic(heron, roomId, topic, { status: "needs", needs: ann.userId });
  await openChat(page, roomId);
  await expect(waitingRow(page)).toContainText("3");
  for (let line = 0; line < 60; line += 1) await heron.say(roomId, `Line ${line}`);
  // The last of the sixty lines is on the screen, so the user has the end of the chat in view
  // before the app starts anew.
  await expect(page.getByTestId("timeline-scroll").getByText("Line 59")).toBeVisible();

  // The server forgets what the user was notified of and has read, but takes its time over it.
  const undo = front.intercept(({ path }) =>
    path.includes("/notifications") ? { status: 200, body: { notifications: [] } } : undefined,
  );
  await page.goto("/chats/waiting");
  await expect(page.getByTestId("waiting-card")).toHaveText([/Set sail\?/, /Buy the paint\?/]);
  const home = await anotherDevice(ann);
  await openWaiting(home.page);
  await expect(home.page.getByTestId("waiting-card")).toHaveText([/Set sail\?/, /Buy the paint\?/]);
  await expect(home.page.getByTestId("waiting-topic")).toContainText("Harbour lights");

  // The first page is shut while the topic is finished and the other device denies a request. What
  // it shows afterwards must come from its new start, not from live updates.
  await page.goto("about:blank");
  await changeTopic(heron, roomId, topic, { status: "done" });
  // Answered on the second device, this has to vanish from the first one as well, where the button
  // was never pressed.
  await waitingCard(home.page, "Set sail?").getByRole("button", { name: "Deny" }).click();
  await heron.waitFor(roomId, ({ content }) => content["com.wyndlark.response"]?.answer === "deny");
  await page.goto("/chats/waiting");
  await expect(page.getByTestId("waiting-card")).toHaveText([/Buy the paint\?/]);
  await expect(page.getByTestId("waiting-topic")).toBeHidden();
  await heron.send(roomId, cardOf(request("Hoist the flag?", ann)));
  // The page is already open when this request arrives, so it has to join the list live, and at
  // the top.
  await expect(page.getByTestId("waiting-card")).toHaveText([/Hoist the flag\?/, /Buy the paint\?/]);
  undo();
});

test("a copied ID, a deadline, an edit and a blocked sender", async ({ person, peer, agent, room, homeserver }) => {
  const [ann, mallory] = await Promise.all([person("ann"), peer("mallory")]);
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron, mallory], { name: "Harbour" });
  const { page } = ann;
  // The clock must be in place before the app sets its timers, or the jump further down would not
  // move the countdown.
  await page.clock.install();
  await openChat(page, roomId);
  const chatRow = page.getByTestId(`room-${roomId}`);

  const asked = request("Delete the backups?", ann);
  const first = await heron.send(roomId, cardOf(asked));
  await expect(chatRow).toContainText("Wants to: Delete the backups?");
  // Same ID, other sender, other title. The copy is shown but gets no buttons and adds nothing to
  // the count, so it cannot collect an answer meant for the first request.
  const copy = await mallory.send(roomId, cardOf({ ...asked, title: "Do you like tea?" }));
  await expect(cardIn(page, copy)).toContainText("Do you like tea?");
  await expect(cardIn(page, copy).getByRole("button")).toHaveCount(0);
  await expect(cardIn(page, first).getByRole("button")).toHaveText(["Deny", "Allow"]);
  await expect(waitingRow(page).getByTestId("waiting-for-you-count")).toHaveText("1");
  // A typed answer works like the button. It names an ID that two cards carry, and must close the
  // first and leave the copy as it was.
  await write(page, `no ${asked.id}`);
  await expect(cardIn(page, first)).toContainText("Denied by you");
  await expect(cardIn(page, copy)).toHaveAttribute("data-state", "waiting");

  // The fields are spread last in request, so this deadline replaces the default of an hour.
  const hurried = request("Catch the ferry?", ann, { expires_at: Date.now() + 60_000 });
  const late = await heron.send(roomId, cardOf(hurried));
  await expect(cardIn(page, late)).toContainText("1 min left");
  // Moves the page one minute on, past the deadline of 60 seconds. The test's own clock stays
  // behind, so the new deadline of two hours set below is about 119 minutes away for the page,
  // which it still shows as 2 h.
  await page.clock.fastForward("01:00");
  await expect(cardIn(page, late)).toContainText("No answer in time");
  await heron.edit(
    roomId,
    late,
    cardOf({ ...hurried, title: "Take the next one?", expires_at: Date.now() + 7200_000 }),
  );
  await expect(cardIn(page, late)).toContainText("2 h left");
  await expect(chatRow).toContainText("Wants to: Take the next one?");
  await heron.delete(roomId, late);
  // The copy is still in the chat, yet it does not count as waiting. That changes when the agent
  // itself marks the first card as answered, further down.
  await expect(waitingRow(page)).toBeHidden();
  await expect(rowOf(page, late)).toHaveCount(0);

  // Somebody else's answer has no row that could be read.
  await page.goto("/chats");
  await expect(chatRow.locator(".count")).toBeHidden();
  const answer = { v: 1, request_id: asked.id, answer: "allow" };
  // Two messages arrive but the count must say one, because an answer to somebody else's request
  // is not shown as something to read.
  await mallory.say(roomId, `yes ${asked.id}`, { "com.wyndlark.response": answer });
  await mallory.say(roomId, "One message");
  await expect(chatRow).toContainText("One message");
  await expect(chatRow.locator(".count")).toHaveText("1");

  // Once the first card is closed, the other may ask; but not somebody whom the user has blocked.
  await heron.edit(roomId, first, cardOf({ ...asked, state: "answered", answer: "deny" }));
  await expect(waitingRow(page)).toContainText("Do you like tea?");
  // Written straight to the server, as another client of the user would do it. The open page has
  // to drop the blocked sender's request without a reload.
  await callApi(homeserver.url, `/user/${encodeURIComponent(ann.userId)}/account_data/m.ignored_user_list`, {
    method: "PUT",
    token: ann.accessToken,
    body: { ignored_users: { [mallory.userId]: {} } },
  });
  await expect(waitingRow(page)).toBeHidden();
});

test("nothing waits where the agent or the user has left, or for an agent that was deleted", async ({
  front,
  person,
  anotherDevice,
  agent,
  room,
}) => {
  const ann = await person("ann");
  const [heron, vera, wren] = await Promise.all(["Heron", "Vera", "Wren"].map((name) => agent(ann, name)));
  const roomId = await room([ann, heron!, vera!, wren!], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  await heron!.send(roomId, cardOf(request("Still open?", ann)));
  const left = await vera!.send(roomId, cardOf(request("Run the migration?", ann)));
  // This request goes to the agent's own chat, not to the group. Deleting the agent must clear it
  // there too.
  await wren!.send(wren!.chatId, cardOf(request("Delete the copies?", ann)));
  await expect(waitingRow(page)).toContainText("3");

  // Leaving the chat withdraws nothing by itself: no edit is sent, and the app has to conclude
  // from the membership that nobody waits for the answer.
  await vera!.client.leave(roomId);
  await expect(cardIn(page, left)).toContainText("The agent stopped waiting");
  await callDirectory(front.origin, "delete", { user_id: wren!.userId }, ann);
  await expect(waitingRow(page)).toContainText("1");
  await page.goto("/chats/waiting");
  // At no time does the new page show the others.
  await page.getByTestId("waiting-card").first().waitFor();
  // Reads the cards once, without retrying. An assertion that retries would also pass if the wrong
  // cards showed for a moment and then went away.
  expect(await page.getByTestId("waiting-card").allTextContents()).toEqual([expect.stringContaining("Still open?")]);

  // The server still gives out what was asked in a chat that its user has left.
  await callApi(front.origin, `${roomPath(roomId)}/leave`, { token: ann.accessToken });
  await expect(page.getByTestId("waiting-card")).toBeHidden();
  const home = await anotherDevice(ann);
  await home.page.goto("/chats/waiting");
  await expect(home.page.getByTestId("waiting-for-you-page")).toContainText("Nothing is waiting for you");
});

test("on a phone, all of a command can be seen before it is allowed", async ({ person, agent, room }) => {
  const ann = await person("ann", { phone: true });
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour", direct: true });
  const { page } = ann;
  // The start is 25 characters long, the path 7 times 19 and the target 11, which makes 169 and
  // stays within the cap of 170.
  const command = `rsync --archive --delete ${"/srv/harbour/boats ".repeat(7)}/mnt/backup`.slice(0, 170);
  const short = await heron.send(roomId, cardOf(request("Copy?", ann, { details: `\`\`\`sh\n${command}\n\`\`\`` })));
  const steps = Array.from({ length: 30 }, (_, step) => `- Step ${step}`).join("\n");
  const long = await heron.send(roomId, cardOf(request("Go on?", ann, { details: steps })));
  await openChat(page, roomId);
  const details = (eventId: string) => cardIn(page, eventId).locator(".details");
  // The height that is cut off: what the content needs less what the block shows. Zero means that
  // all of it can be seen.
  const hidden = (eventId: string) => details(eventId).evaluate((block) => block.scrollHeight - block.clientHeight);

  await expect(details(short)).toHaveText(command);
  await expect(cardIn(page, short).getByRole("button")).toHaveText(["Deny", "Allow"]);
  expect(await hidden(short)).toBe(0);
  // A block this tall shows that the command wraps over several lines, instead of running off to
  // the side, where the check of the hidden height would not notice it.
  expect((await details(short).boundingBox())?.height).toBeGreaterThan(100);

  // Thirty steps are too many to show at once, so this card offers to unfold them, and nothing may
  // stay hidden after that.
  expect(await hidden(long)).toBeGreaterThan(400);
  await expectAccessible(page);
  await cardIn(page, long).getByRole("button", { name: "Show all" }).tap();
  expect(await hidden(long)).toBe(0);
});

test("topics that need the user stand below the cards, and lead to their threads", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  const { page } = ann;
  // Returns the ID of the message the topic hangs on, which the page carries as data-root-id and
  // by which the test tells the two topics apart.
  const needsAnn = async (title: string) => {
    const rootId = await startTopic(bo, roomId, title);
    await changeTopic(bo, roomId, rootId, { status: "needs", needs: ann.userId, note: "One decision" });
    return rootId;
  };
  const older = await needsAnn("Empty states");
  await expect(waitingRow(page)).toContainText("Empty states · needs you");
  const newer = await needsAnn("Harbour lights");
  // The row's text runs together without a space, so the 2 at the end is the count. The row names
  // the newest topic, and a card takes its place once there is one.
  await expect(waitingRow(page)).toContainText("Harbour lights · needs you2");
  await bo.send(roomId, cardOf(request("Run the migration?", ann)));
  await expect(waitingRow(page)).toContainText("Run the migration?3");

  await openWaiting(page);
  // Cards come first, then the topics from the newest to the oldest.
  await expect(page.locator(".waiting-list .ask")).toHaveText(["Run the migration?", "Harbour lights", "Empty states"]);
  await expect(page.getByTestId("waiting-topic").first()).toHaveAttribute("data-root-id", newer);
  await expect(page.getByTestId("waiting-topic").first()).toContainText(/Needs youTopic · Harbour.*: One decision/);
  await expectAccessible(page);
  // Opens the second topic in the list, so a button that led to the first one regardless would be
  // caught.
  await page.locator(`[data-root-id="${older}"]`).getByTestId("button-open-topic").click();
  await expect(page.getByTestId("thread-scroll")).toContainText("Empty states");
  expect(page.url()).toContain(encodeURIComponent(roomId));
});
