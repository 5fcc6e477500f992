/*
 * Checks the folders of chats on several devices of one account, which share one record in the
 * account data. Some journeys write that record directly on the server and then look at the chips
 * in the page; others make, rename or delete folders in the page and read the record back. Routes
 * and interceptors hold back, drop or refuse requests, so that two changes overlap or one of them
 * fails. The order of the chips matters, since it shows which change was applied on top of which.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { expect, test } from "../harness/journey.ts";
import { onServer } from "./steps.ts";

/**
 * Names the record on the server, and is also the end of the path that the routes and interceptors
 * look for.
 */
const FOLDERS = "com.wyndlark.folders";

const chip = (page: Page, name: string) => page.getByTestId("folder-chip").filter({ hasText: name });

/**
 * Serves for a new folder and for a new name alike: both use the same field, and Enter saves it.
 */
async function saveFolder(page: Page, name: string): Promise<void> {
  await page.getByTestId("input-folder-name").fill(name);
  await page.keyboard.press("Enter");
}

async function create(page: Page, name: string): Promise<void> {
  await page.getByTestId("button-new-folder").click();
  await saveFolder(page, name);
}

test("folders filter and count the chats, on every device", async ({ person, anotherDevice, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  // Ann is in both rooms, but only Harbour is put into the folder; Choir shows what the filter
  // leaves out.
  const [inside, outside] = [await room([bo, ann], { name: "Harbour" }), await room([bo, ann], { name: "Choir" })];
  const { page } = ann;
  await page.getByTestId(`room-${inside}`).click({ button: "right" });
  await page.getByTestId("button-chat-folders").click();
  await page.getByTestId("button-chat-new-folder").click();
  await saveFolder(page, "  Work ");
  await expect(page.getByRole("checkbox", { name: "Work" })).toBeChecked();
  await page.getByRole("button", { name: "Done" }).click();

  const laptop = (await anotherDevice(ann)).page;
  await laptop.getByRole("tab", { name: "Work" }).click();
  await expect(laptop.getByTestId(`room-${inside}`)).toBeVisible();
  await expect(laptop.getByTestId(`room-${outside}`)).toBeHidden();
  await bo.say(outside, "Not counted");
  // Two messages are new and one of them lies in the folder, so the chip shows 1.
  await bo.say(inside, "Counted");
  await expect(page.getByTestId("folder-chip-count")).toHaveText("1");
  await expectAccessible(page);

  // The folder gets its new name while the laptop is away. Its tab has to stay chosen afterwards,
  // so the choice can't hang on the name.
  await laptop.context().setOffline(true);
  await page.getByTestId("folder-chip").click({ button: "right" });
  await saveFolder(page, "Boats");
  await expect(page.getByTestId("folder-sheet")).toBeHidden();
  await laptop.context().setOffline(false);
  await expect(laptop.getByRole("tab", { name: "Boats" })).toHaveAttribute("aria-selected", "true");
  await page.getByTestId("folder-chip").click({ button: "right" });
  await page.getByTestId("button-delete-folder").click();
  await page.getByTestId("button-confirm-delete-folder").click();
  // With the last folder gone, the row of chips goes too, and a filter that stayed behind would
  // hide Choir for good.
  await expect(laptop.getByTestId("folder-chips")).toBeHidden();
  await expect(laptop.getByTestId(`room-${outside}`)).toBeVisible();
});

test("a folder made before the first sync keeps the others, and a refused one goes again", async ({
  account,
  person,
  front,
}) => {
  const anns = onServer(front.origin, account);
  const home = { id: "home", name: "Home", rooms: [] };
  await anns.setData(FOLDERS, { folders: [home] });
  const { page } = await person(account);
  await expect(page.getByTestId("folder-chip")).toHaveText(["Home"]);

  // Holds every sync back until release() is called, so the page starts without news from the
  // server.
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  // Leaves the app first, so that it doesn't hear of the folder added in the next step.
  await page.goto("about:blank");
  await anns.setData(FOLDERS, { folders: [home, { id: "away", name: "Away", rooms: [] }] });
  await page.route("**/sync?*", (route) => released.then(() => route.continue()));
  await page.goto("/chats");
  await page.getByTestId("button-new-folder").click();
  await saveFolder(page, "Work");
  // "Away" isn't known here yet: the page shows what it had kept, with the new folder after it.
  await expect(page.getByTestId("folder-chip")).toHaveText(["Home", "Work"]);
  release();
  await expect(page.getByTestId("folder-sheet")).toBeHidden();
  // The new folder is added to the server's record and doesn't replace it, so "Away" stands before
  // "Work".
  await expect(page.getByTestId("folder-chip")).toHaveText(["Home", "Away", "Work"]);
  expect(await anns.data(FOLDERS)).toMatchObject({ folders: [{ name: "Home" }, { name: "Away" }, { name: "Work" }] });

  // The client tries for half a minute to get through.
  const mend = front.intercept(({ path }) => (path.endsWith(FOLDERS) ? "drop" : undefined));
  await page.getByTestId("button-new-folder").click();
  await saveFolder(page, "Given up");
  await expect(page.getByTestId("folder-chip")).toHaveText(["Home", "Away", "Work", "Given up"]);
  // The new chip is shown before anything is saved. Giving up has to take it away again.
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect(page.getByTestId("folder-sheet")).toBeHidden();
  await expect(page.getByTestId("folder-chip")).toHaveText(["Home", "Away", "Work"]);
  // Waited for from before the line is mended, so that the first answer can't slip by.
  const saved = page.waitForResponse(`**/account_data/${FOLDERS}`);
  mend();
  await saved;
  // The list must have exactly three entries, so the folder that was given up isn't saved late
  // either.
  await expect.poll(() => anns.data(FOLDERS)).toMatchObject({ folders: [{}, {}, { name: "Work" }] });
  await expect(page.getByTestId("folder-chip")).toHaveText(["Home", "Away", "Work"]);

  // A refusal is final, unlike a dropped line: the page reports it and takes the chip back.
  await page.route(`**/account_data/${FOLDERS}`, (route) =>
    route.fulfill({ status: 403, json: { errcode: "M_FORBIDDEN" } }),
  );
  await page.getByTestId("button-new-folder").click();
  await saveFolder(page, "Refused");
  await expect(page.getByRole("alert")).toContainText("Couldn't save this change");
  await expect(page.getByTestId("folder-chip")).toHaveText(["Home", "Away", "Work"]);
});

test("what two devices do to the folders while one of them has no line is all kept", async ({
  account,
  person,
  anotherDevice,
  front,
}) => {
  await onServer(front.origin, account).setData(FOLDERS, { folders: [{ id: "home", name: "Home", rooms: [] }] });
  const ann = await person(account);
  const laptop = (await anotherDevice(ann)).page;

  await laptop.route(`**/account_data/${FOLDERS}`, (route) => route.abort());
  // Set up before the folder is made. Its failure proves that the laptop has tried to save before
  // "Early" is written.
  const failed = laptop.waitForEvent("requestfailed");
  await create(laptop, "Late");
  await failed;
  await create(ann.page, "Early");
  await expect(ann.page.getByTestId("folder-sheet")).toBeHidden();
  await laptop.unroute(`**/account_data/${FOLDERS}`);
  for (const page of [ann.page, laptop]) {
    // "Late" was made first but saved last, so it comes after "Early", on both devices.
    await expect(page.getByTestId("folder-chip")).toHaveText(["Home", "Early", "Late"]);
  }

  // Stops only new requests; one that is already waiting at the server stays open until there is
  // news.
  await laptop.route("**/sync?*", (route) => route.abort());
  // Ends the request that waits for news.
  await create(ann.page, "Before");
  // From here on the laptop hears nothing, so "Meanwhile" is made behind its back.
  await expect(laptop.getByTestId("network-status")).toBeVisible();
  await create(ann.page, "Meanwhile");
  await expect(ann.page.getByTestId("folder-sheet")).toBeHidden();
  await laptop.unroute("**/sync?*");
  await expect(laptop.getByTestId("folder-chip")).toHaveText(["Home", "Early", "Late", "Before", "Meanwhile"]);
});

test("two devices that save at the same moment keep both folders", async ({
  account,
  person,
  anotherDevice,
  front,
}) => {
  const anns = onServer(front.origin, account);
  await anns.setData(FOLDERS, { folders: [{ id: "home", name: "Home", rooms: [] }] });
  const ann = await person(account);
  const laptop = (await anotherDevice(ann)).page;
  // Each has read the record before the other writes it.
  let missing = 2;
  // A meeting point: each write waits on this promise until the other one has arrived.
  const { promise: met, resolve: meet } = Promise.withResolvers<void>();
  // The first PUT brings `missing` from 2 to 1 and waits; the second brings it to 0 and frees
  // both. Later ones, such as a device's second attempt, find the promise settled and pass at
  // once.
  const undo = front.intercept(async ({ method, path }) => {
    if (method !== "PUT" || !path.endsWith(FOLDERS)) return undefined;
    missing -= 1;
    if (missing === 0) meet();
    await met;
    return undefined;
  });
  await Promise.all([create(ann.page, "Work"), create(laptop, "Boats")]);
  await met;
  for (const page of [ann.page, laptop]) {
    await expect(page.getByTestId("folder-sheet")).toBeHidden();
    await expect(chip(page, "Work")).toBeVisible();
    await expect(chip(page, "Boats")).toBeVisible();
  }
  // "Home" and the two new ones: neither write may have replaced the other.
  await expect.poll(() => anns.data(FOLDERS)).toMatchObject({ folders: [{}, {}, {}] });
  undo();

  // What is deleted on one stays deleted, also right after it was made on the other.
  await create(ann.page, "Passing");
  await chip(laptop, "Passing").click({ button: "right" });
  await laptop.getByTestId("button-delete-folder").click();
  await laptop.getByTestId("button-confirm-delete-folder").click();
  await expect(chip(ann.page, "Passing")).toBeHidden();
  // Saved after the deletion. Once Ann sees "Last", she has newer news than the deletion, so
  // "Passing" can't merely be waiting to go.
  await create(laptop, "Last");
  await expect(chip(ann.page, "Last")).toBeVisible();
  await expect(chip(ann.page, "Passing")).toBeHidden();
});

test("a mouse reaches the folders beyond the edge", async ({ account, person, front }) => {
  // Eight folders are wider than the room for them, which pushes the button for a new one out of
  // view.
  const folders = Array.from({ length: 8 }, (_, place) => ({ id: `f${place}`, name: `Folder ${place}`, rooms: [] }));
  await onServer(front.origin, account).setData(FOLDERS, { folders });
  const { page } = await person(account);
  // The wheel acts on what lies under the pointer.
  await page.getByTestId("folder-chip-all").hover();
  // Without this check the journey would also pass if everything fitted from the start.
  await expect(page.getByTestId("button-new-folder")).not.toBeInViewport();
  // The wheel turns downwards only, yet the chips have to move sideways.
  await page.mouse.wheel(0, 1000);
  await expect(page.getByTestId("button-new-folder")).toBeInViewport();
});
