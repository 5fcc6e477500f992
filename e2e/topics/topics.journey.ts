/*
 * Follows topics through the page as members use them: making one from a thread, changing its
 * status and owner, moving through the panel on a phone, and counting its replies. What one side
 * does in a page or through a peer is checked on the other side, or in the texts that the peer
 * reads back. Two tests disturb the network with front.intercept, and the function it returns ends
 * that disturbance. Their final lists of texts are exact, so an event that is missing, doubled or
 * extra fails them.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { reply } from "../goals/steps.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { isSend } from "../sending/chatOfTwo.ts";
import { changeTopic, openChat, startTopic, topicRow } from "./topics.ts";

/** The captions over the lists of topics, with the numbers in them. */
const captions = (page: Page) => page.getByTestId("topics-panel").locator(".caption");

test("a thread becomes a topic for everybody, and tells whom it needs", async ({ person, room, agent }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const scout = await agent(ann, "Scout");
  const roomId = await room([ann, bo, scout], { name: "Harbour" });
  const rootId = await scout.say(roomId, "The pier is wet");
  // The reply is what makes the message a thread; without it there would be no badge for Ann to
  // click and no entry in Bo's list of threads.
  await scout.sayInThread(roomId, rootId, "Since Monday");
  const [anns, bos] = [ann.page, bo.page];
  for (const page of [anns, bos]) await openChat(page, roomId);

  await bos.getByTestId("button-toggle-threads").click();
  await expect(bos.getByTestId("threads-list")).toContainText("The pier is wet");
  await anns.getByTestId("thread-badge").click();
  await expect(anns.getByTestId("topic-bar")).toContainText("Thread");
  await anns.getByTestId("button-make-topic").click();
  const set = anns.getByTestId("button-set-topic-status");
  // Spaces alone don't count as a title, so the button has to stay disabled.
  await anns.getByTestId("input-topic-sheet-title").fill("   ");
  await expect(set).toBeDisabled();
  await anns.getByTestId("input-topic-sheet-title").fill("Dry the pier");
  await expectAccessible(anns);
  await set.click();
  await expect(anns.getByTestId("topic-bar")).toHaveText("Topic");
  await expect(anns.getByTestId("topic-change")).toContainText("You named it “Dry the pier”");

  // Bo has had this list open since before the change. The thread must leave it without a reload,
  // because it now belongs to the topics.
  await expect(bos.getByText("No threads yet")).toBeVisible();
  await bos.getByTestId("topic-summary").click();
  // Given an array, toHaveText also checks the number of captions, so no other group may be there.
  await expect(captions(bos)).toHaveText(["Open 1"]);
  // Nobody has set an owner yet. It is Scout, who wrote the first message, and not Ann, who made
  // the topic of it.
  await expect(topicRow(bos, "Dry the pier").getByTestId("topic-row-owner")).toHaveText("Owner Scout");

  await anns.getByTestId("button-topic-status").click();
  // Disabled at first because nothing is chosen yet, and still so after "needs", because that
  // status isn't complete without a person.
  await expect(set).toBeDisabled();
  await anns.getByTestId("option-status-needs").click();
  await expect(set).toBeDisabled();
  await anns.getByTestId(`option-needs-${bo.userId}`).click();
  await anns.getByTestId("input-topic-note").fill("Towels?");
  await set.click();
  await expect(captions(bos)).toHaveText(["Needs you 1"]);
  await expect(topicRow(bos, "Dry the pier")).toContainText("Needs you");
  await expect(topicRow(bos, "Dry the pier")).toContainText("· Towels?");
  await expectAccessible(bos);

  await bos.getByTestId("waiting-for-you-row").click();
  // Opening the topic from this page makes a step in the history, which goBack and goForward cross
  // below.
  await bos.getByTestId("button-open-topic").click();
  await expect(bos.getByTestId("topic-change").last()).toContainText("Needs you");
  await expect(bos.getByTestId("topic-change-note")).toHaveText("Towels?");
  await bos.getByTestId("button-topic-owner").click();
  await expect(bos.getByTestId("list-topic-owner")).toBeVisible();
  // Whoever comes back hasn't asked for it again.
  await bos.goBack();
  await expect(bos.getByTestId("waiting-for-you-page")).toBeVisible();
  await bos.goForward();
  await expect(bos.getByTestId("topic-change-note")).toHaveText("Towels?");
  await expect(bos.getByTestId("list-topic-owner")).toBeHidden();
  await bos.getByTestId("button-topic-owner").click();
  // The search must leave a single person, because the click on the next line fails if several
  // buttons match.
  await bos.getByTestId("input-search-topic-owner").fill("ann");
  await bos.getByTestId("list-topic-owner").getByRole("button").click();
  await expect(anns.getByTestId("button-topic-owner")).toContainText("Owner ann");

  await changeTopic(scout, roomId, rootId, { status: "done" });
  await bos.getByRole("button", { name: "Back to topics" }).click();
  // The change to done also ends the need for Bo, so "Needs you" is gone. The caption still counts
  // the topic while its row stays folded away.
  await expect(captions(bos)).toHaveText(["Done · 1"]);
  await expect(topicRow(bos, "Dry the pier")).toBeHidden();
  await bos.getByTestId("button-show-done").click();
  await expect(topicRow(bos, "Dry the pier")).toBeVisible();
});

