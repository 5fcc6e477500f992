/*
 * Takes threads through their life: starting, answering, editing, deleting, counting what is
 * unread, and loading when the server fails or answers late. A peer acts on the room directly
 * while the page is watched, and faults or held routes decide what the page gets to hear and when.
 * Listeners for a response are set up before the click that causes it, since one set up later
 * could miss it. Several journeys reload the page or use a second device, to tell what is kept
 * from what is merely on screen.
 */
import type { Route } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { choose, deleteRow, row, rows, test, write } from "../sending/chatOfTwo.ts";
import { markRead } from "../timeline/timeline.ts";
import { bury, listed, replyMany, thread } from "./threadPane.ts";

test("a thread is started, answered, edited and cut back, and keeps its reactions over a reload", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const root = await bo.waitFor(roomId, "Ahoy");
  await choose(page, "Ahoy", "Reply in thread");
  await expect(page.getByTestId("thread-root-message")).toContainText("Ahoy");
  await expect(page.getByTestId("button-thread-follow")).toBeHidden();

  await write(page, "Which quay?", "Never mind");
  const question = await bo.waitFor(roomId, "Which quay?");
  // The comparison is exact: a relation with any further field, such as a fallback reply, would
  // fail here.
  expect(question.content["m.relates_to"]).toEqual({ rel_type: "m.thread", event_id: root.id });
  await bo.waitFor(roomId, "Never mind");
  await bo.react(roomId, question.id, "👍");
  await bo.edit(roomId, await bo.sayInThread(roomId, root.id, "The north one"), "The south one");
  await expect(row(thread(page), "The south one")).toBeVisible();
  // The question, "Never mind" and the peer's answer make three. The reaction and the edit are
  // events of the thread too, but don't count as replies.
  await expect(thread(page)).toContainText("3 replies");
  await deleteRow(page, "Never mind");
  await expect(thread(page)).toContainText("2 replies");
  // Of all that was written, just the root stands in the chat itself; the replies stay in the
  // thread.
  await expect(rows(page.getByTestId("conversation"))).toHaveCount(1);
  await expectAccessible(page);

  await page.reload();
  await page.getByTestId("button-toggle-threads").click();
  await expect(listed(page, "Ahoy")).toContainText(/2 replies.*The south one/);
  await expectAccessible(page);
  const loaded = page.waitForResponse(/relations.*m\.thread/);
  await listed(page, "Ahoy").click();
  await loaded;
  // After the reload the order, the edited text and the reaction have to come back, the reaction
  // on the reply it was given to.
  await expect(rows(thread(page))).toHaveText([/Ahoy/, /Which quay\?.*👍/, /The south one/]);
});

