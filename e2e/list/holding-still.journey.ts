/*
 * Checks that rows don't jump while somebody points at the list, reads further down or taps on a
 * phone. An agent posts news and requests that would reorder the list, and the journeys compare a
 * row's position before and after. On the phone a script inside the page notes the positions frame
 * by frame, as a short jump would escape checks from outside.
 */
import { cardOf, request, waitingRow } from "../cards/cards.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { rowOf } from "./chatList.ts";

test("no chat moves away from under the pointer, nor from where somebody reads the list", async ({
  person,
  agent,
  room,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const heron = await agent(ann, "Heron");
  const rooms: string[] = [];
  // The newest goes to the front, so the array has the list's order: rooms[0] is "Chat 15",
  // rooms[7] "Chat 8", and the last two are "Chat 1" and "Chat 0".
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
  // By activity alone the second would now lead, then the third, then the fourth; the pointer on
  // the third holds all that back.
  for (const roomId of [fourth, third, second]) await heron.say(roomId, "News");
  await heron.send(lowest, cardOf(request("Buy the paint?", ann)));
  for (const roomId of [fourth, third, second]) await expect(unread(roomId)).toBeVisible();
  await expect(waitingRow(page)).toBeAttached();
  expect(await placeOf(third)).toBe(place);
  // Twice, as many people press everything.
  for (const clickCount of [1, 2]) {
    // Presses where the pointer already is; a locator's click would first look the row up again
    // and follow it.
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
    await page.waitForTimeout(150);
  }
  // After the press the held order comes through. NaN makes the comparison fail while the third
  // has no box, so it is tried again.
  await expect(async () => expect(await placeOf(second)).toBeLessThan((await placeOf(third)) ?? NaN)).toPass();
  // Both presses went to the chat under the pointer, not to one that slid in there between them.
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
  // The chat that rises from below adds 60 pixels above the place being read, so the scroll
  // position goes from 200 to 260 to make up for it.
  await expect(async () => expect(await list.evaluate((element) => element.scrollTop)).toBe(260)).toPass();
  expect(await placeOf(middle)).toBe(read);
});

/** Notes each place that a chat takes in the list, and whether it could be pressed right after it had moved there. */
function followPlace(testId: string): void {
  // Playwright sends this function to the page as text, so it can use its argument and the page's
  // globals, but nothing else from here.
  const places: { top: number; open: boolean }[] = [];
  Object.assign(window, { places });
  const look = () => {
    const row = document.querySelector(`[data-testid="${testId}"]`);
    const top = row?.getBoundingClientRect().top;
    if (row && top !== undefined && top !== places.at(-1)?.top) {
      // Asks what lies topmost 10 pixels below the row's upper edge: if something covers the row
      // there, a finger couldn't press it.
      places.push({ top, open: row.contains(document.elementFromPoint(100, top + 10)) });
    }
    requestAnimationFrame(look);
  };
  look();
}

test("on a phone, what waits for the user pushes no other chat under their finger", async ({ person, agent, room }) => {
  const ann = await person("ann", { phone: true });
  const { page } = ann;
  const heron = await agent(ann, "Heron");
  const roomId = await room([heron, ann], { name: "Harbour", encrypted: false });
  await expect(rowOf(page, roomId)).toBeVisible();
  const places = () => page.evaluate(() => (window as unknown as { places: { open: boolean }[] }).places);
  const asked = request("Buy the paint?", ann);

  await page.evaluate(followPlace, `room-${roomId}`);
  const eventId = await heron.send(roomId, cardOf(asked));
  await expect(waitingRow(page)).toContainText("Buy the paint?");
  // First the row at rest, then its place below the request, where it was covered just after the
  // move, so a tap meant for something else can't open it.
  expect(await places()).toMatchObject([{ open: true }, { open: false }]);

  // From then on it has its place from the first moment of a start.
  await page.addInitScript(followPlace, `room-${roomId}`);
  await page.reload();
  await expect(waitingRow(page)).toContainText("Buy the paint?");
  // One place means that the request had its room from the first frame.
  expect(await places()).toHaveLength(1);

  // The page is closed while the request is withdrawn, so the next start still leaves room for it,
  // then has to close the gap: two places.
  await page.goto("about:blank");
  await heron.edit(roomId, eventId, cardOf({ ...asked, state: "withdrawn" }));
  await page.goto("/chats");
  await expect.poll(places).toHaveLength(2);
  await expect(waitingRow(page)).toBeHidden();
  expect(await places()).toMatchObject([{ open: true }, { open: false }]);
});