test("what couldn't be sent about a topic never happens", async ({ person, peer, room, front }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await startTopic(bo, roomId, "Nets");
  await openChat(page, roomId);
  await page.getByTestId("topic-summary").click();
  await topicRow(page, "Nets").click();

  // Every send is answered with 503 until mend is called, first for a change of status and then
  // for a new topic.
  const mend = front.intercept((request) => (isSend(request) ? { status: 503 } : undefined));
  await page.getByTestId("button-topic-status").click();
  await page.getByTestId("option-status-done").click();
  await page.getByTestId("button-set-topic-status").click();
  await expect(page.getByRole("alert")).toHaveText("The change couldn't be sent. Try again.");
  // Cancelling drops the change for good. Were it still waiting somewhere, it would go out after
  // mend and appear in the list of texts at the end.
  await page.getByRole("button", { name: "Cancel" }).click();
  await page.getByRole("button", { name: "Back to topics" }).click();
  await page.getByTestId("button-new-topic").click();
  await page.getByTestId("input-topic-title").fill("Buoys");
  await page.getByTestId("input-topic-text").fill("They are gone");
  await page.getByTestId("button-start-topic").click();
  await expect(page.getByRole("alert")).toHaveText("The topic couldn't be started. Try again.");
  mend();
  // Nothing is typed again, so the form must have kept the title and the text through the failure.
  await page.getByTestId("button-start-topic").click();
  await expect(page.getByTestId("topic-heading").last()).toHaveText("Buoys");
  await expect(page.getByTestId("thread-root-message").getByTestId("message-body")).toHaveText("They are gone");
  // Sent last and awaited in the page, so that a leftover of the failed tries has had time to show
  // up before the texts are compared.
  await bo.say(roomId, "The end");
  await expect(page.getByTestId("message-bubble").filter({ hasText: "The end" })).toBeVisible();
  expect(await bo.texts(roomId)).toEqual(["Nets", "Buoys\n\nThey are gone", "The end"]);
});

