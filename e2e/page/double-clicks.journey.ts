/*
 * Presses buttons in quick succession and checks that a press never means something that has just
 * moved under the pointer. The first journey goes through lists whose rows vanish when answered,
 * and a helper checks that a single row goes from each. The second closes a dialog over a chat and
 * watches the page's address to learn whether that chat was opened. The third compares the places
 * of buttons before and after an answer, also when the server refuses it.
 */
import { setTimeout as sleep } from "node:timers/promises";
import type { Locator } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { clickPast } from "../harness/clickPast.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { accountData } from "../list/chatList.ts";
import { openSettings, search } from "../rooms/steps.ts";
import { attach, row, textFile } from "../sending/chatOfTwo.ts";

/**
 * Clicks `pressed` and hands clickPast a test that turns true once the list is shorter. With a
 * count of 3, two buttons must remain after the pause; one left would mean that a later click took
 * the neighbour too.
 */
async function expectOneToGo(buttons: Locator, count: number, pressed = buttons.first()): Promise<void> {
  await expect(buttons).toHaveCount(count);
  await clickPast(pressed, async () => (await buttons.count()) < count);
  // An answer takes its way to the server and back.
  await sleep(1000);
  // Soft, so that a failure in one list still lets the others be tried. The locator's text tells
  // which list it was.
  expect.soft(await buttons.count(), String(buttons)).toBe(count - 1);
}

test("a double click answers one row, and not the one that moves into its place", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const { page } = ann;
  const buttons = (name: string | RegExp) => page.getByRole("button", { name });

  // One invitation for each name gives the three Decline buttons that are counted below.
  for (const name of ["Harbour", "Choir", "Ferry"]) await bo.client.createRoom({ name, invite: [ann.userId] });
  await page.goto("/contacts/invitations");
  await expectOneToGo(buttons("Decline"), 3);

  await accountData(front.origin, ann, "m.ignored_user_list", {
    ignored_users: { "@mallory:hs": {}, "@trudy:hs": {} },
  });
  await page.goto("/settings/blocked");
  await expectOneToGo(buttons("Unblock"), 2);

  await page.goto("/agents/teams/new");
  await page.getByLabel("Goal").fill("Paint the hull");
  await page.getByLabel("Team name").fill("Painters");
  await buttons("Next").click();
  await expectOneToGo(buttons(/^Remove /), 2);

  for (const friend of [bo, cy]) await room([ann, friend], { direct: true, encrypted: false });
  await page.goto("/chats");
  await page.getByTestId("button-new-chat").click();
  await page.getByTestId("menu-new-chat").click();
  for (const { userId } of [bo, cy]) await page.getByTestId(`select-person-${userId}`).click();
  await expectOneToGo(buttons(/^Remove /), 2);

  const roomId = await room([ann, bo], { name: "Berths", encrypted: false });
  const pinned = [await bo.say(roomId, "One"), await bo.say(roomId, "Two"), await bo.say(roomId, "Three")];
  await callApi(front.origin, `${roomPath(roomId)}/state/m.room.pinned_events/`, {
    method: "PUT",
    token: ann.accessToken,
    body: { pinned },
  });
  await page.goto(`/chats/${encodeURIComponent(roomId)}`);
  // Ann's own reaction is sent first and Bo's second, so two reaction buttons stand under the
  // message.
  const own = { "m.relates_to": { rel_type: "m.annotation", event_id: pinned[2], key: "🚀" } };
  await callApi(front.origin, `${roomPath(roomId)}/send/m.reaction/own`, {
    method: "PUT",
    token: ann.accessToken,
    body: own,
  });
  await bo.react(roomId, pinned[2] ?? "", "🎉");
  const reactions = row(page, "Three").getByRole("button", { name: /🚀|🎉/ });
  await expectOneToGo(reactions, 2);
  // The press takes back Ann's 🚀, and 🎉 moves up. A stray second click would add Ann to 🎉 and make
  // it 2.
  await expect(reactions).toHaveText("🎉1");
  // All eight files bear the same name, so a single locator finds every Remove button.
  await attach(page, ...Array.from({ length: 8 }, () => textFile("notes.txt")));
  await expectOneToGo(buttons("Remove notes.txt"), 8);
  // Whoever goes on clicks means the ones that move into its place.
  await buttons("Remove notes.txt").first().click({ clickCount: 6 });
  // Seven were left after the double click. Six clicks in one go bring them to two, so five of
  // them count and one takes nothing.
  await expect(buttons("Remove notes.txt")).toHaveCount(2);
  // A phone's sheet shrinks from its top.
  await page.setViewportSize({ width: 390, height: 844 });
  await buttons("View all 3 pinned messages").click();
  // The last button is pressed here: as the sheet gets shorter from above, it's the upper
  // neighbour that comes to lie under the pointer.
  await expectOneToGo(buttons("Unpin"), 3, buttons("Unpin").last());
});

