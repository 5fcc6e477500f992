/*
 * Edits teams through the page and checks the result in the room's state on the server. A team is
 * a room with a `com.wyndlark.team` state event, whose `roles` map each member's user ID to a
 * role; an edit writes that event, and can also make agents, bring them in or remove them, and
 * rename the room. The tests disturb this on purpose: another device writes in between, a save
 * fails half-way, the page's sync is held back, the server is busy. `room` and `record` set up a
 * team without the form, and `state` reads back what was really stored.
 */
import { type Account, callApi } from "../harness/accounts.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { mine, read, test } from "./steps.ts";

/** How a room becomes a team's. */
const record = (content: object) => ({
  create: { initial_state: [{ type: "com.wyndlark.team", state_key: "", content }] },
});

test("a team gets another name, one agent instead of another, and a new one", async ({
  front,
  person,
  account: bo,
  agent,
  room,
  connect,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  // Made one after another, so that the directory lists them in this order. The `slice(3)` further
  // down relies on these three coming first.
  const [heron, finch, wren] = [await agent(ann, "Heron"), await agent(ann, "Finch"), await agent(ann, "Wren")];
  // `bo` is in the room but has no role, so the page counts three members although four accounts
  // are there.
  const roles = { [ann.userId]: "lead", [finch.userId]: "qa", [heron.userId]: "build" };
  const team = { version: 1, shape: "build-qa", rules: 1, name: "Checkout", goal: "Ship it", roles };
  const roomId = await room([ann, heron, finch, bo], {
    name: "Checkout",
    create: { topic: "Ship it", ...record(team).create },
  });
  // The state key is empty for whatever exists once per room. Memberships have one event per user,
  // and pass the encoded user ID instead.
  const state = (type: string, key = "") => read(front.origin, ann, `${roomPath(roomId)}/state/${type}/${key}`);
  const membership = ({ userId }: Account) => state("m.room.member", encodeURIComponent(userId));
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const address = `/agents/teams/${encodeURIComponent(roomId)}`;

  await page.getByTestId("icon-nav-agents").click();
  await page.getByTestId(`team-${roomId}`).click();
  await expect(page.getByText("Members (3)")).toBeVisible();
  await button("Edit").click();
  await page.getByLabel("Team name").fill("Checkout 2");
  // Goes to another page, comes back and then reloads: the unsaved name has to survive both.
  await page.getByTestId("icon-nav-chats").click();
  await expect(page.getByTestId("chat-list")).toBeVisible();
  await page.goBack();
  await page.reload();
  await expect(page.getByLabel("Team name")).toHaveValue("Checkout 2");
  // The page's back button asks before it drops the changes, and staying has to leave them as they
  // were.
  await page.getByTestId("button-settings-back").click();
  await page.getByTestId("dialog-discard-team-edit").getByRole("button", { name: "Keep editing" }).click();
  await expect(page.getByLabel("Team name")).toHaveValue("Checkout 2");
  await page.getByLabel("Goal").fill("Ship it now");
  // Meanwhile, another device brings somebody in, and changes the goal too.
  await callApi(front.origin, `${roomPath(roomId)}/state/com.wyndlark.team/`, {
    method: "PUT",
    token: ann.accessToken,
    body: { ...team, goal: "Ship it soon", roles: { ...roles, [heron.userId]: "Design", [bo.userId]: "Review" } },
  });
  // Both sides changed the goal, so the user has to choose, and Save is blocked until then. The
  // new name, changed only here, raises no question.
  await expect(page.getByTestId("saved-meanwhile")).toContainText("Ship it soon");
  await expect(button("Save")).toBeDisabled();
  await button("Use this text").click();
  await expect(page.getByLabel("Goal")).toHaveValue("Ship it soon");
  // The form still shows the role as it was when the edit began, although the other device has
  // made it "Design". As it isn't touched here, saving has to keep the other device's value.
  await expect(page.getByLabel("Role, e.g. Review").first()).toHaveValue("Build");
  // The last Change belongs to Finch. Heron is already in the team, so it can't be picked a second
  // time.
  await button("Change").last().click();
  await expect(page.getByTestId(`agent-option-${heron.userId}`)).toBeDisabled();
  await expect(page.getByTestId(`agent-option-${bo.userId}`)).toBeVisible();
  await page.getByTestId(`agent-option-${wren.userId}`).click();
  await button("Save").click();

  await expect(page).toHaveURL(address);
  await expect(page.getByRole("heading", { name: "Checkout 2" })).toBeVisible();
  // Polled, since the new agent joins by itself and may do so after the page shows the saved team.
  await expect.poll(() => membership(wren)).toMatchObject({ membership: "join" });
  // The result of both edits: the name from this page, the goal that was chosen, "Design" and
  // "Review" from the other device, and Wren in Finch's place with the role `qa`.
  expect(await state("com.wyndlark.team")).toEqual({
    ...team,
    name: "Checkout 2",
    goal: "Ship it soon",
    roles: { [ann.userId]: "lead", [heron.userId]: "Design", [wren.userId]: "qa", [bo.userId]: "Review" },
  });
  expect(await membership(bo)).toMatchObject({ membership: "join" });
  // The room had the same name as the team, so it was renamed along with it.
  expect(await state("m.room.name")).toEqual({ name: "Checkout 2" });
  expect(await membership(finch)).toMatchObject({ membership: "leave", reason: "Removed from the team" });

  // A save that fails half-way makes its new agent once. The chat keeps the name and the description that it was given.
  const given = { "m.room.name": { name: "The yard" }, "m.room.topic": { topic: "All about the checkout" } };
  // From here on the room's name and topic differ from the team's. The saves that follow must
  // leave them alone, as the last line of this test checks.
  for (const [type, body] of Object.entries(given)) {
    await callApi(front.origin, `${roomPath(roomId)}/state/${type}/`, { method: "PUT", token: ann.accessToken, body });
  }
  await button("Edit").click();
  await button("Add a member").click();
  await page.getByLabel("Role, e.g. Review").last().fill("Docs");
  // Only the write of the team's record fails. The agent for the new member can be made before
  // that, so the second press of Save has to take that one and not make another.
  const undo = front.intercept(({ path, method }) =>
    method === "PUT" && path.includes("/state/com.wyndlark.team") ? { status: 500 } : undefined,
  );
  await button("Save").click();
  await expect(page.getByRole("alert")).toHaveText("The team wasn't saved. Try again.");
  undo();
  await button("Save").click();
  await expect(page.getByRole("heading", { name: "Connect your new agents" })).toBeVisible();
  // Leaves out Heron, Finch and Wren. Finch is still an agent of its owner, though no longer in
  // the team.
  const made = (await mine(front.origin, ann)).slice(3);
  expect(made).toHaveLength(1);
  const signin = await connect(String(made[0]?.user_id));
  const sheet = page.getByTestId("allow-computer-sheet");
  await sheet.getByRole("radio", { name: String(signin.number), exact: true }).check();
  await sheet.getByRole("button", { name: "Allow" }).click();
  await signin.running();
  await expect(page.getByText("Connected", { exact: true })).toBeVisible();
  await button("Done").click();
  // The lead, Heron, Wren, `bo` and the new agent, whose name is put together from the team's name
  // and its role: "Checkout 2 Docs".
  await expect(page.getByText("Members (5)")).toBeVisible();
  await expect(page.getByText("Checkout 2 Docs")).toBeVisible();
  for (const [type, content] of Object.entries(given)) expect(await state(type)).toEqual(content);
});

test("a second edit starts from the first, however late the sync is", async ({ front, person, agent, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const [heron, wren] = [await agent(ann, "Heron"), await agent(ann, "Wren")];
  const roles = { [ann.userId]: "lead", [heron.userId]: "build" };
  const team = { version: 1, shape: "build-qa", rules: 1, name: "Checkout", goal: "Ship it", roles };
  const roomId = await room([ann, heron], { name: "Checkout", create: { topic: "Ship it", ...record(team).create } });
  const state = (type: string) => read(front.origin, ann, `${roomPath(roomId)}/state/${type}/`);
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  await page.goto(`/agents/teams/${encodeURIComponent(roomId)}`);
  await expect(page.getByRole("heading", { name: "Checkout" })).toBeVisible();

  // Until `release()` at the end, the page learns nothing through its sync. What it shows after
  // each save therefore has to come from the save itself.
  const release = await holdSyncs(page, () => heron.say(roomId, "Anyone?"));
  await button("Edit").click();
  await page.getByLabel("Team name").fill("Checkout 2");
  await button("Change").click();
  await page.getByTestId(`agent-option-${wren.userId}`).click();
  await button("Save").click();
  await expect(page.getByRole("heading", { name: "Checkout 2" })).toBeVisible();
  // Asks the agent's own client, whose sync isn't the one held back.
  await expect.poll(() => wren.client.getRoom(roomId)?.getMyMembership()).toBe("join");
  await button("Edit").click();
  await expect(page.getByLabel("Team name")).toHaveValue("Checkout 2");
  // `insertText` adds to what is there, whereas `fill` would replace it. "Ship it" has 7
  // characters, and with 500 more the counter shows 507. The text isn't cut off at the limit; Save
  // is disabled instead.
  await page.getByLabel("Goal").focus();
  await page.keyboard.insertText("x".repeat(500));
  await expect(page.getByText("507 / 500")).toBeVisible();
  await expect(button("Save")).toBeDisabled();
  await page.getByLabel("Goal").fill("Ship it soon");
  await button("Save").click();
  await expect(page.getByText("Ship it soon")).toBeVisible();
  // The third edit touches only the name. If it started from what the page last synced, it would
  // bring back the old goal; the server's record below shows that it doesn't.
  await button("Edit").click();
  await page.getByLabel("Team name").fill("Checkout");
  await button("Save").click();
  await expect(page.getByRole("heading", { name: "Checkout", exact: true })).toBeVisible();
  expect(await state("com.wyndlark.team")).toMatchObject({ name: "Checkout", goal: "Ship it soon" });
  expect(await state("m.room.name")).toEqual({ name: "Checkout" });
  release();
});

test("a team's rules are read and written on pages of their own", async ({ front, person, peer, agent, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const [scout, bo] = [await agent(ann, "Scout"), await peer("bo")];
  const roles = { [ann.userId]: "lead", [scout.userId]: "build" };
  const team = { version: 1, shape: "build-qa", rules: 1, name: "Checkout", goal: "", roles };
  const roomId = await room([ann, scout], record(team));
  await page.goto(`/agents/teams/${encodeURIComponent(roomId)}?view=rules`);
  // Checks how the first two rules begin and that a blank line parts them, without tying the test
  // to their full wording.
  await expect(page.getByLabel("Team rules")).toHaveValue(/^1\. The main chat is .*\n\n2\. Reply in threads/);
  await page.getByTestId("button-settings-back").click();
  await page.getByRole("button", { name: /^Your team's own rules/ }).click();
  await page.getByRole("textbox").fill("1. Write tests\n- Ask first");
  // What is written outlives a window that is made narrow, and wide again.
  await page.setViewportSize({ width: 640, height: 800 });
  await expect(page.getByTestId("icon-nav-chats")).toBeHidden();
  await page.setViewportSize({ width: 1280, height: 800 });
  await expect(page.getByTestId("icon-nav-chats")).toBeVisible();
  // A server that is busy for a moment holds nothing up.
  let isBusy = true;
  const busy = { status: 429, body: { errcode: "M_LIMIT_EXCEEDED", retry_after_ms: 200 } };
  const undo = front.intercept(({ method, path }) => {
    // Decided before the flag is cleared, so exactly one write is refused. The next try passes,
    // after the 200 ms that the answer asks for, and the test presses Save only once.
    const isRefused = isBusy && method === "PUT" && path.includes("com.wyndlark.room_rules");
    if (isRefused) isBusy = false;
    return isRefused ? busy : undefined;
  });
  await page.getByRole("button", { name: "Save" }).click();
  // The summary drops the number and the dash and joins the lines with a dot. What is stored,
  // checked below, is the text as it was typed.
  await expect(page.getByText("Write tests · Ask first")).toBeVisible();
  undo();
  expect(await read(front.origin, ann, `${roomPath(roomId)}/state/com.wyndlark.room_rules/`)).toMatchObject({
    text: "1. Write tests\n- Ask first",
  });

  // In this room `bo` is the lead and `ann` only has the role `qa`. Opening the address of the
  // edit page directly must not get her past that.
  const foreign = await room(
    [bo, ann],
    record({ ...team, roles: { ...roles, [bo.userId]: "lead", [ann.userId]: "qa" } }),
  );
  await page.goto(`/agents/teams/${encodeURIComponent(foreign)}/edit`);
  await expect(page.getByText("Only the team's Lead can edit it")).toBeVisible();
  // An ID in the right form without a team, and a name that JavaScript objects inherit: a plain
  // lookup by key could find something for the second.
  for (const none of ["!none:localhost", "constructor"]) {
    await page.goto(`/agents/teams/${encodeURIComponent(none)}`);
    await expect(page.getByText("Not one of your teams")).toBeVisible();
  }
});
