/*
 * Makes a group of thirteen on a homeserver that limits invitations, and reloads the page in the
 * middle of it. The setup uses up the allowance of one person, so that the server refuses just
 * that invitation. After the reload the dialog has to go on with the same room, get the other
 * eleven invited in spite of the limits, and name the one who is left for later.
 */
import { mergeTests } from "@playwright/test";
import { makeAccount } from "../harness/accounts.ts";
import { expect, test as journey } from "../harness/journey.ts";
import { test as ownServer } from "../harness/ownHomeserver.ts";
import { gate } from "../timeline/timeline.ts";
import { onServer, openRoomId, openSettings } from "./steps.ts";

const test = mergeTests(journey, ownServer);

/** What Synapse allows where its settings say nothing. */
const TEN_IN_A_ROW = { per_second: 0.3, burst_count: 10 };
/**
 * The burst is what may come at once, the rate is how fast it refills. At 0.3 a second a place is
 * free again after about 3.3 seconds, at 0.003 only after about 333, which is more than five
 * minutes.
 */
const FIVE_IN_A_ROW = { per_second: 0.003, burst_count: 5 };
test.use({ synapse: { rc_invites: { per_room: TEN_IN_A_ROW, per_issuer: TEN_IN_A_ROW, per_user: FIVE_IN_A_ROW } } });

test("a group with more people than a server invites at once gets all of them, through a reload, but for whom it refuses", async ({
  person,
  room,
  front,
}) => {
  const account = await makeAccount(front.origin, "ann");
  const anns = onServer(front.origin, account);
  const others = await Promise.all(Array.from({ length: 12 }, (_, at) => makeAccount(front.origin, `p${at}`)));
  const chats = await Promise.all(others.map((other) => room([account, other])));
  // m.direct is a single entry that is replaced as a whole. It is written once for all twelve,
  // because parallel writes from each room would overwrite one another.
  await anns.setData("m.direct", Object.fromEntries(others.map(({ userId }, at) => [userId, [chats[at]]])));
  const newcomer = others.at(-1)!;
  // Five invitations use up the burst of five for this person, so the one into the new group is
  // refused.
  for (let groups = 0; groups < 5; groups += 1) {
    await anns.act(await room([account], { name: `Group ${groups}` }), "invite", { user_id: newcomer.userId });
  }
  const { page } = await person(account);
  const dialog = page.getByRole("dialog");
  const startChat = async () => {
    await page.getByTestId("button-new-chat").click();
    await page.getByTestId("menu-new-chat").click();
  };
  await startChat();
  for (const { userId } of others) await page.getByTestId(`select-person-${userId}`).click();
  await dialog.getByRole("button", { name: "Next" }).click();
  await page.getByLabel("Group name").fill("Harbour");
  const before = await anns.rooms();

  const cut = gate();
  let invitations = 0;
  // Holds each invitation until the gate opens and then drops it. The group itself already exists
  // by then, but nobody has been invited into it.
  const undo = front.intercept(({ path }) => {
    if (!path.endsWith("/invite")) return undefined;
    invitations += 1;
    return cut.opened.then(() => "drop");
  });
  await dialog.getByRole("button", { name: "Create group" }).click();
  await expect.poll(() => invitations).toBe(1);
  await expect(dialog.getByRole("button", { name: "Creating…" })).toBeVisible();
  await page.reload();
  // Opened only after the reload, so the old page never gets an answer. With the intercept undone,
  // the new page's invitations reach the server.
  cut.open();
  undo();

  // Nobody is picked and no name is typed again: the dialog has to come back with the unfinished
  // group.
  await startChat();
  await dialog.getByRole("button", { name: "Create group" }).click();
  await expect(dialog).toContainText(`You can invite ${newcomer.username} later`);
  await page.keyboard.press("Escape");
  const group = await openRoomId(page);
  // Once the group is done, the dialog starts afresh, with nobody selected.
  await startChat();
  await expect(page.getByRole("textbox", { name: "Search contacts" })).toBeFocused();
  await expect(page.getByRole("group", { name: "Selected people" })).toBeHidden();
  await page.keyboard.press("Escape");
  // Only one room is new, so the second click went on with the room from before the reload.
  expect((await anns.rooms()).filter((roomId) => !before.includes(roomId))).toEqual([group]);
  for (const { userId } of others.slice(0, -1)) {
    expect(await anns.state(group, "m.room.member", userId)).toMatchObject({ membership: "invite" });
  }

  const settings = await openSettings(page, group);
  await settings.getByRole("button", { name: "Invite", exact: true }).click();
  await page.getByTestId("input-invite-user").fill(newcomer.username);
  await page.getByRole("listitem").getByRole("button", { name: "Invite", exact: true }).click();
  // A place is free about 333 seconds after the burst is used up, or 5.6 minutes. Less the time
  // that the test has taken, this gives a wait of 4 to 6 minutes.
  await expect(page.getByRole("alert")).toHaveText(
    new RegExp(`^${newcomer.username} can’t be invited yet. Try again in [4-6] min.$`),
  );
});
