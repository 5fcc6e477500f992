/*
 * Two tests in which one member of a room, driven without a page, writes malformed or invented
 * topic data while another member's client reads it. The first sends every hostile change and list
 * it has, then looks at what the reader's device keeps and at the open page. The second uses the
 * requests that the front recorded to see how much fetching the invented lists cause.
 */
import { HOSTILE_TOPIC_CHANGES, HOSTILE_TOPIC_LISTS } from "../bubble/hostileEvents.ts";
import { reply } from "../goals/steps.ts";
import { callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { changeTopic, keptTopics, openChat, startTopic, topicRow } from "./topics.ts";

test("nothing that a member writes keeps the others' topics away", async ({ person, peer, room, homeserver }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const harm: string[] = [];
  // Collected from before the first hostile event, because an uncaught error in the page doesn't
  // fail a Playwright test by itself; the check of harm further down does that.
  ann.page.on("pageerror", (error) => harm.push(String(error.stack)));
  const roomId = await room([mal, ann], { name: "Harbour" });
  const bad = await startTopic(mal, roomId, "Bad");
  for (const content of HOSTILE_TOPIC_CHANGES) await reply(mal, roomId, bad, content);
  const good = await startTopic(mal, roomId, "Good");
  await changeTopic(mal, roomId, good, { status: "done" });

  const invented = { rootId: "$invented", title: "Lie", status: "needs", needs: ann.userId, by: mal.userId, at: 1e14 };
  // The last list names a root that doesn't exist and also the real topic "Good", as needing Ann,
  // at a time of 1e14 ms, thousands of years ahead. "Good" must stay done, so a later time in a
  // list mustn't win over the topic's own events.
  const lists = [...HOSTILE_TOPIC_LISTS, { version: 1, topics: [invented, { ...invented, rootId: good }] }];
  for (const list of lists) {
    const listId = await mal.send(roomId, list, "com.wyndlark.topic_list");
    // The state key is the sender's user ID, so each round replaces the pointer of the round
    // before.
    await callApi(homeserver.url, `${roomPath(roomId)}/state/com.wyndlark.topic_index/${mal.userId}`, {
      method: "PUT",
      token: mal.accessToken,
      body: { list: listId },
    });
  }

  await openChat(ann.page, roomId);
  await expect.poll(() => keptTopics(ann, roomId)).toMatchObject({ Good: { status: "done" } });
  // One entry for each of Mal's two started topics; "$invented" would make a third. The hostile
  // changes may have renamed "Bad", so the count is checked and not its title.
  await expect.poll(async () => Object.keys(await keptTopics(ann, roomId))).toHaveLength(2);

  await ann.page.getByTestId("topic-summary").click();
  await topicRow(ann.page, "<img src=x").click();
  await expect(ann.page.getByTestId("topic-change").last()).toContainText("named it “<img src=x");
  const thread = ann.page.getByTestId("thread-scroll");
  expect(await thread.evaluate((box) => box.scrollWidth - box.clientWidth)).toBe(0);
  await expect(ann.page.getByTestId("broken-row")).toHaveCount(0);
  expect(harm).toEqual([]);
  expect(await ann.page.evaluate(() => "broken" in window)).toBe(false);
});

test("one list of invented topics costs the others something, further ones nothing", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const roomId = await room([mal, ann], { name: "Harbour" });
  await startTopic(mal, roomId, "First");
  await openChat(ann.page, roomId);
  await expect.poll(() => keptTopics(ann, roomId)).toHaveProperty("First");
  for (let list = 0; list < 3; list += 1) {
    const topics = Array.from({ length: 50 }, (_, place) => ({
      rootId: `$invented-${list}-${place}`,
      title: "Lie",
      status: "open",
      by: mal.userId,
      at: Date.now(),
    }));
    await mal.send(roomId, { version: 1, topics }, "com.wyndlark.topic_list");
  }
  await startTopic(mal, roomId, "Last");
  await expect.poll(() => keptTopics(ann, roomId)).toHaveProperty("Last");
  // List 0 may cost requests, lists 1 and 2 may not. "Last" was sent after all three, so waiting
  // for it gives them time to arrive. The pattern leaves out the "$", which may be percent-encoded
  // in a path.
  expect(front.requests.filter(({ path }) => /invented-[12]/.test(path))).toEqual([]);
});
