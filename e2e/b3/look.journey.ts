/*
 * Takes pictures of request cards and of goals, on a desktop page and on a phone page in Chinese,
 * each in light and dark. Content is posted by scripted clients, both pages are led to the same
 * place, and `shoot` then saves that state. The LOOK variable picks the half to run: "goals" skips
 * the cards, "cards" skips the goals, and another value or none runs both. Nothing about the looks
 * is asserted, so the pictures have to be viewed by a person.
 */
import type { Page } from "@playwright/test";
import { openChat } from "../bubble/bubbles.ts";
import { test } from "../harness/agents.ts";
import { cardOf, request, waitingRow } from "../cards/cards.ts";
import { buildGoalStatusContent } from "../../src/agents/goals/content/buildGoalContent.ts";
import { permalink, reply, saved, startGoal, writeBrief } from "../goals/steps.ts";
import { changeTopic, startTopic } from "../topics/topics.ts";


test("look", async ({ person, peer, agent, room, newBrowser, anotherDevice }) => {
  test.setTimeout(400_000);
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, bo, heron], { name: "Harbour 港口" });
  const { page } = ann;
  const zh = await anotherDevice(ann, { locale: "zh-CN", phone: true });
  // Saves four files for a name: "settled" gives settled-desk-light, settled-desk-dark,
  // settled-phone-light and settled-phone-dark. The 700 ms let the page repaint in the new scheme,
  // and both pages are put back to light at the end. A name used twice would overwrite its earlier
  // pictures.
  const shoot = async (what: string) => {
    for (const [name, p] of [["desk", page], ["phone", zh.page]] as [string, Page][]) {
      for (const scheme of ["light", "dark"] as const) {
        await p.emulateMedia({ colorScheme: scheme });
        await p.waitForTimeout(700);
        await p.screenshot({ path: `/tmp/j/b3pics/${what}-${name}-${scheme}.png` });
      }
      await p.emulateMedia({ colorScheme: "light" });
    }
  };
  // `who` is the person the request is addressed to, ann by default. To change just that, pass an
  // empty object for `fields`, as the cards for bo do.
  const send = async (title: string, fields?: object, who: { userId: string } = ann) => heron.send(roomId, cardOf(request(title, who, fields)));
  // Runs on the desktop page first and on the phone page after it, so a step that changes shared
  // data would meet its own result the second time.
  const both = async (go: (p: Page) => Promise<unknown>) => { await go(page); await go(zh.page); };

  if (process.env.LOOK !== "goals") {
    // Spread into the answered cards below, this dates them one hour back: 3600_000 ms.
    const by = { answered_at: Date.now() - 3600_000 };
    await send("Push the branch?", { state: "answered", answer: "allow", answered_by: bo.userId, ...by });
    await send("Delete the old backups of last year?", { state: "answered", answer: "deny", answered_by: ann.userId, ...by });
    await send("Which region?", { kind: "choice", options: ["Frankfurt", "Singapore"], state: "answered", answer: { choice: 1 }, answered_by: bo.userId, ...by });
    // Names no `answered_by`, unlike the answers above, so the card is drawn without knowing who
    // answered.
    await send("What shall the release be called?", { kind: "question", state: "answered", answer: { text: "Harbour lights, since everything leads home" }, ...by });
    await send("Restart the worker?", { state: "withdrawn", withdrawn_reason: "elsewhere" });
    await send("Restart the worker again?", { state: "withdrawn", withdrawn_reason: "stopped" });
    // One millisecond after the epoch, so the request has expired before it arrives.
    await send("Too late?", { expires_at: 1 });
    await send("Passed?", { state: "answered", answer: "pass" });
    await both((p) => openChat(p, roomId));
    await page.waitForTimeout(1500);
    await shoot("settled");
    await send("Run the migration on the production database?", { details: "```sh\nnpm run migrate -- --env production\n```" });
    // Long Chinese options next to one short English word show how the choices wrap at both
    // widths.
    await send("部署到生产环境之前，需要你确认数据库迁移的步骤吗？", { kind: "choice", options: ["现在就部署，并在完成后通知所有人", "等到今晚的维护时间", "Neither"] });
    await send("What shall the release be called?", { kind: "question", details: "The last one was **Pier 7**.\n\n- short\n- no numbers" });
    await both((p) => p.getByTestId("agent-card").last().waitFor());
    await shoot("waiting");
    // Builds nine list lines, from "Step 0" to "Step 8", for a card with long details.
    await send("Rewrite the history of the branch?", { details: Array.from({ length: 9 }, (_, n) => `- Step ${n}: rebase commit ${n}`).join("\n") });
    // Addressed to bo but photographed on ann's two pages, which shows how a request to somebody
    // else looks.
    await send("For Bo: publish?", {}, bo);
    await send("For Bo: which?", { kind: "choice", options: ["One", "Two"] }, bo);
    await page.waitForTimeout(1500);
    await shoot("others");
    // The topic names ann in `needs` and is set before the waiting row is opened, so that it can
    // appear in the picture of that page.
    const topic = await startTopic(bo, roomId, "Harbour lights need a decision");
    await changeTopic(bo, roomId, topic, { status: "needs", needs: ann.userId, note: "Red or green at the pier?" });
    await both(async (p) => { await waitingRow(p).click(); });
    await page.waitForTimeout(1500);
    await shoot("page");
    // The browser clamps a scroll position beyond the end, so 9999 reaches the bottom of a list up
    // to that length without measuring it.
    await both(async (p) => { await p.locator(".waiting-list").evaluate((list) => list.scrollTo(0, 9999)); });
    await shoot("page-end");
    await both((p) => openChat(p, roomId));
  }
  if (process.env.LOOK !== "cards") {
    // Limits a click or wait to 20 s. An element that doesn't turn up is then named in the error
    // long before the 400 s of the whole test run out.
    page.setDefaultTimeout(20_000); zh.page.setDefaultTimeout(20_000);
    const rootId = await startGoal(bo, roomId, { title: "Ship the new harbour map", description: "All piers on one map.\n\n- readable on a phone\n- works **offline**", keeper: heron.userId });
    // Gives ann a scripted client as well, so the goal is started in her name without going
    // through her page.
    const mine = await startGoal(await peer(ann), roomId, { title: "Paint the boat 给船刷漆", keeper: heron.userId });
    await writeBrief(heron, roomId, rootId, "## Where we stand\nThe map draws all piers. **Open:** the legend.\n\n1. Legend\n2. Colours\n3. Release");
    const plan = await bo.say(roomId, "The **plan** for the map\nin full, with a second line");
    // The uploaded body is a single byte. The size of 48211 is just what the message states in
    // `info`.
    const file = await bo.send(roomId, { msgtype: "m.file", body: "harbour-map.pdf", info: { size: 48211, mimetype: "application/pdf" }, ...(await bo.upload(roomId, Buffer.from("x"), "application/pdf")) });
    const older = await bo.say(roomId, "Look at https://127.0.0.1/notes");
    // The older message is saved first, because the next reply saves the plan with `replaces`
    // pointing to it. That gives the goal page a replaced entry to draw.
    await reply(bo, roomId, rootId, saved(older));
    await reply(bo, roomId, rootId, saved(plan, { replaces: older }));
    await reply(bo, roomId, rootId, saved(file));
    // No message posted here has this id, so the page has to draw a saved entry whose target it
    // can't find.
    await reply(bo, roomId, rootId, saved("$gone"));
    await reply(bo, roomId, rootId, { msgtype: "m.notice", body: `I like ${permalink(roomId, plan)} but not the colours.`, "com.wyndlark.goal.notes": {} });
    await reply(await peer(ann), roomId, rootId, { msgtype: "m.notice", body: `See ${permalink(roomId, file)} on page 2.\n- legend too small`, "com.wyndlark.goal.notes": {} });
    await reply(bo, roomId, rootId, { msgtype: "m.text", body: "Look at http://127.0.0.1:9/legend" });
    await reply(bo, roomId, rootId, buildGoalStatusContent("working", "On it"));
    await both((p) => openChat(p, roomId));
    await page.waitForTimeout(2500);
    await shoot("chat-goals");
    // Finds the goal by a part of its title, so the text given must fit one bubble in the chat.
    // Waiting for the goal page keeps the next picture from being taken too early.
    const open = (title: string) => both(async (p) => { await p.getByTestId("message-bubble").filter({ hasText: title }).getByTestId("button-open-goal").click(); await p.getByTestId("goal-page").waitFor(); });
    await open("new harbour map");
    await shoot("goal");
    await both((p) => p.getByTestId("goal-notes").evaluate((box) => box.scrollIntoView()));
    await shoot("goal-notes");
    await both((p) => p.getByTestId("button-edit-notes").click());
    // Scrolls again because switching to editing can change the height of the page and move the
    // notes.
    await both((p) => p.getByTestId("goal-notes").evaluate((box) => box.scrollIntoView()));
    await shoot("goal-notes-edit");
    await both((p) => p.getByTestId("button-add-saved").click());
    await page.waitForTimeout(1000);
    await shoot("add");
    // Closes what the add button opened, so that it doesn't cover the back button pressed next.
    await both((p) => p.keyboard.press("Escape"));
    await both((p) => p.getByTestId("button-goal-back").click());
    await both((p) => openChat(p, roomId));
    await open("Paint the boat");
    await both((p) => p.getByTestId("button-edit-description").click());
    await both((p) => p.getByTestId("button-change-keeper").click());
    await shoot("goal-edit");
    await both((p) => openChat(p, roomId));
    // The same step runs in English and in Chinese, so the pattern holds labels of both languages.
    // The single character at the end is a loose match, and `first()` prevents an error when
    // several entries contain it.
    await both(async (p) => { const row = p.locator(`[data-event-id="${plan}"]`).getByTestId("message-bubble"); await row.click({ button: "right" }); await p.getByRole("dialog").getByText(/Save to goal|保存到目标|存/).first().click(); });
    await shoot("save-to");
  }
});
