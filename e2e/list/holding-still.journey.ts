import { cardOf, request, waitingRow } from "../cards/cards.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { rowOf } from "./chatList.ts";

test("no chat moves away from under the pointer, nor from where somebody reads the list", async ({
  person,
  agent,
  room,
}) => {
  test.setTimeout(120_000);
  const ann = await person("ann");
  const { page } = ann;
  const heron = await agent(ann, "Heron");
  const rooms: string[] = [];
  for (let count = 0; count < 16; count += 1)
    rooms.unshift(await room([heron, ann], { name: `Chat ${count}`, encrypted: false }));
  const [newest = "", second = "", third = "", fourth = ""] = rooms;
  const [lower = "", lowest = ""] = rooms.slice(-2);
  const list = page.getByTestId("chat-list");
  await expect(rowOf(page, newest)).toBeVisible();
  const placeOf = async (roomId: string) => (await rowOf(page, roomId).boundingBox())?.y;
  const unread = (roomId: string) => rowOf(page, roomId).getByRole("img", { name: "Unread" });

  // At the top, with the pointer on a row: a chat from below, the very chat, and a request that waits.
  await rowOf(page, third).hover();
  const place = await placeOf(third);
  for (const roomId of [fourth, third, second]) await heron.say(roomId, "News");
  await heron.send(lowest, cardOf(request("Buy the paint?", ann)));
  for (const roomId of [fourth, third, second]) await expect(unread(roomId)).toBeVisible();
  await expect(waitingRow(page)).toBeAttached();
  expect(await placeOf(third)).toBe(place);
  // Twice, as many people press everything.
  for (const clickCount of [1, 2]) {
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    await page.waitForTimeout(150);
  }
  await expect(async () => expect(await placeOf(second)).toBeLessThan((await placeOf(third)) ?? NaN)).toPass();
  await expect(page).toHaveURL(new RegExp(encodeURIComponent(third)));
  await expect(waitingRow(page)).toBeInViewport();

  // Further down, and without a pointer.
  await page.mouse.move(900, 400);
  await list.evaluate((element) => element.scrollTo({ top: 200 }));
  // The list counts as moving for a moment longer.
  await page.waitForTimeout(1000);
  const middle = rooms[7] ?? "";
  const read = await placeOf(middle);
  await heron.say(lower, "Up to the top");
  await expect(async () => expect(await list.evaluate((element) => element.scrollTop)).toBe(260)).toPass();
  expect(await placeOf(middle)).toBe(read);
});
