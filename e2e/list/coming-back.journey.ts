/*
 * Checks what the list shows before the client is ready or when it can't start, and how it answers
 * the keyboard and a changing window. The first two journeys wait until the app has kept the list,
 * hold scripts back and reload, so the rows they see first come from the kept copy. The other two
 * follow focus and width in a running app.
 */
import { expect, test } from "../harness/journey.ts";
import { accountData, keptList, rowOf } from "./chatList.ts";

for (const phone of [false, true]) {
  test(`the kept chats stay where they are when the client comes${phone ? ", on a phone" : ""}`, async ({
    person,
    room,
    front,
  }) => {
    // Page routes don't see requests that a service worker handles, so one could fetch the .wasm
    // past the hold below.
    const ann = await person("ann", { phone, serviceWorkers: "block" });
    const { page } = ann;
    const row = rowOf(page, await room([ann], { name: "Harbour" }));
    await accountData(front.origin, ann, "com.wyndlark.folders", { folders: [{ id: "w", name: "Work", rooms: [] }] });
    await expect(page.getByTestId("folder-chip")).toBeVisible();
    await expect.poll(() => keptList(ann)).toContain("Harbour");

    const { promise: released, resolve: release } = Promise.withResolvers<void>();
    await page.route(/\.wasm$/, (route) => released.then(() => route.continue()));
    // Goes on once the new document begins to arrive, while the .wasm is still held.
    await page.reload({ waitUntil: "commit" });
    await expect(row).toBeVisible();
    await expect(page.getByTestId("room-notes-to-self")).toBeHidden();
    // Measured while "Notes to self" is still missing: its coming, and that of the folder chips,
    // must not shift the row.
    const place = await row.boundingBox();
    release();
    await expect(page.getByTestId("chat-list")).toHaveAttribute("aria-busy", "false");
    await expect(page.getByTestId("room-notes-to-self")).toBeVisible();
    expect(await row.boundingBox()).toEqual(place);
  });
}

test("the list doesn't wait for the chat view's script, and a chat opens after the line has gone", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { serviceWorkers: "block" }), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
  await bo.say(roomId, "Ropes");
  await expect.poll(() => keptList(ann)).toContain("Ropes");

  // The client doesn't start either, so nothing gets the view ready ahead of the click.
  await page.route(/\/_matrix\/|\.wasm$/, (route) => route.abort());
  // Listens from before the reload, or the request could pass unseen.
  const script = page.waitForRequest(/\/chat-.*\.js$/);
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  await page.route(/\/chat-.*\.js$/, (route) => released.then(() => route.continue()));
  await page.reload({ waitUntil: "commit" });
  await expect(rowOf(page, roomId)).toContainText("Ropes");
  release();
  // The script has to be here in full before the line is cut, as the click below can't fetch it
  // any more.
  await (await (await script).response())?.finished();

  await page.context().setOffline(true);
  await rowOf(page, roomId).click();
  await expect(page.getByTestId("chat-title-loading")).toHaveText("Harbour");
});

test("the Tab key leads through the search field to the chats", async ({ person, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const row = rowOf(page, await room([ann], { name: "Harbour" }));
  await row.waitFor();
  await page.getByTestId("button-new-chat").focus();
  // Just the number of stops counts: three presses lead from the button to the row, and the labels
  // are for the reader.
  for (const _stop of ["search", "notes to self", "Harbour"]) await page.keyboard.press("Tab");
  await expect(row).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("chat-title")).toHaveText("Harbour");
});

test("the list keeps its width when the window changes, also in one that was opened narrow", async ({
  person,
  room,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  await rowOf(page, await room([ann], { name: "Harbour" })).click();
  const list = page.locator("#list");
  const expectWidth = async (window: number, width: number) => {
    await page.setViewportSize({ width: window, height: 800 });
    await expect.poll(async () => Math.round((await list.boundingBox())?.width ?? 0)).toBe(width);
  };
  await expectWidth(760, 280);
  await expectWidth(1440, 280);

  await page.setViewportSize({ width: 390, height: 800 });
  // Starts the app anew at 390 pixels, where the list has no width to measure; widened to 1440 it
  // must still get its 280.
  await page.reload();
  await expect(page.getByTestId("chat-title")).toHaveText("Harbour");
  await expectWidth(1440, 280);

  await page.getByRole("separator").first().press("ArrowRight");
  await expect.poll(async () => (await list.boundingBox())?.width).toBeGreaterThan(300);
  const chosen = Math.round((await list.boundingBox())?.width ?? 0);
  await page.setViewportSize({ width: 390, height: 800 });
  await expect(list).toBeHidden();
  // The width chosen with the separator has to outlast the narrow window that hid the list.
  await expectWidth(1280, chosen);
});
