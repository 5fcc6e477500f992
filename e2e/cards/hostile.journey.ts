/*
 * Puts one ordinary request into a chat, then a run of odd requests, edits and answers from the
 * same sender, and checks that the app bears them. Page listeners fill one list of harm from
 * before the chat opens, and a helper compares it with an empty list in the chat, on the page of
 * what waits and on that page after a reload. The ordinary request is the control: it has to stay
 * open until the user allows it.
 */
import { openChat, rowOf, write } from "../bubble/bubbles.ts";
import { hostileRequests } from "../bubble/hostileEvents.ts";
import { expect, test } from "../harness/journey.ts";
import { cardIn, cardOf, openWaiting, request, waitingCard } from "./cards.ts";

test("no card, edit or answer breaks the chat, the list or the page of what waits", async ({ person, peer, room }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const roomId = await room([ann, mal], { name: "Harbour" });
  const { page } = ann;
  const harm: string[] = [];
  page.on("pageerror", (error) => harm.push(String(error.stack)));
  page.on("request", (asked) => /\/tracker/.test(asked.url()) && harm.push(asked.url()));
  await openChat(page, roomId);

  async function expectUnharmed(box: string): Promise<void> {
    await expect(page.getByTestId("broken-row")).toHaveCount(0);
    const found = await page.evaluate((selector) => {
      // Content that sticks out sideways makes scrollWidth exceed clientWidth. The first 40
      // characters of such a part name it when the test fails.
      const wide = [...document.querySelectorAll(`${selector}, .request, .rows`)].filter(
        (part) => part.scrollWidth > part.clientWidth,
      );
      return { ran: "broken" in window, wide: wide.map((part) => part.textContent.slice(0, 40)) };
    }, box);
    expect({ ...found, harm }).toEqual({ ran: false, wide: [], harm: [] });
  }

  const good = request("Still fine?", ann);
  const goodId = await mal.send(roomId, cardOf(good));
  // A page that starts late would load only what comes after it.
  await expect(cardIn(page, goodId)).toBeVisible();
  let last = "";
  for (const hostile of hostileRequests(ann.userId)) {
    const content = { msgtype: "m.text", body: "Asks", "com.wyndlark.request": hostile };
    last = await mal.send(roomId, content);
    await mal.edit(roomId, last, content);
  }
  // Each body reads like a proper yes to the ordinary request, but the sender is not the one who
  // was asked, so that card must go on waiting.
  for (const value of [42, null, [], { v: 1, request_id: "__proto__", answer: "allow" }]) {
    await mal.send(roomId, { msgtype: "m.text", body: `yes ${good.id}`, "com.wyndlark.response": value });
  }
  await expect(cardIn(page, last)).toContainText("Allowed by");
  await expectUnharmed('[data-testid="timeline-scroll"]');
  await expect(cardIn(page, goodId)).toHaveAttribute("data-state", "waiting");

  await openWaiting(page);
  await expectUnharmed(".waiting-list");
  await waitingCard(page, "Still fine?").getByRole("button", { name: "Allow" }).click();
  await expect(waitingCard(page, "Still fine?")).toBeHidden();
  await mal.waitFor(roomId, ({ sender, content }) => sender === ann.userId && content.body === `yes ${good.id}`);

  await page.reload();
  await expect(page.getByTestId("waiting-card").first()).toBeVisible();
  await expectUnharmed(".waiting-list");
  await openChat(page, roomId);
  await write(page, "Still here");
  await expect(rowOf(page, (await mal.waitFor(roomId, "Still here")).id)).toBeInViewport();
});