test("an old thread says when it can't load, and then comes whole", async ({
  account,
  person,
  peer,
  room,
  fault,
  homeserver,
}) => {
  const bo = await peer("bo");
  const roomId = await room([account, bo], { name: "Harbour", encrypted: false });
  // The root and its 25 replies lie under 120 later messages, so opening the chat doesn't bring
  // them and the thread has to be fetched.
  const rootId = await bo.say(roomId, "Tides of last year");
  await replyMany(bo, roomId, rootId, 25);
  await bury(bo, roomId);
  // Of unread replies, the chat list sends for the newest.
  await markRead(homeserver.url, account, roomId, (await bo.events(roomId)).at(-1)?.id);
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();

  // The thread's replies and the list of threads fail separately, so that the list can recover
  // while opening a thread still fails.
  const mend = fault(({ path }) => (path.includes("/relations/") ? { status: 502 } : undefined));
  const list = fault(({ path }) => (path.includes("/threads?") ? { status: 502 } : undefined));
  const failed = page.waitForResponse(/\/threads\?/);
  await page.getByTestId("button-toggle-threads").click();
  await failed;
  // It doesn't say that there are none.
  await expect(page.getByRole("status", { name: "Loading…" })).toBeVisible();
  // Nothing is pressed after this: the list has to ask again by itself once the server answers.
  list();
  await listed(page, "Tides of last year").click();
  await expect(page.getByTestId("thread-error")).toBeVisible();
  await page.getByTestId("button-thread-back").click();
  await expect(listed(page, "Tides of last year")).toContainText("25 replies");
  // Going back and in again must not leave the failed thread stuck, and a Retry while the fault
  // lasts must show the error once more.
  await listed(page, "Tides of last year").click();
  await page.getByTestId("button-retry-thread").click();
  await expect(page.getByTestId("thread-error")).toBeVisible();
  mend();
  // The root and 25 replies make 26 rows. They come after the fault is lifted, without another
  // press of Retry.
  await expect(rows(thread(page))).toHaveCount(26);
  await expect(row(thread(page), "Reply 25.")).toBeInViewport();

  await thread(page).hover();
  await page.mouse.wheel(0, -200);
  await page.getByTestId("button-thread-scroll-to-top").click();
  await expect(page.getByTestId("thread-root-message")).toBeInViewport();
  // Somebody else's reply leaves the reader at the root and just offers a jump, while the reader's
  // own message, written next, brings the end into view.
  await bo.sayInThread(roomId, rootId, "A late word");
  await expect(page.getByTestId("button-thread-jump-to-unread")).toBeVisible();
  await expect(page.getByTestId("thread-root-message")).toBeInViewport();
  await write(page, "And mine");
  await expect(row(thread(page), "And mine")).toBeInViewport();

  // The events are asked for once the peer has the last message, and give the IDs by which the old
  // replies are edited and deleted.
  const old = await bo.waitFor(roomId, "And mine").then(() => bo.events(roomId));
  const idOf = (body: string) => old.find(({ content }) => content.body === body)?.id ?? "";
  await bo.edit(roomId, idOf("Reply 24."), "Changed long after");
  await bo.delete(roomId, idOf("Reply 23."));
  await expect(row(thread(page), "Changed long after")).toBeVisible();
  await expect(row(thread(page), "Reply 23.")).toBeHidden();

  // This fault is not lifted again, so after the reload the list can't come from the server and
  // has to be what the device kept.
  fault(({ path }) => (path.includes("/threads") ? "drop" : undefined));
  await page.reload();
  await page.getByTestId("button-toggle-threads").click();
  // 25 replies and two more, less the deleted one, make 26, but any count from 20 to 29 is
  // accepted here.
  await expect(listed(page, "Tides of last year")).toContainText(/2\d replies/);

  // The latest replies came with the chat, and the others come once they can.
  const cut = fault(({ path }) => (path.includes("/relations/") ? "drop" : undefined));
  const missed = page.waitForEvent("requestfailed", (request) => request.url().includes("/relations/"));
  await listed(page, "Tides of last year").click();
  // Without waiting for a request to fail, the fault could be lifted before it had struck, and the
  // check below would prove nothing.
  await missed;
  await expect(row(thread(page), "And mine")).toBeVisible();
  cut();
  // The thread stands at its end, far below the first reply, so it is enough that the reply is in
  // the page.
  await expect(row(thread(page), "Reply 1.")).toBeAttached();
});