test("a change whose answer was lost is made once, and leaves alone what others have changed", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  const rootId = await startTopic(bo, roomId, "Nets");
  await openChat(page, roomId);
  await page.getByTestId("button-open-topic-thread").click();
  await page.getByTestId("button-topic-status").click();
  // Done is chosen but not yet sent when Bo renames the topic. What Ann sends afterwards must
  // carry her status alone and not the old title "Nets".
  await page.getByTestId("option-status-done").click();
  await changeTopic(bo, roomId, rootId, { title: "Ropes" });
  await expect(page.getByTestId("topic-heading")).toHaveText(["Ropes", "Ropes"]);

  // The wave ends the sync that is under way, which would bring the change.
  let syncsCut = 0;
  // The addition is there to count; its result is at least 1 and therefore true, so each sync
  // request is dropped and everything else passes.
  const cut = front.intercept(({ path }) => (path.includes("/sync?") && (syncsCut += 1) ? "drop" : undefined));
  await bo.say(roomId, "A wave");
  await expect.poll(() => syncsCut).toBeGreaterThan(0);
  let sends = 0;
  // The first send loses its answer and any later one is dropped. With the syncs cut as well,
  // Ann's client can't find out what became of the change and has to report a failure.
  const mend = front.intercept((request) => (isSend(request) ? ((sends += 1) === 1 ? "lose" : "drop") : undefined));
  await page.getByTestId("button-set-topic-status").click();
  await expect(page.getByRole("alert").filter({ hasText: "couldn't be sent" })).toBeVisible();
  cut();
  mend();
  // The same change is sent again on a working line. "Set Done" stands once in the texts below, so
  // the repeat mustn't become a second event.
  await page.getByTestId("button-set-topic-status").click();
  await expect(page.getByTestId("topic-status-sheet")).toBeHidden();
  await expect(page.getByTestId("button-topic-status")).toHaveText("Done");
  expect(await bo.texts(roomId)).toEqual(["Nets", 'Titled "Ropes"', "A wave", "Set Done"]);
});

test("on a phone the topics cover the chat, and its back button leads through them", async ({ person, peer, room }) => {
  const [ann, bo] = [await person("ann", { bridge: "android" }), await peer("bo")];
  const { page, bridge } = ann;
  // Emits the phone's own back event through the bridge instead of calling page.goBack, so the
  // app's handler decides what a step back means.
  const back = () => bridge.emit("App.backButton", { canGoBack: true });
  const roomId = await room([bo, ann], { name: "Harbour" });
  const rootId = await startTopic(bo, roomId, "Nets");
  await openChat(page, roomId);
  await page.getByTestId("topic-summary").tap();
  await expect(page.getByTestId("input-message")).toBeHidden();
  await topicRow(page, "Nets").tap();
  await expect(page.getByTestId("topic-bar")).toHaveText("Topic");
  await expectAccessible(page);

  const more = page.getByTestId("button-topic-note-more");
  await changeTopic(bo, roomId, rootId, { status: "working", note: "Three knots" });
  await expect(page.getByTestId("topic-change-note")).toHaveText("Three knots");
  await expect(more).toBeHidden();
  // The text has 17 characters, so eleven times makes 187, too long to be shown whole. "Three
  // knots" fitted and had no button for more. After the tap the button is gone, as nothing is
  // hidden any longer.
  await changeTopic(bo, roomId, rootId, { status: "working", note: "Another knot and ".repeat(11) });
  await more.tap();
  await expect(more).toBeHidden();
  // The first step leads from the thread to the list, the second closes the panel and uncovers the
  // chat.
  await back();
  await expect(topicRow(page, "Nets")).toBeVisible();
  await back();
  await expect(page.getByTestId("topics-panel")).toBeHidden();
  await expect(page.getByTestId("input-message")).toBeVisible();

  await page.getByTestId("topic-summary").tap();
  // The panel covers the chat again at this moment, and the notice of the removal must be visible
  // all the same.
  await bo.client.kick(roomId, ann.userId);
  await expect(page.getByText("You were removed from this conversation")).toBeVisible();
});

test("a topic counts the rows of its thread, and an answer to a request has none", async ({
  account,
  person,
  peer,
  room,
}) => {
  const bo = await peer("bo");
  // Ann's page is opened after everything has been sent, so the count comes from what the server
  // delivers. In an encrypted room, a page that starts this late might lack the keys.
  const roomId = await room([bo, account], { encrypted: false });
  const rootId = await startTopic(bo, roomId, "Paint the hull");
  await bo.sayInThread(roomId, rootId, "Red, or blue?");
  await reply(bo, roomId, rootId, {
    msgtype: "m.text",
    body: "yes abcde",
    "com.wyndlark.response": { answer: "allow" },
  });
  const { page } = await person(account);
  await openChat(page, roomId);
  const open = page.getByTestId("button-open-topic-thread");
  // The thread holds two events, but the one with a response isn't counted. The anchor keeps a
  // number such as 11 from matching.
  await expect(open).toHaveText(/^1 reply/);
  await open.click();
  await expect(page.getByTestId("thread-scroll")).toContainText("1 reply");
});
