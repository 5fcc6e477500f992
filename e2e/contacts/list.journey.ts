/*
 * Checks the contact list and its search in the browser while the account's data is changed behind
 * the page's back through the server. The tests share one pattern: accounts, rooms and `m.direct`
 * are prepared by calls, then the page has to show what follows from them. Routes delay, alter or
 * fail single answers, and have to be in place before the action that causes the request.
 */
import type { Locator } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi, makeAccount } from "../harness/accounts.ts";
import { makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { test } from "../harness/secondServer.ts";
import { onServer, search } from "../rooms/steps.ts";
import { rowOf, searchField, setProfile } from "./steps.ts";

/**
 * An element without a box gives NaN. A difference with NaN never equals the expected number, so a
 * poll goes on until both elements are laid out.
 */
const top = async (place: Locator) => (await place.boundingBox())?.y ?? Number.NaN;

test("the contacts follow the account, whatever is written into it and into their names", async ({
  person,
  room,
  front,
  secondServer,
}) => {
  const make = (name: string) => makeAccount(front.origin, name);
  const [ann, bo, mal] = await Promise.all([person("ann"), make("bo"), make("mal")]);
  const { page } = ann;
  // This server cuts names short; another needn't.
  await page.route("**/v3/sync?*", async (route) => {
    // The real answer is fetched and only the marker LENGTHEN, part of the name set further down,
    // becomes 10,000 letters. Everything else in the sync passes unchanged.
    const body = await (await route.fetch()).text();
    await route.fulfill({ contentType: "application/json", body: body.replaceAll("LENGTHEN", "W".repeat(10_000)) });
  });
  await page.getByTestId("button-new-chat").click();
  await page.getByTestId("menu-add-contact").click();
  await expect(searchField(page)).toBeFocused();
  await expect(page).toHaveURL(/\/contacts$/);
  await expect(page.getByText("Adding someone new?")).toBeVisible();
  await searchField(page).blur();
  await expect(page.getByText("Add your first contact")).toBeVisible();

  const chats: Record<string, string[]> = {};
  for (const other of [bo, mal]) chats[other.userId] = [await room([other, ann], { direct: true })];
  const agent = await makeAgent(front.origin, ann, "Build");
  await callApi(front.origin, `${roomPath(agent.roomId)}/join`, { token: ann.accessToken });
  // The agent's room is written together with the two people's chats, because `m.direct` is one
  // map and a write that left them out would drop them.
  await onServer(front.origin, ann).setData("m.direct", { ...chats, [agent.userId]: [agent.roomId] });
  await expect(rowOf(page, mal)).toBeVisible();
  await onServer(front.origin, mal).setState(chats[mal.userId]?.[0] ?? "", "m.room.member", mal.userId, {
    membership: "join",
    displayname: `<b>Mal</b>\u202E\nLENGTHEN`,
    avatar_url: `http://${secondServer.host}/me.png`,
  });
  // The tags appear as text, the direction override U+202E is gone, and the line break counts as
  // one space.
  await expect(rowOf(page, mal)).toContainText("<b>Mal</b> WWW");
  // A sync may still be inside the handler at this moment. Its late errors are ignored so that
  // they don't fail the test.
  await page.unrouteAll({ behavior: "ignoreErrors" });
  // A ratio of 1 means that the user name is wholly in view, however long the display name before
  // it is.
  await expect(rowOf(page, mal).getByText(`@${mal.username}`)).toBeInViewport({ ratio: 1 });
  // Names are filed by their first character: bo and Build go under B, and mal's new name, which
  // begins with "<", goes under "#".
  await expect(page.getByTestId("contact-list").getByRole("heading")).toHaveText(["A", "B", "#"]);
  await expectAccessible(page);

  await page.getByRole("button", { name: "Agents 1" }).click();
  await expect(page.getByTestId("contact-list").getByRole("link")).toContainText(["Build"]);
  // Neither added value is a list of room ids: one is a bare string, the other holds a number and
  // null. The agent's entry is left out, which is what empties the list of agents.
  await onServer(front.origin, ann).setData("m.direct", { ...chats, "@x:localhost": "!a", "@y:localhost": [7, null] });
  await expect(page.getByText("No agents yet.")).toBeVisible();
  await page.getByRole("button", { name: "All 3" }).click();
  await expect(rowOf(page, bo)).toBeVisible();
  await searchField(page).focus();
  await page.keyboard.press("Tab");
  await expect(page.getByRole("button", { name: "All 3" })).toBeFocused();

  // The first path holds a broken percent sequence, on which decoding throws. The second is no
  // user id, and the third decodes to "../". Each must end in a message instead of an empty page.
  for (const path of ["/contacts/%E0%A4%A", "/contacts/no%20one", "/add/..%2F"]) {
    await page.goto(path);
    await expect(page.getByText(/We couldn't find this person|This link doesn't work/)).toBeVisible();
  }
  // Mal's picture has an address on the second server. Any attempt to load it during the steps
  // above would have counted as a connection.
  expect(secondServer.connections()).toBe(0);
});

test("the search finds who is not listed, says why it finds nobody, and adds with one press", async ({
  person,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const results = page.getByTestId("contact-results");
  await page.goto("/contacts?search=nobody-here");
  await expect(results).toContainText("Not found");
  await expect(results.getByRole("button")).toHaveCount(0);

  // A 502 says nothing about whether the person exists, so the result must differ from the "Not
  // found" above.
  await page.route("**/profile/*far.example", (route) => route.fulfill({ status: 502, body: "Bad gateway" }));
  await searchField(page).fill("@cy:far.example");
  await expect(results).toContainText("Unreachable");

  await searchField(page).fill(ann.username);
  await expect(results.getByRole("button")).toHaveText([/Notes to self/]);

  // The answer to the older text comes last.
  const older = Promise.withResolvers<void>();
  await page.route("**/profile/*slow*", async (route) => {
    await older.promise;
    await route.continue();
  });
  // The next text is typed only once the request for "slow" is on its way. Otherwise that search
  // might never be sent and there would be no late answer to test.
  await Promise.all([page.waitForRequest("**/profile/*slow*"), searchField(page).fill("slow")]);
  await searchField(page).fill(`${new URL(front.origin).host}/add/${bo.username}`);
  await expect(results).toContainText(bo.username);
  // The wait is set up before the answer is let go, as it could otherwise arrive unnoticed. After
  // `finished()` the whole body is there, and the "Add" pressed below must still be bo's.
  const answered = page.waitForResponse("**/profile/*slow*");
  older.resolve();
  await (await answered).finished();
  await expectAccessible(page);

  await results.getByRole("button", { name: "Add" }).click();
  await expect(page.getByTestId("invitations-entry")).toContainText("1 sent, waiting for a reply");
  await searchField(page).fill(bo.userId);
  await expect(results).toContainText("Invited");
  await results.getByRole("link").click();
  await page.reload();
  await expect(page.getByRole("button", { name: "Invited" })).toBeDisabled();

  const [roomId = ""] = await onServer(front.origin, ann).rooms();
  await onServer(front.origin, bo).act(roomId, "join");
  await expect(rowOf(page, bo)).toHaveAttribute("aria-current", "page");
  await page.getByRole("button", { name: "Message" }).click();
  // "Message" has to open the room that the invitation made, not a second one.
  await expect(page.getByTestId("conversation")).toHaveAttribute("data-room-id", roomId);
});

test("both searches find people by their whole name, also where it has no blanks", async ({ person, front }) => {
  const { page } = await person("ann");
  const others: { name: string; username: string }[] = [];
  for (const name of ["王磊", "Leo 王磊", "王芳", "田中太郎", "たろう", "김민수", "Anna Meier"]) {
    const account = await makeAccount(front.origin, "someone");
    await setProfile(front.origin, account, "displayname", name);
    others.push({ name, username: account.username });
  }
  // The expected count comes from the names themselves: "王磊" must find "王磊" and "Leo 王磊" but not
  // "王芳". Only the name is put in lower case here, so the terms have to be in lower case already.
  // Rows are told apart by user name, as one display name can contain another.
  async function expectFound(results: Locator, term: string): Promise<void> {
    for (const { name, username } of others) {
      await expect(results.getByText(username)).toHaveCount(name.toLowerCase().includes(term) ? 1 : 0);
    }
  }
  for (const term of ["王磊", "leo 王磊", "田中太郎", "たろう", "김민수", "anna meier"]) {
    await page.getByTestId("icon-nav-chats").click();
    await expectFound(await search(page, term), term);
    await page.getByTestId("icon-nav-contacts").click();
    await searchField(page).fill(term);
    await expectFound(page.getByTestId("contact-results"), term);
  }
});

test("on a phone a drag along the letters jumps, and two taps on oneself make one chat", async ({
  person,
  room,
  front,
}) => {
  const account = await makeAccount(front.origin, "ann");
  // The places run from 0 to 19: B has 0 to 3, D has 4 to 7 and M has 8 to 19. Sorted as text, "M.
  // 10" comes before "M. 8", which makes it the first under M.
  for (const [place, letter] of [..."BBBBDDDDMMMMMMMMMMMM"].entries()) {
    const other = await makeAccount(front.origin, "someone");
    await setProfile(front.origin, other, "displayname", `${letter}. ${place}`);
    await room([other, account], { direct: true, encrypted: false });
  }
  const { page } = await person(account, { phone: true });
  await page.getByTestId("bottom-nav-contacts").tap();
  const list = page.getByTestId("contact-list");
  const touch = await page.context().newCDPSession(page);
  // Moves the finger onto a letter and waits until the named row is 28 pixels below the top of the
  // list. The letter's box is measured anew for each step, and the point lies 10 pixels to the
  // right and 7 down from its corner.
  async function finger(type: "touchStart" | "touchMove", letter: string, first: string): Promise<void> {
    const box = await page.getByRole("button", { name: `Jump to ${letter}` }).boundingBox();
    await touch.send("Input.dispatchTouchEvent", {
      type,
      touchPoints: [{ x: (box?.x ?? 0) + 10, y: (box?.y ?? 0) + 7 }],
    });
    await expect.poll(async () => (await top(list.getByRole("link", { name: first }))) - (await top(list))).toBe(28);
  }
  // No name begins with C or X. C goes on to the next letter that has names, D, while X, with none
  // after it, ends at the last, M.
  await finger("touchStart", "C", "D. 4");
  // It is still the same touch, and a browser delivers its moves to the element where it began,
  // not to the letter now under the finger.
  await finger("touchMove", "X", "M. 10");
  await finger("touchMove", "B", "B. 0");
  await touch.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });

  // Both clicks happen in one script, so the page gets no turn to await anything in between. The
  // 20 rooms from above plus a single new one make 21.
  await page.getByTestId("contact-self").evaluate((row: HTMLElement) => [row.click(), row.click()]);
  await expect(page.getByTestId("conversation")).toBeVisible();
  expect(await onServer(front.origin, account).rooms()).toHaveLength(21);
});
