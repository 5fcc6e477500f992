/*
 * Follows an agent from the form, through the sign-in card and the sheet that allows a computer,
 * to a chat with the running agent, and then breaks that path at several points. `connect` plays
 * the computer's side: it gives the number that the owner has to pick on the page, and `running()`
 * is awaited once that is allowed. `mine` asks the directory directly, so that what the screen
 * claims can be compared with what exists. Faults are put in before the press that they should hit
 * and taken away before the next try.
 */
import { callApi } from "../harness/accounts.ts";
import { DIRECTORY } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { mine, test } from "./steps.ts";

const PHOTO = {
  name: "face.png",
  mimeType: "image/png",
  buffer: Buffer.from(
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
    "base64",
  ),
};

// Runs the whole path twice. The phone has its navigation at the bottom, under another test ID,
// and the title's ending keeps the two tests apart.
for (const phone of [false, true]) {
  test(`from a name to a chat with a running agent${phone ? ", on a phone" : ""}`, async ({
    front,
    person,
    connect,
  }) => {
    const ann = await person("ann", { phone });
    const { page } = ann;
    const name = `Scout of ${ann.username}`;
    // Works out the username that the form should propose: a name such as "Scout of ann7" gives
    // `scout-of-ann7`. This short rule is enough for names of plain letters, digits and spaces.
    const username = name.toLowerCase().replaceAll(" ", "-");
    await page.getByTestId(phone ? "bottom-nav-agents" : "icon-nav-agents").click();
    await page.getByTestId("button-add-agent").click();
    await expect(page.getByTestId("input-agent-name")).toBeFocused();
    // Twelve times 1024 × 1024 bytes, which the message shows as 12.0 MB. Name and type are those
    // of the good photo, so the size alone is the reason for the refusal.
    await page.getByTestId("input-agent-photo").setInputFiles({ ...PHOTO, buffer: Buffer.alloc(12 * 1024 * 1024) });
    await expect(page.getByRole("alert")).toHaveText("That photo is 12.0 MB. Choose one under 10 MB.");
    await page.getByTestId("input-agent-photo").setInputFiles(PHOTO);
    // A photo that is accepted also has to clear the complaint about the one before.
    await expect(page.getByRole("alert")).toBeHidden();
    await page.getByTestId("input-agent-name").fill(name);
    await page.getByTestId("input-agent-about").fill("Reviews changes");
    await expect(page.getByTestId("text-new-agent-username")).toContainText(`@${username} ·`);

    // Half-filled, it waits for the user's return.
    await page.goBack();
    await page.getByTestId("button-add-agent").click();
    await expect(page.getByTestId("input-agent-about")).toHaveValue("Reviews changes");
    await expect(page.getByRole("button", { name: "Change photo" })).toBeVisible();
    // Unlike the browser's own way back, the page's back button asks before it leaves a
    // half-filled form. "Keep editing" has to return to the same form, which is then sent as it
    // is.
    await page.getByTestId("button-settings-back").click();
    await page.getByRole("button", { name: "Keep editing" }).click();
    await page.getByTestId("button-create-agent").click();

    const card = page.getByTestId("card-sign-in");
    await expect(card).toContainText(`Run: wyndlark-cli-dev connect @${username} (it works out`);
    const [agent] = await mine(front.origin, ann);
    // The agent exists as soon as the form is sent, but stays signed out until a computer has been
    // allowed.
    expect(agent).toMatchObject({ user_id: `@${username}:localhost`, about: "Reviews changes", signed_in: false });
    const signin = await connect(`@${username}`, "Ann's laptop");
    const sheet = page.getByTestId("allow-computer-sheet");
    await expect(sheet).toContainText(`${name}@${username}`);
    // Anybody can ask, in words of their own.
    await expect(sheet).not.toContainText("Ann's laptop");
    // Nothing is chosen beforehand: the owner has to pick the number that the computer shows
    // before Allow can be pressed.
    await expect(sheet.getByRole("button", { name: "Allow" })).toBeDisabled();
    await sheet.getByRole("radio", { name: String(signin.number) }).check();
    await sheet.getByRole("button", { name: "Allow" }).click();
    await expect(sheet).toBeHidden();
    await expect(card).toBeHidden();
    await signin.running();
    await expect(page.getByTestId("pill-agent-status")).toHaveText("Connected");
    // The computer's own name, which the sheet held back, may appear now that the owner has
    // allowed it.
    await expect(page.getByText("Ann's laptop")).toBeVisible();
    await expect(page.getByTestId("pill-agent-backup")).toBeVisible();
    await page.getByTestId("button-message-agent").click();
    await expect(page.getByTestId("chat-title")).toHaveText(name);
  });
}

