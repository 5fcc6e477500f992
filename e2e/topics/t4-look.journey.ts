/*
 * Walks through the screens for topics and goals and saves a picture at each stop. It asserts
 * nothing, but an element that can't be found still fails it. The empty panels come first, because
 * the room is filled only afterwards, by Bo, the agent and a second client of Ann's account.
 * Environment variables choose the theme, the language and the size.
 */
import type { Page } from "@playwright/test";
import { test } from "../harness/agents.ts";
import { changeTopic, openChat, startTopic } from "./topics.ts";
import { reply, startGoal, writeBrief, saved } from "../goals/steps.ts";

const DIR = "/tmp/j/T4";

test("look", async ({ person, peer, room, agent }) => {
  // The fixed pauses alone take almost 12 seconds, a large part of Playwright's default limit of
  // 30.
  test.setTimeout(240_000);
  const dark = process.env.LOOK === "dark";
  const zh = process.env.LANGUAGE_LOOK === "zh";
  const phone = process.env.SIZE === "phone";
  // The variant is part of each file name, so runs with other settings don't overwrite each other.
  // With LOOK=dark and SIZE=phone, the shot "topics" becomes topics-en-phone-dark.png; without any
  // variable it is topics-en-desk-light.png.
  const name = `${zh ? "zh" : "en"}-${phone ? "phone" : "desk"}-${dark ? "dark" : "light"}`;
  const shot = (page: Page, what: string) => page.screenshot({ path: `${DIR}/${what}-${name}.png` });
  // The cast lets the options through whatever type person declares, so the compiler doesn't check
  // their names here.
  const ann = await person("ann", {
    colorScheme: dark ? "dark" : "light",
    locale: zh ? "zh-CN" : "en-GB",
    viewport: phone ? { width: 390, height: 844 } : { width: 1280, height: 800 },
  } as never);
  const { page } = ann;
  const bo = await peer("bo");
  const scout = await agent(ann, "Scout");
  // Acts as Ann without touching her page, so that topics and goals of her own appear while the
  // page stays where it is.
  const annsPhone = await peer(ann);
  const roomId = await room([ann, bo, scout], { name: "Checkout release" });
  await openChat(page, roomId);
  await page.getByTestId("topic-summary").click();
  await page.waitForTimeout(1500);
  await shot(page, "topics-empty");
  await page.getByTestId("button-topics-close").click();
  await page.getByTestId("tab-goals").click();
  await page.waitForTimeout(1500);
  await shot(page, "goals-empty");
  await page.getByTestId("tab-chat").click();

  // Written out by hand because startTopic passes an empty text, and this topic should have
  // paragraphs below its title.
  const copy = await bo.send(roomId, {
    msgtype: "m.text",
    body: "Copy for the empty states\n\nThree variants are in the folder. I need one decision.",
    "com.wyndlark.topic": { title: "Copy for the empty states" },
  });
  await changeTopic(scout, roomId, copy, { status: "needs", needs: ann.userId, note: "Which of the three?" });
  const load = await startTopic(scout, roomId, "Load test on staging");
  await changeTopic(scout, roomId, load, {
    status: "working",
    note: "second run of three, the first was through without an error, and the next one takes an hour",
  });
  await reply(bo, roomId, load, { msgtype: "m.text", body: "Is that with a warm cache?" });
  // The title, its longer replacement and the note of four lines show how rows and threads cut off
  // text. It needs Bo and not Ann, so the list has both a topic that waits for the viewer and one
  // that waits for somebody else.
  const long = await startTopic(
    annsPhone,
    roomId,
    "A topic with a title that is so long that it fits into no row of any list in this world, and more",
  );
  await changeTopic(scout, roomId, long, {
    title: "A topic with a title that is so long that it fits into no row of any list in this world, and even more",
    status: "needs",
    needs: bo.userId,
    owner: scout.userId,
    note: "One line\nand another\nand a third\nand a fourth one that is hidden",
  });
  const done = await startTopic(bo, roomId, "Release notes");
  await changeTopic(bo, roomId, done, { status: "done" });
  // A message with a reply but without a topic. It is opened later for the shots "plain-thread"
  // and "make-topic", and it is also what Bo saves to the goal.
  const plain = await bo.say(roomId, "p95 went from 410 to 180 ms");
  await reply(scout, roomId, plain, { msgtype: "m.text", body: "Good" });
  const goal = await startGoal(annsPhone, roomId, {
    title: "Checkout stays up on the busiest day",
    description: "2,400 orders a minute for an hour, without a lost order.",
    keeper: scout.userId,
  });
  await writeBrief(scout, roomId, goal, "## Half way\n\nThe load test runs.");
  await reply(bo, roomId, goal, saved(plain));
  await startGoal(annsPhone, roomId, {
    title: "A goal that nobody keeps, with a title that is a bit longer than the others in this list",
  });
  // Gives everything that was sent above time to arrive and be drawn, since no expectation waits
  // for it.
  await page.waitForTimeout(2500);
  await shot(page, "chat");
  await page.getByTestId("topic-summary").click();
  await page.waitForTimeout(500);
  // Done topics stay folded away until this click, so without it "Release notes" would be absent
  // from the picture.
  await page.getByTestId("button-show-done").click();
  await shot(page, "topics");
  await page.getByTestId("button-new-topic").click();
  await shot(page, "new-topic");
  // Closes the sheet, which would otherwise lie over the row that is clicked next. The later
  // presses of Escape do the same for their sheets.
  await page.keyboard.press("Escape");
  await page.getByTestId("topic-row").filter({ hasText: "so long" }).click();
  await page.waitForTimeout(1500);
  await shot(page, "topic-thread");
  await page.getByTestId("button-topic-status").click();
  await page.getByTestId("option-status-needs").click();
  await shot(page, "topic-status");
  await page.keyboard.press("Escape");
  await page.getByTestId("button-topic-owner").click();
  await page.waitForTimeout(300);
  await shot(page, "topic-owner");
  await page.keyboard.press("Escape");
  await page.getByTestId("button-thread-back").click();
  await page.getByTestId("button-topics-close").click();
  await page.getByTestId("button-toggle-threads").click();
  await page.waitForTimeout(500);
  await shot(page, "threads");
  await page.locator(".thread-row").filter({ hasText: "p95" }).click();
  await page.waitForTimeout(1000);
  await shot(page, "plain-thread");
  await page.getByTestId("button-make-topic").click();
  await page.waitForTimeout(300);
  await shot(page, "make-topic");
  await page.keyboard.press("Escape");
  if (phone) await page.getByTestId("button-thread-back").click();
  // The else belongs to this second condition alone. A phone goes back twice, from the thread to
  // the list of threads and from there to the chat; the wide layout needs one click on the close
  // button.
  if (phone) await page.getByTestId("button-thread-back").click();
  else await page.getByTestId("button-thread-close").click();
  await page.getByTestId("tab-goals").click();
  await page.waitForTimeout(500);
  await shot(page, "goals");
  await page.getByTestId("button-new-goal").click();
  await page.waitForTimeout(300);
  await shot(page, "new-goal");
  await page.keyboard.press("Escape");
  await page.getByTestId("goal-row").filter({ hasText: "busiest" }).locator("button").first().click();
  await page.waitForTimeout(1000);
  await shot(page, "goal");
  await page.getByTestId("button-goal-status").click();
  await page.waitForTimeout(300);
  await shot(page, "goal-status");
});
