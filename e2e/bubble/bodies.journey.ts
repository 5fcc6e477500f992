/*
 * Checks how message bodies look and behave once they are in a chat: code blocks, folding,
 * progress marks, day labels, writing direction, quotes and cited ids. Scripted senders supply the
 * content while ann's page is watched. Several tests hold something back on purpose, be it a
 * script, a request or the clock, so that the state before and after can be compared. Such a hold
 * must be in place before the chat is opened, as the page would otherwise load past it.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { watchForJumps } from "../timeline/timeline.ts";
import { bubbleOf, clipboardOf, html, openChat, replyTo, rowOf } from "./bubbles.ts";

test("an agent's Markdown: code keeps its header, colours and Copy; a long text folds", async ({
  person,
  agent,
  room,
}) => {
  const permissions = ["clipboard-read", "clipboard-write"];
  const ann = await person("ann", { permissions });
  const bot = await agent(ann, "Finch");
  const roomId = await room([ann, bot], { name: "Harbour" });
  const { page, userId } = ann;
  const colours = Promise.withResolvers<void>();
  // The highlighter's scripts wait for this promise, which gives the test a bubble without colours
  // to measure first.
  await page.context().route(/highlight.*\.js/i, (route) => colours.promise.then(() => route.continue()));
  await openChat(page, roomId);

  // The tag, the quotes and the final line break must all come back from Copy unchanged, so the
  // sample holds each of them.
  const code = 'const table = "<b>"; // why\n';
  const id = await bot.say(
    roomId,
    `**Done**, ${bot.userId} ${userId}\n\n\`\`\`js\n${code}\`\`\`\n\n\`\`\`\nplain\n\`\`\``,
  );
  const bubble = bubbleOf(page, id);
  // The second block names no language and is labelled "text".
  await expect(bubble.locator(".code-block-header")).toHaveText(["jsCopy", "textCopy"]);
  await expect(bubble.locator(".token")).toHaveCount(0);
  const plain = await bubble.boundingBox();
  colours.resolve();
  await expect(bubble.locator(".token.keyword")).toHaveText("const");
  // Colours that arrive late must not change the height, or the messages around would shift.
  expect((await bubble.boundingBox())?.height).toBe(plain?.height);

  await bot.react(roomId, id, "🎉");
  // A new name renders the bubble again. The headers must not be added twice, and the colours must
  // not be lost.
  await bot.client.setDisplayName("Wren");
  await expect(bubble.getByRole("link", { name: "@Wren" })).toBeVisible();
  await expect(rowOf(page, id).getByRole("button", { name: "Wren", exact: true })).toBeVisible();
  await expect(bubble.locator(".code-block-header")).toHaveCount(2);
  await expect(bubble.locator(".token.keyword")).toHaveText("const");
  await bubble.getByRole("button", { name: "Copy" }).first().click();
  await expect(bubble.getByRole("button", { name: "Copied!" })).toBeVisible();
  expect(await clipboardOf(page)).toBe(code);

  const report = await bot.say(roomId, "Starting", { "com.wyndlark.progress": true });
  await expect(bubbleOf(page, report)).toContainText("Progress");
  const steps = Array.from({ length: 40 }, (_, step) => `- Step ${step}`).join("\n");
  // The edit replaces the content, so it carries the progress flag again; such an update isn't
  // marked as edited.
  await bot.edit(roomId, report, { msgtype: "m.text", body: steps, "com.wyndlark.progress": true });
  const showAll = bubbleOf(page, report).getByRole("button", { name: "Show all" });
  await expect(showAll).toBeInViewport();
  await expect(rowOf(page, report)).not.toContainText("(edited)");
  // Forty steps stay under 380 pixels while folded and pass 700 once unfolded.
  expect((await bubbleOf(page, report).boundingBox())?.height).toBeLessThan(380);
  await expectAccessible(page);
  // Watching has to begin before the click. The returned function then tells how far the first
  // step moved while the text unfolded.
  const firstStep = await watchForJumps(bubbleOf(page, report).getByText("Step 0"));
  await showAll.click();
  expect((await bubbleOf(page, report).boundingBox())?.height).toBeGreaterThan(700);
  expect(await firstStep()).toBeLessThanOrEqual(1);

  // The code block sits inside a link, so pressing its Copy button must copy and not follow the
  // link. The br has to come out as a line break.
  const trap = '<a href="http://127.0.0.1:9/"><pre>one<br>two</pre></a>';
  await bubbleOf(page, await bot.say(roomId, "one two", html(trap)))
    .getByRole("button", { name: "Copy" })
    .click();
  await expect.poll(() => clipboardOf(page)).toBe("one\ntwo");
  // A further message showing up proves that the page is still the chat, and the count of pages
  // that no tab was opened.
  await expect(bubbleOf(page, await bot.say(roomId, "That was all"))).toBeVisible();
  expect(page.context().pages()).toHaveLength(1);
});

test("a progress mark turns quiet by itself", async ({ person, peer, room }) => {
  const [ann, bot] = await Promise.all([person("ann"), peer("bot")]);
  const roomId = await room([ann, bot], { encrypted: false });
  await bot.say(roomId, "Working", { "com.wyndlark.progress": true });
  // The clock is replaced before the chat loads, so that the page's timers run on it from the
  // start.
  await ann.page.clock.install();
  await openChat(ann.page, roomId);
  const mark = ann.page.getByTestId("progress-mark");
  await expect(mark).toHaveAttribute("data-live", "true");
  // Ten minutes and one second pass at once, without a new message or a reload to prompt the
  // change.
  await ann.page.clock.fastForward("10:01");
  await expect(mark).toHaveAttribute("data-live", "false");
});

const lines = (count: number) => Array.from({ length: count }, (_, line) => `Line ${line}`).join("\n");

test("a chat left open overnight calls its messages yesterday's", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { encrypted: false });
  await ann.page.clock.install();
  await openChat(ann.page, roomId);
  await expect(bubbleOf(ann.page, await bo.say(roomId, "Good night"))).toBeVisible();
  const chat = ann.page.getByTestId("timeline-scroll");
  await expect(chat.getByText("Today", { exact: true })).toBeVisible();
  // The message was sent today by the real clock; one day on, its label has to change while the
  // chat just stays open.
  await ann.page.clock.fastForward("24:00:00");
  await expect(chat.getByText("Yesterday", { exact: true })).toBeVisible();

  // Through the next night the device sleeps, and its timers with it.
  await ann.page.clock.setSystemTime(Date.now() + 48 * 3600_000);
  // Setting the system time fires no timers, so this event alone tells the page to look at the
  // clock again. Two days on, the message is older than yesterday.
  await ann.page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  await expect(chat.getByText("Yesterday", { exact: true })).toBeHidden({ timeout: 2000 });
});

test("texts run from the side of their own letters, and 24 lines stand unfolded", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { encrypted: false });
  const { page } = ann;
  await openChat(page, roomId);
  /** Whether each line ends on its left. */
  const runsLeftwards = async (eventId: string) =>
    await bubbleOf(page, eventId)
      .getByTestId("message-body")
      .evaluate((body) => {
        // Walking the text nodes gives one answer for each line in each node, in document order.
        const texts = document.createTreeWalker(body, NodeFilter.SHOW_TEXT);
        const answers: boolean[] = [];
        for (let text = texts.nextNode(); text; text = texts.nextNode()) {
          // The dot doesn't match a line break, so each match is one line that isn't empty, and
          // index is its start in the node.
          for (const { 0: line, index } of text.textContent?.matchAll(/.+/g) ?? []) {
            // Measures the left edge of the first and of the last character. In "See you." the
            // full stop lies right of the S, which gives false. The stop has no direction of its
            // own and follows that of its line, so a Hebrew line laid out from the left would also
            // give false.
            const [first = 0, last = 0] = [index, index + line.length - 1].map((place) => {
              const letter = new Range();
              letter.setStart(text, place);
              letter.setEnd(text, place + 1);
              return letter.getBoundingClientRect().left;
            });
            answers.push(last < first);
          }
        }
        return answers;
      });
  expect(await runsLeftwards(await bo.say(roomId, "שלום, נתראה מחר.\nSee you.\nمرحبا."))).toEqual([true, false, true]);
  const formatted = html(
    "<p>Shalom.</p><ul><li>אחד.</li><li>Two.</li></ul><blockquote>ציטוט.</blockquote><p>אחד<code>rm /</code></p>",
  );
  // One answer per text node: the paragraph, two list items, the quote, the Hebrew word and the
  // code after it. The code still runs rightwards inside a Hebrew paragraph.
  const ways = [false, true, false, true, true, false];
  expect(await runsLeftwards(await bo.say(roomId, "Shalom.", formatted))).toEqual(ways);

  // The limit is tested from both sides: 25 lines fold and 24 don't.
  const tall = bubbleOf(page, await bo.say(roomId, lines(25)));
  await expect(tall.getByRole("button", { name: "Show all" })).toBeVisible();
  const whole = bubbleOf(page, await bo.say(roomId, lines(24)));
  await expect(whole.getByText("Line 23")).toBeInViewport();
  await expect(whole.getByRole("button", { name: "Show all" })).toBeHidden();
});

