import { clickPast } from "../harness/clickPast.ts";
import { expect } from "../harness/journey.ts";
import { fill, gate, markRead, openChat, rowOf, scroller, test, wheel } from "./timeline.ts";

test("with 80 unread and 20 loaded, the line waits for the first of them and none is skipped", async ({
  harbour,
  account,
  front,
}) => {
  const { bo, roomId } = harbour;
  const ids = await fill(bo, roomId, 100);
  await markRead(front.origin, account, roomId, ids[19]);
  const held = gate();
  const undo = front.intercept(({ path }) => (/\/(messages\?|context\/)/.test(path) ? held.opened : undefined));
  const page = await harbour.enter();

  const button = page.getByTestId("button-jump-to-unread");
  await expect(button).toHaveText("Jump to unread");
  await expect(page.getByTestId("unread-marker")).not.toBeAttached();
  await button.click();
  await expect(button).toHaveAttribute("aria-busy", "true");
  undo();
  held.open();

  await expect(rowOf(page, ids[20]).getByTestId("unread-marker")).toBeInViewport();
  await expect(button).toBeHidden();
  await expect(scroller(page).getByText(/^Note [2-9]\d$/)).toHaveCount(80);
  await expect(page.getByTestId("unread-marker")).toBeInViewport();

  const latest = page.getByTestId("button-scroll-to-latest");
  await expect(latest).toBeHidden();
  await bo.say(roomId, "News");
  await expect(latest).toHaveText("81 unread");
});

test("the button leads to a mention first, and then to the line, which an undrawn row hands on", async ({
  harbour,
  account,
  front,
}) => {
  const { bo, roomId } = harbour;
  const special: Record<number, object> = {
    0: { msgtype: "m.text", body: "Allowed", "com.wyndlark.response": { choice: "allow" } },
    24: { msgtype: "m.text", body: "Have a look", "m.mentions": { user_ids: [account.userId] } },
  };
  await markRead(front.origin, account, roomId, await bo.say(roomId, "Read"));
  const ids = await fill(bo, roomId, 40, (index) => special[index]);
  const page = await harbour.enter();

  await page.getByRole("button", { name: "1 mention of you" }).click();
  await expect(rowOf(page, ids[24])).toBeInViewport();
  await expect(page.getByTestId("button-jump-to-unread")).toHaveText("40 unread");
  await page.getByTestId("button-jump-to-unread").click();
  await expect(rowOf(page, ids[1]).getByTestId("unread-marker")).toBeInViewport();
  // A second press would lead past them all.
  await expect(page.getByTestId("button-jump-to-unread")).toBeHidden();
  await expect(page.getByTestId("button-scroll-to-latest")).toBeHidden();
  await wheel(page, 600);
  await expect(page.getByTestId("button-scroll-to-latest")).toHaveText(/\d+ unread/);
});

for (const phone of [false, true]) {
  test(`whoever reads further up is told how many messages wait below, on a ${phone ? "phone" : "desktop"}`, async ({
    harbour,
    account,
    person,
    front,
  }) => {
    const { bo, roomId } = harbour;
    const ids = await fill(bo, roomId, 40);
    await markRead(front.origin, account, roomId, ids.at(-1));
    const { page } = await person(account, { phone });
    await openChat(page, roomId);
    await expect(rowOf(page, ids.at(-1))).toBeInViewport();
    const button = page.getByTestId("button-scroll-to-latest");
    const untilRead = async (eventId: string) => {
      const receipt = `/receipt/m.read/${encodeURIComponent(eventId)}`;
      await expect.poll(() => front.requests.some(({ path }) => path.includes(receipt))).toBe(true);
    };
    await untilRead(await bo.say(roomId, "Seen as it comes"));
    await wheel(page, -900);
    await expect(rowOf(page, ids.at(-1))).not.toBeInViewport();

    const first = await bo.say(roomId, "News");
    await bo.react(roomId, first, "🚀");
    await bo.send(roomId, {
      msgtype: "m.text",
      body: "* News!",
      "m.new_content": { msgtype: "m.text", body: "News!" },
      "m.relates_to": { rel_type: "m.replace", event_id: first },
    });
    const last = await bo.say(roomId, "And more");
    await expect(button).toHaveText("2 unread");
    // Longer than the button is offered to whoever is on the way down.
    await page.waitForTimeout(2000);
    await expect(button).toHaveText("2 unread");
    await button.click();
    await untilRead(last);
    await expect(button).toBeHidden();
    await wheel(page, -900);
    await expect(rowOf(page, first)).not.toBeInViewport();
    await expect(button).toBeHidden();
  });
}

test("the button points down to what came in below the place where a chat was left", async ({
  harbour,
  account,
  front,
}) => {
  const { bo, roomId } = harbour;
  const ids = await fill(bo, roomId, 60);
  await markRead(front.origin, account, roomId, ids[59]);
  const page = await harbour.enter();
  await expect(rowOf(page, ids[59])).toBeInViewport();
  await wheel(page, -1500);
  await page.getByTestId("icon-nav-contacts").click();
  const [first] = await fill(bo, roomId, 20);
  await expect(page.getByTestId("icon-nav-chats")).toContainText("20");
  await page.getByTestId("icon-nav-chats").click();

  const button = page.getByTestId("button-jump-to-unread");
  await expect(button).toHaveText("20 unread");
  await expect(button.locator(".lucide-arrow-down")).toBeVisible();
  let news: Promise<string> | undefined;
  await clickPast(button, async () => {
    if (await button.isHidden()) news ??= bo.say(roomId, "News");
    return await page.getByTestId("button-scroll-to-latest").isVisible();
  });
  await expect(rowOf(page, first).getByTestId("unread-marker")).toBeInViewport();
});
