import { buildTopicUpdate } from "../../src/model/topics/topicUpdate.ts";
import { waitingRow } from "../cards/cards.ts";
import { reply, startGoal } from "../goals/steps.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { changeTopic, keptTopics, openChat, startTopic } from "./topics.ts";

test("two people and their agents share the topics of a room", async ({ person, agent, room }) => {
  const [ann, bo] = [await person("ann"), await person("bo")];
  const [scout, clerk] = [await agent(ann, "Scout"), await agent(bo, "Clerk")];
  const roomId = await room([ann, bo, scout, clerk], { name: "Harbour" });
  await openChat(ann.page, roomId);

  const hull = await startTopic(scout, roomId, "Paint the hull");
  await changeTopic(clerk, roomId, hull, { status: "working" });
  await expect
    .poll(() => keptTopics(ann, roomId))
    .toMatchObject({ "Paint the hull": { status: "working", on: clerk.userId, owner: scout.userId } });

  // Bo hasn't opened the chat: only what needs him is news to him.
  expect(await keptTopics(bo, roomId)).toEqual({});
  await changeTopic(scout, roomId, hull, { status: "needs", needs: bo.userId, note: "Which red?" });
  const needsBo = { "Paint the hull": { status: "needs", needs: bo.userId, note: "Which red?" } };
  for (const reader of [ann, bo]) await expect.poll(() => keptTopics(reader, roomId)).toMatchObject(needsBo);

  const talk = await clerk.say(roomId, "The sails look thin");
  const titled = await changeTopic(clerk, roomId, talk, { title: "Mend the sails", owner: ann.userId });
  await expect.poll(() => keptTopics(ann, roomId)).toMatchObject({ "Mend the sails": { owner: ann.userId } });
  await clerk.edit(roomId, titled, { body: "", "com.wyndlark.topic_update": { title: "New sails" } });
  await expect.poll(async () => Object.keys(await keptTopics(ann, roomId))).toContain("New sails");
  await clerk.delete(roomId, titled);
  await scout.delete(roomId, hull);
  for (const reader of [ann, bo]) await expect.poll(() => keptTopics(reader, roomId)).toEqual({});
});

test("a thread that needs somebody says so once it has a title", async ({ person, peer, room, front }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const roomId = await room([bo, ann], { name: "Harbour" });
  await expect(ann.page.getByTestId(`room-${roomId}`)).toBeVisible();
  const question = await bo.say(roomId, "Which rope?");
  await changeTopic(bo, roomId, question, { status: "needs", needs: ann.userId });
  const isRead = ({ path, status }: { path: string; status?: number }) =>
    path.includes(`/relations/${encodeURIComponent(question)}/m.thread`) && status === 200;
  await expect.poll(() => front.requests.some(isRead)).toBe(true);
  await changeTopic(bo, roomId, question, { title: "Rope" });
  await expect(waitingRow(ann.page)).toContainText("Rope · needs you");
  const begun = await changeTopic(bo, roomId, await startTopic(bo, roomId, "Knots"), { status: "working" });
  await bo.edit(roomId, begun, buildTopicUpdate({ status: "needs", needs: ann.userId }));
  await expect(waitingRow(ann.page)).toContainText("Knots · needs you");
});

test("what was said while the laptop slept is caught up with", async ({ person, peer, room }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const needsAnn = { status: "needs", needs: ann.userId } as const;
  const open = await room([bo, ann], { name: "Open" });
  const closed = await room([bo, ann], { name: "Closed" });
  await openChat(ann.page, open);
  const berth = await startTopic(bo, open, "Berth");
  const crane = await startTopic(bo, closed, "Crane");
  await changeTopic(bo, open, berth, { status: "working" });
  await expect.poll(() => keptTopics(ann, open)).toMatchObject({ Berth: { status: "working" } });

  await ann.page.context().setOffline(true);
  await changeTopic(bo, open, berth, needsAnn);
  for (let count = 0; count < 100; count += 1) await bo.say(open, `Message ${count}`);
  // Found by way of the notifications, which don't reach back for ever.
  await changeTopic(bo, closed, crane, needsAnn);
  for (let count = 0; count < 30; count += 1) await bo.say(closed, `Message ${count}`);
  await ann.page.context().setOffline(false);
  await expect.poll(() => keptTopics(ann, open)).toMatchObject({ Berth: needsAnn });
  await expect.poll(() => keptTopics(ann, closed)).toMatchObject({ Crane: needsAnn });
});

test("what was deleted while the laptop slept is gone", async ({ person, peer, room }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([bo, ann], { name: "Harbour" });
  await openChat(page, roomId);
  const berth = await startTopic(bo, roomId, "Berth");
  await changeTopic(bo, roomId, berth, { status: "working" });
  const dock = await startTopic(bo, roomId, "Dock");
  await changeTopic(bo, roomId, dock, { status: "done" });
  // A thread without replies is in no list of threads.
  const quay = await startTopic(bo, roomId, "Quay");
  const goal = await startGoal(bo, roomId, { title: "Sail to Hull", keeper: bo.userId });
  await reply(bo, roomId, goal, { msgtype: "m.text", body: "Soon" });
  await expect
    .poll(() => keptTopics(ann, roomId))
    .toMatchObject({ Berth: { status: "working" }, Dock: { status: "done" }, Quay: {} });
  await page.getByTestId("tab-goals").click();
  await expect(page.getByTestId("goal-row")).toContainText("Sail to Hull");

  await page.context().setOffline(true);
  for (const topic of [berth, dock, quay]) await bo.delete(roomId, topic);
  await bo.delete(roomId, goal);
  for (let count = 0; count < 100; count += 1) await bo.say(roomId, `Message ${count}`);
  await page.context().setOffline(false);
  await expect(page.getByTestId("goals-panel")).toContainText("No goals yet");
  await expect.poll(() => keptTopics(ann, roomId)).toEqual({});
});