test("a reply quotes a message that isn't loaded, and follows its edits and deletions", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  const { page } = ann;
  // The page is away from the app while the messages are sent, so it can't know the early ones
  // from having seen them arrive.
  await page.goto("about:blank");
  const question = await bo.say(roomId, "Lunch?");
  const answer = await bo.say(roomId, `> <${bo.userId}> Lunch?\n\nYes`, replyTo(question));
  // Enough messages to keep the quoted answer out of what the chat loads first.
  for (let count = 0; count < 120; count++) await bo.sendInClear(roomId, { msgtype: "m.text", body: `Line ${count}` });
  await bo.say(roomId, "> quoted\n\nGood", replyTo(answer));
  // The quote that the sender put into the HTML must be dropped; the preview comes from the quoted
  // event itself.
  const last = await bo.say(roomId, "Where?", {
    ...replyTo(answer),
    ...html("<mx-reply>quoted</mx-reply><em>Where?</em>"),
  });
  await openChat(page, roomId);
  const quotes = page.getByTestId("reply-preview");
  await expect(bubbleOf(page, last).getByTestId("reply-preview")).toHaveText(`${bo.username}Yes`);
  await expect(bubbleOf(page, last).getByTestId("message-body")).toHaveText("Where?");
  // Two replies quote the same answer, yet it is fetched once.
  expect(front.requests.filter(({ path }) => path.endsWith(`/event/${encodeURIComponent(answer)}`))).toHaveLength(1);

  const edit = await bo.edit(roomId, answer, "Tomorrow");
  await expect(quotes.last()).toHaveText(`${bo.username}Tomorrow`);
  // Deleting the edit event brings back the first text, whereas deleting the answer itself leaves
  // a notice in the quote.
  await bo.delete(roomId, edit);
  await expect(quotes.last()).toHaveText(`${bo.username}Yes`);
  await bo.delete(roomId, answer);
  await expect(quotes.last()).toContainText("This message was deleted");

  const again = await bo.say(roomId, "So?", replyTo(question));
  // The question is older still and not loaded either, so the click has to fetch that part of the
  // chat before it can show it.
  await bubbleOf(page, again).getByTestId("reply-preview").click();
  await expect(bubbleOf(page, question)).toBeInViewport();
});