// Harbour stays open throughout, so a changed address shows that the press went through to Choir.
test("a double click that closes a dialog presses nothing that lay beneath it, and the next press counts", async ({
  person,
  room,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const roomId = await room([ann], { name: "Harbour" });
  const other = page.getByTestId(`room-${await room([ann], { name: "Choir" })}`);
  const dialog = page.getByRole("dialog");
  // Waits for the Done button, since a press that came before the dialog stood there would hit the
  // chat list itself.
  const open = async () => {
    await page.getByTestId(`room-${roomId}`).click({ button: "right" });
    await page.getByTestId("button-chat-folders").click();
    await expect(dialog.getByRole("button", { name: "Done" })).toBeVisible();
  };
  await page.getByTestId(`room-${roomId}`).click();
  const address = page.url();
  // While its room is being made, the row may still change its place.
  const whereOtherIs = async (): Promise<[number, number]> => {
    // The box is measured anew before each round of presses. The point lies 40 pixels in and 20
    // down from the row's corner.
    const beneath = await other.boundingBox();
    if (!beneath) throw new Error("There is no other chat");
    return [beneath.x + 40, beneath.y + 20];
  };

  await open();
  // Both clicks fall on the same point beside the dialog's content: the first closes the dialog,
  // and the second would land on the row. The delay is the time the button is held down.
  await page.mouse.dblclick(...(await whereOtherIs()), { delay: 50 });
  await expect(dialog).toBeHidden();
  // An address that is compared at once would still be the old one, even if the chat were about to
  // open.
  await sleep(1000);
  expect(page.url()).toBe(address);

  await open();
  const place = await whereOtherIs();
  await page.mouse.click(...place);
  // Both must have come about, the 320 ms and the hidden dialog, before the next press. That one
  // stands on its own and has to open the other chat.
  await Promise.all([sleep(320), expect(dialog).toBeHidden()]);
  await page.mouse.click(...place);
  await expect(page).not.toHaveURL(address);
});

test("no row moves when one of them is accepted or fails: the next press means the one that it was for", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const buttons = (name: string) => page.getByRole("button", { name });
  // The trial click runs Playwright's checks and scrolls the button into view without pressing it.
  // Measured before that, the place could change through the scrolling alone. The alert must be
  // wholly in view, and only then is the place compared.
  async function expectToStay(button: Locator): Promise<void> {
    await button.click({ trial: true });
    const place = await button.boundingBox();
    await button.click();
    await expect(page.getByRole("alert")).toBeInViewport({ ratio: 1 });
    expect.soft(await button.boundingBox(), String(button)).toEqual(place);
  }

  for (const name of ["Choir", "Ferry", "Barge"]) await bo.client.createRoom({ name, invite: [ann.userId] });
  await page.goto("/contacts/invitations");
  await expect(buttons("Decline")).toHaveCount(3);
  const first = await buttons("Decline").first().boundingBox();
  // The last row is accepted and the first one measured, so a row that vanished or changed its
  // height above or below would show as a shift.
  await buttons("Join").last().click();
  await expect(buttons("Open chat")).toBeVisible();
  expect.soft(await buttons("Decline").first().boundingBox()).toEqual(first);

  // Matches the end of the path, so that leaving, inviting, making a room and saving the blocked
  // list are all refused. The route catches only what the page itself sends.
  const refused = /\/(leave|invite|createRoom|m\.ignored_user_list)$/;
  await page.route(refused, (route) => route.fulfill({ status: 403, json: { errcode: "M_FORBIDDEN", error: "No" } }));
  await expectToStay(buttons("Decline").last());

  await accountData(front.origin, ann, "m.ignored_user_list", {
    ignored_users: { "@mallory:hs": {}, "@trudy:hs": {} },
  });
  await page.goto("/settings/blocked");
  await expect(buttons("Unblock")).toHaveCount(2);
  await expectToStay(buttons("Unblock").last());

  await room([ann, bo], { direct: true, encrypted: false });
  const group = await room([ann], { name: "Harbour", encrypted: false });
  await page.goto("/chats");
  const settings = await openSettings(page, group);
  await settings.getByRole("button", { name: "Invite" }).click();
  await expectToStay(page.getByRole("dialog").locator(".person-row").getByRole("button", { name: "Invite" }));

  await page.route("**/user_directory/search", (route) =>
    route.fulfill({ json: { results: [{ user_id: "@eva:hs" }, { user_id: "@evan:hs" }] } }),
  );
  await page.goto("/chats");
  await expectToStay((await search(page, "eva")).getByRole("button", { name: "@evan" }));
});
