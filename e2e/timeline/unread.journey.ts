import { type Account, callApi } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { fill, gate, rowOf, scroller, test } from "./timeline.ts";

const markRead = (origin: string, { accessToken: token }: Account, roomId: string, eventId = "") =>
  callApi(origin, `${roomPath(roomId)}/receipt/m.read/${encodeURIComponent(eventId)}`, { token });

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
});
