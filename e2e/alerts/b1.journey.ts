/*
 * Walks one room through the notification levels and notes for each message whether a push for it
 * arrived, once per level and kind of message. The answers gather in `out` and are printed as JSON
 * at the end; only the steps in between are asserted. The order matters, since each level stays in
 * force until the next call of `level`. A card answered through the phone's bridge closes the
 * journey.
 */
import { findChromium } from "../harness/findChromium.ts";
import { expect, test } from "../harness/journey.ts";
import { callApi } from "../harness/accounts.ts";
import { openSettings } from "../rooms/steps.ts";
import { choose, write } from "../sending/chatOfTwo.ts";
import { startTopic, changeTopic } from "../topics/topics.ts";
import { request, cardOf } from "../cards/cards.ts";

test.use({ launchOptions: { executablePath: findChromium() } });
const wait = (ms: number) => new Promise((r) => setTimeout(r, ms));

test("b1 joins", async ({ person, peer, room, front, homeserver }) => {
  // The fixed waits alone come to 34 seconds: nine of 2.5 in pushedText, three of 1.5 in level,
  // and 3, 1.5 and 2.5 on their own.
  test.setTimeout(300_000);
  const [ann, bo, cy] = await Promise.all([person("ann", { bridge: "android", phone: false }), person("bo"), peer("cy")]);
  const id = await room([cy, ann, bo], { name: "Harbour" });
  await ann.page.getByTestId(`room-${id}`).click();
  await bo.page.getByTestId(`room-${id}`).click();
  const rules = async () => {
    const { global } = await callApi<any>(homeserver.url, "/pushrules/", { method: "GET", token: ann.accessToken });
    return JSON.stringify({ o: global.override.filter((r: any) => !r.default).map((r: any) => r.rule_id), room: global.room });
  };
  // The text is looked up through cy because pushes are matched by event id. That a push stays
  // away can't be polled for, so false means none came within 2.5 seconds of cy having the
  // message.
  const pushedText = async (text: string) => {
    const event = await cy.waitFor(id, text);
    await wait(2500);
    return front.pushes.some((p) => p.event_id === event.id);
  };
  const level = async (name: string) => {
    const dialog = await openSettings(ann.page, id);
    await dialog.getByText("Notifications", { exact: true }).click();
    await dialog.getByRole("radio", { name }).click();
    await expect(dialog.getByRole("radio", { name })).toBeHidden();
    await expect(dialog.getByText(name, { exact: true })).toBeVisible();
    await ann.page.keyboard.press("Escape");
    await wait(1500);
    console.log("LEVEL", name, await rules());
  };
  const out: Record<string, unknown> = {};
  const foreign = await cy.say(id, "Cy's thread");
  const mine = "Ann's words";
  await write(ann.page, mine);
  await cy.waitFor(id, mine);
  await wait(3000);
  const replyIn = async (root: string, text: string) => {
    await choose(bo.page, root, "Reply in thread");
    // One input belongs to the chat and one to the thread, so a count of two tells that the thread
    // is open. Closing it afterwards brings the count back, or the next call would pass this check
    // too early.
    await expect(bo.page.getByTestId("input-message")).toHaveCount(2);
    await write(bo.page, text);
    await cy.waitFor(id, text);
    await bo.page.getByTestId("button-thread-close").click();
  };
  await replyIn("Cy's thread", "f1");
  out.foreignNeeded = await pushedText("f1");
  await replyIn(mine, "m1");
  out.mineNeeded = await pushedText("m1");
  await level("All messages");
  await replyIn("Cy's thread", "f2");
  out.foreignAll = await pushedText("f2");
  // Under Mute four kinds are tried: a plain message, a thread reply below ann's words, a mention,
  // and a direct reply to her.
  await level("Mute");
  await write(bo.page, "quiet");
  out.muted = await pushedText("quiet");
  await replyIn(mine, "m2");
  out.mineMuted = await pushedText("m2");
  await write(bo.page, `@${ann.username} hey`);
  out.mentionMuted = await pushedText(`@${ann.username} hey`);
  await choose(bo.page, mine, "Reply");
  await write(bo.page, "answer to ann");
  out.replyMuted = await pushedText("answer to ann");
  console.log("REPLY", JSON.stringify((await cy.waitFor(id, "answer to ann")).content));
  await level("Only when needed");
  // A topic of cy's that becomes ann's.
  const topic = await startTopic(cy, id, "Paint the boat");
  await wait(1500);
  await replyIn("Paint the boat", "t1");
  out.topicNotMine = await pushedText("t1");
  // Only the owner changes between t1 and t2, so a difference in their results comes from that.
  // The cast lets the object past the parameter's type.
  await changeTopic(cy, id, topic, { owner: ann.userId } as never);
  await wait(2500);
  await replyIn("Paint the boat", "t2");
  out.topicMine = await pushedText("t2");
  console.log("RESULT", JSON.stringify(out));
  // A card, and the phone's answer to it.
  const asked = request("Sail at noon?", ann);
  const card = await cy.send(id, cardOf(asked));
  await expect.poll(() => ann.bridge.calls("Push.show").at(-1)).toMatchObject({ eventId: card });
  console.log("SHOW", JSON.stringify(ann.bridge.calls("Push.show").slice(-3)));
  await ann.bridge.emit("Push.open", { roomId: id, eventId: card, answer: "allow", requestId: asked.id });
  const answer = await cy.waitFor(id, (e) => "com.wyndlark.response" in e.content);
  console.log("ANSWER", JSON.stringify(answer.content));
  // Fetched straight from the server, so the keys printed are those stored there, not those cy's
  // client makes of the event.
  const raw = await callApi<any>(homeserver.url, `/rooms/${encodeURIComponent(id)}/event/${encodeURIComponent(answer.id)}`, { method: "GET", token: cy.accessToken });
  console.log("RAW", Object.keys(raw.content));
  void foreign;
});