test("an agent can always ask its owner, whatever became of their chat", async ({ front, person, connect }) => {
  const ann = await person("ann");
  const { page } = ann;
  const sheet = page.getByTestId("allow-computer-sheet");
  const allow = async (number: number) => {
    // Names match by part unless `exact` is set, so 1 would also find 12.
    await sheet.getByRole("radio", { name: String(number), exact: true }).check();
    await sheet.getByRole("button", { name: "Allow" }).click();
    await expect(sheet).toBeHidden();
  };
  // Fails each call to join while the agent is made, so its owner isn't in the chat. The `\b`
  // keeps paths such as `/joined_members` out of it. The sign-in card has to appear all the same.
  const undo = front.intercept(({ path }) => (/\/join\b/.test(path) ? { status: 502 } : undefined));
  await page.goto("/agents/new");
  await page.getByTestId("input-agent-name").fill("Scout");
  await page.getByTestId("button-create-agent").click();
  await expect(page.getByTestId("card-sign-in")).toBeVisible();
  undo();
  const [made] = await mine(front.origin, ann);
  const agentId = String(made?.user_id);
  const first = await connect(agentId);
  await allow(first.number);
  const scout = await first.running();

  // Whoever has left the chat can still move the agent.
  await callApi(front.origin, `${roomPath(scout.chatId)}/leave`, { token: ann.accessToken });
  const second = await connect(agentId, "Laptop");
  // The sheet has to come up again for the same agent, although its owner has left the chat by
  // now.
  await allow(second.number);
});

test("a name that the server refuses is kept, with the server's reason", async ({ front, person }) => {
  const ann = await person("ann");
  const { page } = ann;
  await page.goto("/agents/new");
  await page.getByTestId("input-agent-name").fill("Scout");
  // This body is answered in the server's place. The page should show its `error` text word for
  // word.
  const refusal = { status: 400, body: { errcode: "M_LIMIT", error: "You have enough agents." } };
  const undo = front.intercept(({ path }) => (path === `${DIRECTORY}/create` ? refusal : undefined));
  await page.getByTestId("input-agent-name").press("Enter");
  await expect(page.getByTestId("text-add-agent-error")).toHaveText("You have enough agents.");
  undo();
  // After the refusal the form still holds the name, so leaving asks first. Once discarded, the
  // next form has to start empty.
  await page.getByTestId("button-settings-back").click();
  await page.getByTestId("button-discard-new-agent").click();
  await page.getByTestId("button-add-agent").click();
  await expect(page.getByTestId("input-agent-name")).toHaveValue("");

  // Whoever doesn't wait for the end isn't offered to make the same agent again.
  const undoDelay = front.intercept(({ path }) => (path === `${DIRECTORY}/create` ? { delayMs: 1000 } : undefined));
  await page.getByTestId("input-agent-name").fill("Ranger");
  await page.getByTestId("button-create-agent").click();
  // Leaves within the second by which the answer is delayed. No question comes up this time, and
  // the next form is empty, because "Ranger" is already on its way.
  await page.getByTestId("button-settings-back").click();
  await page.getByTestId("button-add-agent").click();
  await expect(page.getByTestId("input-agent-name")).toHaveValue("");
  // Polls, since the agent turns up only after the delay. There is one, as "Scout" was refused.
  // The address is checked after that, to show that the late answer didn't pull the user away from
  // the new form.
  await expect.poll(() => mine(front.origin, ann)).toHaveLength(1);
  await expect(page).toHaveURL("/agents/new");
  undoDelay();
});

test("whoever loads the page anew while an agent is being made, and tries again, gets that agent", async ({
  front,
  person,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  await page.getByTestId("icon-nav-agents").click();
  // Two moments to break off: when the agent has just been created, and when its owner has just
  // joined the chat.
  for (const [name, lastCall] of [
    ["Scout", "**/create"],
    ["Ranger", "**/join/**"],
  ] as const) {
    await page.getByTestId("button-add-agent").click();
    await page.getByTestId("input-agent-name").fill(name);
    const { promise: isMade, resolve } = Promise.withResolvers<void>();
    // `route.fetch()` lets the server do its work, but the answer is never handed to the page,
    // which is left waiting. With `times: 1` the second try goes through untouched.
    await page.route(lastCall, async (route) => void (await route.fetch(), resolve()), { times: 1 });
    await page.getByTestId("button-create-agent").click();
    // Without this wait the reload could come before the server has acted, and the second press
    // would simply be the first creation.
    await isMade;
    await page.reload();

    await page.getByTestId("icon-nav-agents").click();
    await expect(page.getByTestId("list-agents").getByText(name, { exact: true })).toBeVisible();
    await page.getByTestId("button-add-agent").click();
    // The name outlives the reload, and pressing Create again has to lead to the agent that the
    // list already shows.
    await expect(page.getByTestId("input-agent-name")).toHaveValue(name);
    await page.getByTestId("button-create-agent").click();
    await expect(page.getByTestId("text-agent-name")).toHaveText(name);
    await page.getByTestId("icon-nav-agents").click();
  }
  // Two names and four presses of Create, but only two agents.
  expect(await mine(front.origin, ann)).toHaveLength(2);
});
