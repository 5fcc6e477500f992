/*
 * Opens a room while every Matrix request is dropped, and checks that the pin, the thread and the
 * link's preview come by themselves afterwards. The content is written first and partly buried
 * under later messages, so that the page doesn't have it when the line goes.
 */
import { callApi } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { row, rows, test } from "../sending/chatOfTwo.ts";
import { bury, listed, replyMany, thread } from "./threadPane.ts";

const LINK = "https://tides.example/today";

test("what couldn't be had without a line comes by itself when it is back", async ({
  account,
  person,
  peer,
  room,
  front,
  fault,
}) => {
  const bo = await peer("bo");
  const roomId = await room([bo, account], { name: "Harbour", encrypted: false });
  const pinned = await bo.say(roomId, "Berth 5");
  const root = await bo.say(roomId, "Tides of last year");
  await replyMany(bo, roomId, root, 5);
  await bury(bo, roomId, 60);
  // Adds Reply 6 alone, after the buried ones, so the thread has one recent reply while its root
  // and first five lie far back.
  await replyMany(bo, roomId, root, 6, 6);
  await bo.say(roomId, `Today: ${LINK}`);
  await callApi(front.origin, `${roomPath(roomId)}/state/m.room.pinned_events/`, {
    method: "PUT",
    token: bo.accessToken,
    body: { pinned: [pinned] },
  });
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).hover();

  const mend = fault(({ path }) => (path.startsWith("/_matrix/") ? "drop" : undefined));
  // Asked after the other, so that it answers only once there is a line.
  fault(({ path }) =>
    path.includes("/preview_url") ? { status: 200, body: { "og:title": "High water" } } : undefined,
  );
  await page.getByTestId(`room-${roomId}`).click();
  await expect(page.getByTestId("pinned-banner")).toContainText("tap to load");
  await expect(row(page, "Today:")).toBeVisible();
  await page.getByTestId("button-toggle-threads").click();
  await listed(page, "Reply 6").click();
  await expect(row(thread(page), "Reply 6")).toBeVisible();
  // Shows that the root is really missing, so its later arrival means something.
  await expect(row(thread(page), "Tides of last year")).toBeHidden();
  // Long enough for whoever doubles their waits to have given up.
  await page.waitForTimeout(25_000);
  // Nothing is clicked or reloaded after this.
  mend();

  // The root and its six replies make 7 rows.
  await expect(rows(thread(page))).toHaveCount(7, { timeout: 15_000 });
  await expect(page.getByTestId("pinned-banner")).toContainText("Berth 5");
  await expect(row(page, "Today:").getByTestId("link-preview")).toContainText("High water");
});