test("a quote that a bad line kept away comes with the line", async ({ person, peer, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { encrypted: false });
  const { page } = ann;
  await page.goto("about:blank");
  const question = await bo.say(roomId, "Lunch?");
  for (let count = 0; count < 60; count++) await bo.say(roomId, `Line ${count}`);
  const answer = await bo.say(roomId, "Yes", replyTo(question));
  const quote = bubbleOf(page, answer).getByTestId("reply-preview");

  const mend = front.intercept(({ path }) => (path.includes("/event/") ? "drop" : undefined));
  // Listening starts before the chat opens, since a request that failed earlier would be missed
  // and the wait would never end well.
  const failed = page.waitForEvent("requestfailed", (request) => request.url().includes("/event/"));
  await openChat(page, roomId);
  await failed;
  await expect(quote).toBeHidden();
  // The line is mended before the online event, because that event is what makes the page ask
  // again.
  mend();
  await page.evaluate(() => dispatchEvent(new Event("online")));
  await expect(quote).toContainText("Lunch?");
});

test("cited messages become chips, and links to chats stay in the app", async ({ person, peer, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const harbour = await room([ann, bo], { name: "Harbour" });
  const office = await room([ann, bo], { name: "Office" });
  const { page } = ann;
  await openChat(page, harbour);
  const far = await bo.say(office, "The budget is fine");
  const near = await bo.say(harbour, "We sail at nine");

  // The first 14 characters of an id are enough to cite a message of the open chat. The same
  // length from the other chat stays plain text.
  const [nearStart, farStart] = [near.slice(0, 14), far.slice(0, 14)];
  const plain = bubbleOf(page, await bo.say(harbour, `See ${nearStart} and ${farStart}`));
  await expect(plain.getByTestId("message-id-chip")).toHaveAttribute("title", `${bo.username}: We sail at nine`);
  await expect(plain).toContainText(`and ${farStart}`);

  // The full id becomes a chip even for another chat, but only in inline code; in the pre block it
  // stays as written.
  const formatted = bubbleOf(page, await bo.say(harbour, far, html(`<code>${far}</code> <pre>${far}</pre>`)));
  await expect(formatted.locator("pre")).toHaveText(far);
  await formatted.getByTestId("message-id-chip").click();
  await expect(bubbleOf(page, far)).toBeInViewport();

  // The full stop ends the sentence and must not become part of the address.
  const link = await bo.say(office, `Back to ${front.origin}/chats/${encodeURIComponent(harbour)}.`);
  await bubbleOf(page, link).locator(".message-body a").click();
  await expect(bubbleOf(page, near)).toBeVisible();
  // Both the chip and the link changed the chat within the same tab.
  expect(page.context().pages()).toHaveLength(1);
});