test("what was taken back while the page was shut, or since its start, stays away", async ({ person, peer, room }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const needsAnn = { status: "needs", needs: ann.userId } as const;
  const roomId = await room([bo, ann], { name: "Harbour" });
  await openChat(page, roomId);
  const topics: Record<string, { rootId: string; asked: string }> = {};
  for (const title of ["Berth", "Crane", "Quay"]) {
    const rootId = await startTopic(bo, roomId, title);
    const asked = await changeTopic(bo, roomId, rootId, needsAnn);
    await reply(bo, roomId, rootId, { msgtype: "m.text", body: "Well?" });
    topics[title] = { rootId, asked };
  }
  const dock = await startTopic(bo, roomId, "Dock");
  const taken = await changeTopic(bo, roomId, dock, { status: "working" });
  await reply(bo, roomId, dock, { msgtype: "m.text", body: "On it" });
  await expect
    .poll(() => keptTopics(ann, roomId))
    .toMatchObject({ Berth: needsAnn, Crane: needsAnn, Quay: needsAnn, Dock: { status: "working" } });

  await page.goto("about:blank");
  await bo.delete(roomId, topics.Berth!.rootId);
  await bo.delete(roomId, topics.Crane!.asked);
  await bo.delete(roomId, taken);
  for (let count = 0; count < 60; count += 1) await bo.say(roomId, `Message ${count}`);
  await page.goto("/chats");
  await expect(waitingRow(page)).toContainText("Quay · needs you");
  await expect(waitingRow(page).getByTestId("waiting-for-you-count")).toHaveText("1");

  await bo.delete(roomId, topics.Quay!.asked);
  await expect(waitingRow(page)).toBeHidden();
  await expect
    .poll(() => keptTopics(ann, roomId))
    .toMatchObject({ Crane: { status: "open" }, Quay: { status: "open" } });
  await openChat(page, roomId);
  await expect.poll(() => keptTopics(ann, roomId)).toMatchObject({ Dock: { status: "open" } });
  expect(Object.keys(await keptTopics(ann, roomId)).toSorted()).toEqual(["Crane", "Dock", "Quay"]);
});

test("an edit of an old reply, and what the user asked of themselves elsewhere, reach a page that has just started", async ({
  person,
  peer,
  room,
}) => {
  const ann = await person("ann");
  const [phone, bo] = await Promise.all([peer(ann), peer("bo")]);
  const { page } = ann;
  const roomId = await room([bo, ann], { name: "Harbour" });
  await openChat(page, roomId);
  const berth = await startTopic(bo, roomId, "Berth");
  await reply(bo, roomId, berth, { msgtype: "m.text", body: "Soon" });
  const moved = await changeTopic(bo, roomId, await startTopic(bo, roomId, "Crane"), { status: "working" });
  await expect.poll(() => keptTopics(ann, roomId)).toMatchObject({ Berth: {}, Crane: { status: "working" } });
  for (let count = 0; count < 60; count += 1) await bo.say(roomId, `Message ${count}`);
  await expect(page.getByTestId("timeline-scroll").getByText("Message 59")).toBeVisible();

  await page.goto("/chats");
  await bo.edit(roomId, moved, { body: "", "com.wyndlark.topic_update": { status: "done" } });
  await expect.poll(() => keptTopics(ann, roomId)).toMatchObject({ Crane: { status: "done" } });

  await page.goto("about:blank");
  await changeTopic(phone, roomId, berth, { status: "needs", needs: ann.userId });
  for (let count = 0; count < 30; count += 1) await bo.say(roomId, `Later ${count}`);
  await page.goto("/chats");
  await expect(waitingRow(page)).toContainText("Berth · needs you");
});

test("a title that an edit gave goes with the next edit", async ({ person, peer, room }) => {
  const ann = await person("ann");
  const bo = await peer("bo");
  const { page } = ann;
  const roomId = await room([bo, ann], { name: "Harbour" });
  await openChat(page, roomId);
  const update = await changeTopic(bo, roomId, await bo.say(roomId, "The crane is stuck"), { status: "working" });
  for (let count = 0; count < 60; count += 1) await bo.say(roomId, `Message ${count}`);
  await expect(page.getByTestId("timeline-scroll").getByText("Message 59")).toBeVisible();

  // The next start loads the edit, and only with the chat what it edits.
  await page.goto("about:blank");
  await bo.edit(roomId, update, buildTopicUpdate({ title: "Crane" }));
  await page.goto("/chats");
  await openChat(page, roomId);
  await expect.poll(() => keptTopics(ann, roomId)).toMatchObject({ Crane: { status: "open" } });
  await bo.edit(roomId, update, buildTopicUpdate({ status: "done" }));
  await expect.poll(() => keptTopics(ann, roomId)).toEqual({});
});