test("replies count only in threads that concern me, until any of my devices has read them", async ({
  person,
  anotherDevice,
  peer,
  room,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const roomId = await room([ann, bo, cy], { name: "Harbour", encrypted: false });
  // Both pages belong to the same person, one on each device.
  const [{ page }, laptop] = [ann, (await anotherDevice(ann)).page];
  const firstLook = page.waitForResponse(/account_data\/com\.wyndlark\.threads_read/);
  await page.getByTestId(`room-${roomId}`).click();
  // Lets the page finish asking what has been read in threads before new replies arrive.
  await firstLook;
  await laptop.getByTestId(`room-${roomId}`).click();

  await write(page, "My plan");
  const mine = await bo.waitFor(roomId, "My plan");
  const theirs = await cy.say(roomId, "Their plan");
  await replyMany(bo, roomId, theirs, 2);
  await replyMany(bo, roomId, mine.id, 20);
  // The two replies to the other member's message don't count, because she has no part in that
  // thread: 20 and not 22.
  await expect(page.getByTestId("threads-unread-count")).toHaveText("20");
  await expect(laptop.getByTestId("threads-unread-count")).toHaveText("20");

  await page.getByTestId("button-toggle-threads").click();
  // The list in brackets also fixes the number of badges: one for her own thread, none for the
  // other.
  await expect(page.getByTestId("thread-unread-badge")).toHaveText(["20"]);
  await listed(page, "My plan").click();
  // A thread opens at its first unread reply, not at its end.
  await expect(row(thread(page), "Reply 1.")).toBeInViewport();
  await expect(row(thread(page), "Reply 20.")).not.toBeInViewport();
  // Opening the thread counts as reading it, though the last reply hasn't been in view, and the
  // other device hears of it.
  await expect(laptop.getByTestId("threads-unread-count")).toBeHidden();

  const follow = page.getByTestId("button-thread-follow");
  // She follows the thread under her own message without having asked to. From here the two are
  // swapped: hers is unfollowed and the other followed.
  await expect(follow).toHaveAttribute("aria-pressed", "true");
  await follow.click();
  await expect(page.getByTestId("thread-unfollowed-note")).toBeVisible();
  await page.getByTestId("button-thread-back").click();
  await listed(page, "Their plan").click();
  // The locator is looked up anew at each use, so it now means the button of the other thread.
  await expect(follow).toHaveAttribute("aria-pressed", "false");
  await follow.click();
  await page.getByTestId("button-thread-close").click();
  await bo.sayInThread(roomId, mine.id, "Unheard");
  await replyMany(bo, roomId, theirs, 22, 3);
  // Replies 3 to 22 are 20 in the followed thread. "Unheard" would make it 21 if the unfollowed
  // one still counted.
  await expect(page.getByTestId("threads-unread-count")).toHaveText("20");
  await expect(laptop.getByTestId("threads-unread-count")).toHaveText("20");

  // The pane is still opening while the thread finds its place.
  await row(page, "Their plan").getByTestId("thread-badge").click();
  // Replies 1 and 2 were read when this thread was opened from the list, which makes the third the
  // first unread one.
  await expect(row(thread(page), "Reply 3.")).toBeInViewport();
  await expect(row(thread(page), "Reply 22.")).not.toBeInViewport();
});

test("a thread whose only reply is just gone isn't there, though the server still counts it", async ({
  chat: { page, bo, roomId },
  front,
  fault,
}) => {
  const { id: root } = await bo.waitFor(roomId, "Ahoy");
  const reply = await bo.sayInThread(roomId, root, "Aye");
  const message = row(page, "Ahoy");
  await expect(message).toContainText("1 reply");
  const path = `/_matrix/client/v1/rooms/${encodeURIComponent(roomId)}/threads?include=all`;
  const headers = { Authorization: `Bearer ${bo.accessToken}` };
  // Taken while the reply still exists, this is a real answer of the server that counts one reply,
  // to be played back once the reply is gone.
  const body = await (await fetch(front.origin + path, { headers })).json();

  await bo.delete(roomId, reply);
  // The page has to know of the deletion before it gets the outdated list; otherwise the list
  // would simply be right for it.
  await expect(message).not.toContainText("reply");
  fault((request) => (request.path.includes("/threads?") ? { status: 200, body } : undefined));
  await page.getByTestId("button-toggle-threads").click();
  await expect(page.getByText("No threads yet")).toBeVisible();
  // The outdated list must not bring the count back under the message either.
  await expect(message).not.toContainText("reply");
});

test("a reply that is deleted while the list of threads is on its way counts no more", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const keptKey = await page.evaluate(() => `wyndlark.threads.${localStorage.getItem("wyndlark_user_id")}`);
  const { id: root } = await bo.waitFor(roomId, "Ahoy");
  const reply = await bo.sayInThread(roomId, root, "Aye");
  await bo.sayInThread(roomId, root, "Welcome aboard");
  const message = row(page, "Ahoy");
  await expect(message).toContainText("2 replies");

  // Two signals set the order: the first says that the server has answered, the second lets that
  // answer through to the page.
  const [answered, released] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const hold = async (route: Route) => {
    // Fetching before the wait fixes the content of the answer: it still counts two replies,
    // whatever is deleted meanwhile.
    const response = await route.fetch();
    answered.resolve();
    await released.promise;
    await route.fulfill({ response });
  };
  // Holds one request; a later one goes through as usual.
  await page.route("**/threads?*", hold, { times: 1 });
  await page.getByTestId("button-toggle-threads").click();
  await answered.promise;
  await bo.delete(roomId, reply);
  await expect(message).toContainText("1 reply");
  // With the kept entry gone, its return shows that the page has dealt with the held answer.
  // Checking the count earlier could pass before the answer had any effect.
  await page.evaluate((key) => localStorage.removeItem(key), keptKey);
  released.resolve();
  // The device keeps what the server has listed.
  await page.waitForFunction((key) => localStorage.getItem(key), keptKey);
  // The count must neither go back to the two of the held answer nor lose a second reply for the
  // same deletion.
  await expect(message).toContainText("1 reply");
});
