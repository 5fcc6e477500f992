/*
 * Checks a contact's profile: what it shows, how the contact is removed, and how reporting,
 * blocking and unblocking work from it. The page does the pressing, while the result is read from
 * the account's data on the server, because a page can look right before anything is stored.
 * Failures are produced by routes that answer once, so the same action can be repeated and has to
 * succeed the second time.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { makeAccount } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { onServer } from "../rooms/steps.ts";
import { chooseOption, profileOf, rowOf } from "./steps.ts";

test("a contact stays one through a reload, and until all chats with them are left", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const anns = onServer(front.origin, ann);
  // The rooms differ in what removal may do with them. bo has left `deserted`, `stubborn` will
  // fail to be left once, and `second` is an ordinary direct chat. `misfiled` has three members,
  // and in `cys` ann is alone with cy.
  const deserted = await room([bo, ann], { direct: true });
  await onServer(front.origin, bo).act(deserted, "leave");
  const stubborn = await room([bo, ann], { direct: true, encrypted: false });
  const second = await room([bo, ann], { direct: true });
  const group = await room([ann, bo], { name: "Harbour" });
  const cy = await makeAccount(front.origin, "cy");
  const misfiled = await room([bo, ann, cy], { encrypted: false });
  const cys = await room([cy, ann, bo], { encrypted: false });
  await onServer(front.origin, bo).act(cys, "leave");
  // All but the group are listed under bo, also the two that aren't chats with bo alone. Removal
  // must not simply leave whatever is listed here.
  await anns.setData("m.direct", { [bo.userId]: [deserted, stubborn, second, misfiled, cys] });
  await bo.say(stubborn, "See you at eight");
  await page.goto(profileOf(bo));
  await expect(page.getByTestId("contact-presence")).toHaveAccessibleName("Online");
  await expect(page.getByTestId(`contact-online-${bo.userId}`)).toBeVisible();
  await expect(page.getByRole("button", { name: "Last message" })).toContainText("See you at eight");
  await expect(page.getByRole("button", { name: "Harbour" })).toContainText("2 members · You're an admin");
  await page.reload();
  await expect(page.getByTestId("contact-detail")).toContainText("Last message");
  await expect(page.getByText("Not in your contacts yet")).toBeHidden();
  await expectAccessible(page);

  async function remove(): Promise<void> {
    await chooseOption(page, "Remove contact");
    await page.getByRole("button", { name: "Remove", exact: true }).click();
  }
  // The room id can be percent-encoded in the address, so the path is decoded before its end is
  // compared.
  const leaving = (url: URL) => decodeURIComponent(url.pathname).endsWith(`${stubborn}/leave`);
  await page.route(leaving, (route) => route.fulfill({ status: 500, json: {} }), { times: 1 });
  // The listener has to exist before `remove` runs, as the dialog holds up the page until it is
  // dismissed. The promise is therefore awaited only afterwards, and yields the message.
  const told = page.waitForEvent("dialog").then((alert) => alert.dismiss().then(() => alert.message()));
  await remove();
  expect(await told).toBe("Failed to remove contact. Please try again.");
  // The rooms that were left or don't belong to bo alone are struck from the list, and the one
  // that failed stays. That keeps bo a contact, so removal can be tried again.
  expect(await anns.data("m.direct")).toEqual({ [bo.userId]: [stubborn] });

  await remove();
  await expect(page).toHaveURL("/contacts");
  await expect(rowOf(page, bo)).toBeHidden();
  expect(await anns.data("m.direct")).toEqual({});
  // Sets are compared because the order of rooms doesn't matter. The group, `misfiled` and `cys`
  // remain joined, though the last two were listed under bo.
  expect(new Set(await anns.rooms())).toEqual(new Set([group, misfiled, cys]));

  await page.goto(profileOf(ann));
  // A list of texts also fixes the number of buttons: the handle and three shared rooms, hence
  // nothing to message, remove or block oneself with.
  await expect(page.getByRole("main").getByRole("button")).toHaveText([
    `@${ann.username}`,
    /members/,
    /members/,
    /members/,
  ]);
});

test("a mention, a picture and the members lead to a profile, where one reports and blocks", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
  const mention = `<a href="https://matrix.to/#/${bo.userId}">me</a>`;
  await bo.say(roomId, "Pay me", { format: "org.matrix.custom.html", formatted_body: `Pay ${mention}` });
  await page.getByTestId(`room-${roomId}`).click();
  const chat = page.getByTestId("conversation");
  await chat.locator('a[href*="matrix.to"]').click();
  await expect(page).toHaveURL(profileOf(bo));
  await expect(page.getByText("Not in your contacts yet")).toBeVisible();
  await page.getByRole("button", { name: "Back to chat" }).click();

  const panel = page.getByRole("dialog", { name: "Room settings" });
  await chat
    .getByRole("button", { name: `${bo.username}'s profile` })
    .first()
    .click();
  await panel.getByRole("button", { name: "Back to members" }).click();
  await expect(panel).toBeHidden();

  await page.getByTestId("button-toggle-settings").click();
  await panel.getByTestId(`member-item-${bo.userId}`).click();
  await chooseOption(page, "Report");
  await expect(page.getByText("This person's last messages go with your report")).toBeVisible();
  // The wait is set up before the press, otherwise the request could be gone before anyone
  // listens.
  const report = page.waitForRequest("**/users/*/report");
  await page.getByRole("button", { name: "Report", exact: true }).click();
  expect((await report).postDataJSON().reason).toContain("Pay me");
  await expect(panel.getByText("Reported and blocked.")).toBeVisible();
  await expect(chat.getByText("Pay")).toBeHidden();

  const blocked = () => onServer(front.origin, ann).data("m.ignored_user_list");
  await chooseOption(page, "Unblock");
  await expect(panel.getByText("is unblocked.")).toBeVisible();
  // bo can invite again while unblocked. This invitation is what the badge counts below, and what
  // blocking has to take away.
  await bo.client.createRoom({ invite: [ann.userId], is_direct: true });
  await chooseOption(page, "Block");
  // Choosing "Block" only opens the dialog. Nothing is stored until it is confirmed there.
  expect(await blocked()).toEqual({ ignored_users: {} });
  // Not the homeserver's word that there is no such list: a new one would let everybody else in again.
  const lost = { status: 404, body: "default backend - 404" };
  await page.route("**/m.ignored_user_list", (route) => route.fulfill(lost), { times: 1 });
  const block = page.getByRole("button", { name: "Block", exact: true });
  await block.click();
  await expect(page.getByRole("dialog", { name: "Block" }).getByRole("alert")).toContainText("That didn't work.");
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect(page.getByRole("dialog", { name: "Block" })).toBeHidden();
  // `count()` looks once. An expectation on the locator would retry and so pass even if the
  // message lingered for a moment.
  expect(await page.getByText("That didn't work.").count()).toBe(0);

  const invitations = page.getByTestId("badge-incoming-invites");
  await expect(invitations).toHaveText("1");
  await chooseOption(page, "Block");
  await block.click();
  await expect(panel.getByText("is blocked.")).toBeVisible();
  await expect(invitations).toBeHidden();
  expect(await blocked()).toEqual({ ignored_users: { [bo.userId]: {} } });
  // Escape goes one step back, from the profile to the members, and doesn't close the whole panel.
  await page.keyboard.press("Escape");
  await expect(panel.getByText("Members (2)")).toBeVisible();
});

test("nobody can be invited who doesn't exist, or of whom the server can't tell", async ({ person }) => {
  const { page } = await person("ann");
  const buttons = page.getByRole("button", { name: /Add contact|Message/ });
  await page.goto(`/contacts/${encodeURIComponent("@zed77:localhost")}`);
  // The message is awaited first, because a page that is still empty has no buttons either and
  // would pass the count.
  await expect(page.getByText("We couldn't find this person.")).toBeVisible();
  await expect(buttons).toHaveCount(0);

  // The route stays for the rest of the test, so the search below meets the same failure as the
  // profile.
  await page.route("**/profile/**", (route) => route.abort());
  await page.goto(`/contacts/${encodeURIComponent("@zed78:localhost")}`);
  await expect(page.getByText("We couldn't load this profile.")).toBeVisible();
  await expect(buttons).toHaveCount(0);
  await page.goto("/contacts?search=zed79");
  await expect(page.getByTestId("contact-results")).toContainText("Unreachable");
  await expect(page.getByTestId("contact-results").getByRole("button")).toHaveCount(0);
});
