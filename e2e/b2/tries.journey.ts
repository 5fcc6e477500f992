/*
 * Drives the team creation pages in a browser through three journeys: one account finishing the
 * same team on two devices, a homeserver that stops and starts again in the middle of the setup,
 * and a round of screenshots. The agents are scripted, and in the second journey they sign in
 * through the directory with their owner's approval. Much of the outcome is printed for a person
 * to read, while the expect calls guard the steps that the rest of a journey builds on. The second
 * journey runs on `own`, because it stops its homeserver.
 */
import { test as own } from "../harness/ownHomeserver.ts";
import { callApi } from "../harness/accounts.ts";
import { askToSignIn } from "../harness/agentSignin.ts";
import { DIRECTORY, callDirectory, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { ScriptedAgent } from "../harness/scriptedAgent.ts";
import { SIGNING_KEYS } from "../harness/agentKeys.ts";
import { mine, test } from "../agents/steps.ts";

/**
 * Playwright matches accessible names by substring and ignores case unless told otherwise, so
 * without `exact` a short name like "Next" could also hit a longer label.
 */
const button = (page: any, name: string) => page.getByRole("button", { name, exact: true });
const next = (page: any) => button(page, "Next").click();

/**
 * Fills in the first page and presses Next twice, leaving the suggested members as they are. It
 * stops short of the press that makes the agents, and "restart" relies on that to hook in its
 * intercept first.
 */
async function plan(page: any, name: string) {
  await page.goto("/agents/teams/new");
  await page.getByLabel("Goal").fill("Share recipes");
  await page.getByLabel("Team name").fill(name);
  await next(page);
  await next(page);
}

test("two devices", async ({ person, anotherDevice, agent }) => {
  const ann = await person("ann");
  const scout = await agent(ann, "Scout");
  const home = await anotherDevice(ann);
  const log: string[] = [];
  // Both pages push into the one array, so lines of the two devices are mixed in order of arrival
  // and don't say which device they came from.
  for (const p of [ann.page, home.page]) p.on("console", (m) => /\[(Agents|Teams|MyAgents)\]/.test(m.text()) && log.push(m.text().slice(0, 200)));
  // An empty event of the request type, sent by the agent. The pause gives ann's two open devices
  // time to answer, and the next line prints how many answers came from her account. The count is
  // not asserted.
  await scout.send(scout.chatId, {}, `${SIGNING_KEYS}_request`);
  await ann.page.waitForTimeout(6000);
  console.log("answers", (await scout.events(scout.chatId)).filter(({ type, sender }) => type === SIGNING_KEYS && sender === ann.userId).length, log);

  await ann.page.goto("/agents/teams/new");
  await ann.page.getByLabel("Goal").fill("Share recipes");
  await ann.page.getByLabel("Team name").fill("Recipes");
  await next(ann.page);
  // With QA gone a single "Choose an agent" button has to be left, since a Playwright click fails
  // when its locator matches two elements. Scout then fills that place as an agent that exists
  // already.
  await button(ann.page, "Remove QA").click();
  await ann.page.getByRole("tab", { name: "Select" }).click();
  await button(ann.page, "Choose an agent").click();
  await ann.page.getByTestId(`agent-option-${scout.userId}`).click();
  await next(ann.page);
  await next(ann.page);
  await expect(ann.page.getByText("Connected", { exact: true })).toBeVisible();
  // The room id is taken from the agent's own client, not from the page. That client has to know
  // the room by then, which is why "Connected" is awaited first.
  const roomId = scout.client.getRooms().find(({ name }) => name === "Recipes")?.roomId ?? "";
  // A Matrix room id can contain a colon, which becomes %3A here so that the id stays one query
  // value.
  await home.page.goto(`/agents/teams/new?team=${encodeURIComponent(roomId)}`);
  await expect(home.page.getByText("Connected", { exact: true })).toBeVisible();
  await next(home.page);
  await next(ann.page);
  // Both devices are brought to the last step before either presses, and the two presses then run
  // side by side. Their order isn't fixed, and whichever comes first, both pages must end in the
  // team's chat.
  await Promise.all([button(ann.page, "Start the team").click(), button(home.page, "Start the team").click()]);
  await expect(ann.page.getByTestId("chat-title")).toHaveText("Recipes");
  await expect(home.page.getByTestId("chat-title")).toHaveText("Recipes");
  await ann.page.waitForTimeout(2000);
  // Prints the warmup field of each message ann's account sent to the room, with undefined for a
  // message that has none. If both devices had posted their start, the list would show it as
  // repeated entries.
  console.log("warmups", (await scout.events(roomId)).filter(({ type, sender }) => type === "m.room.message" && sender === ann.userId).map(({ content }) => content["com.wyndlark.warmup"]), log);
});

own("restart", async ({ person, front, ownHomeserver }) => {
  const ann = await person("ann");
  const { page } = ann;
  const log: string[] = [];
  page.on("console", (m) => /\[(Agents|Teams|MyAgents)\]/.test(m.text()) && log.push(m.text().slice(0, 200)));
  await plan(page, "Recipes");
  // stops while the agents are being made
  const undo = front.intercept(async ({ path }) => { if (path === `${DIRECTORY}/create`) { undo(); setTimeout(() => void ownHomeserver.stop(), 300); } return undefined; });
  // This press leads to the create call that the intercept above waits for. On the first such call
  // it removes itself and stops the homeserver 300 ms later, so the server goes away during the
  // work and not before it. Returning undefined lets the request itself go through.
  await next(page);
  await expect(page.getByRole("alert")).toBeVisible({ timeout: 60_000 });
  console.log("alert", await page.getByRole("alert").innerText());
  await ownHomeserver.start();
  await next(page);
  await page.waitForTimeout(500);
  // `isVisible` answers at once without waiting, hence the fixed pauses around it. A round waits 2
  // s, presses Next and waits 3 s more, so five rounds take about 25 s. The loop ends early when
  // no alert is left, and the heading check below decides whether the retries worked.
  for (let i = 0; i < 5 && (await page.getByRole("alert").isVisible()); i++) { console.log("again", await page.getByRole("alert").innerText()); await page.waitForTimeout(2000); await next(page); await page.waitForTimeout(3000); }
  await expect(page.getByRole("heading", { name: "Connect your agents" })).toBeVisible();
  // Read after the retries, so an agent made twice would show up here as an extra id. The sign-in
  // loop below takes its ids from this list.
  const agents = await mine(front.origin, ann);
  console.log("agents", agents.map((a) => a.user_id));
  // The second outage comes while the page waits for agents to connect. Seven seconds give the
  // page time to react before its text is printed, and the setup command is read once the server
  // is back.
  await ownHomeserver.stop();
  await page.waitForTimeout(7000);
  console.log("down", (await page.locator("main").innerText()).slice(0, 300));
  await ownHomeserver.start();
  const shown = (await page.getByTestId("text-setup-command").innerText());
  console.log(shown);
  const running: ScriptedAgent[] = [];
  for (const { user_id } of agents) {
    if (String(user_id).endsWith("-2:localhost") === false && agents.length > 2) { /* maybe stray */ }
    // The order matters: the agent asks first, because ann's answer needs the id and number of
    // that very request, and the session is read after she has allowed it.
    const signin = await askToSignIn(front.origin, String(user_id), "Desk");
    await callDirectory(front.origin, "signin/answer", { request_id: signin.requestId, allow: true, number: signin.number }, ann);
    running.push(await ScriptedAgent.run(front.origin, await signin.session(), ownHomeserver.url));
  }
  // Both suggested members were kept in `plan`, so two "Connected" labels are expected, unlike the
  // single one in "two devices".
  await expect(page.getByText("Connected", { exact: true })).toHaveCount(2, { timeout: 60_000 });
  await next(page);
  await button(page, "Start the team").click();
  await expect(page.getByTestId("chat-title")).toHaveText("Recipes");
  console.log(log);
  for (const one of running) one.stop();
});

test("look", async ({ person, front, homeserver }) => {
  const ann = await person("ann");
  const made = [];
  for (const name of ["Scout", "A very long name for an agent that reviews the releases of the mobile client", "Ünï-测试助手"]) made.push(await makeAgent(front.origin, ann, name));
  // Ann leads, the agent at index 0 builds, and the later indexes are truthy and get "qa". Three
  // agents therefore become build, qa and qa.
  const roles = { [ann.userId]: "lead", ...Object.fromEntries(made.map(({ userId }, i) => [userId, i ? "qa" : "build"])) };
  // Two extremes for the layout: a short name with a long goal, and a long name without a blank to
  // wrap at, with an empty goal. An undefined `setup` spreads to nothing, so the first team's
  // content has no such key at all.
  for (const [name, goal, setup] of [["Checkout", "Ship the new checkout before the end of the quarter, without breaking refunds and gift cards for anybody who has them", undefined], ["Averyveryverylongteamnamewithoutanyblanksinitthatgoesonandon", "", "pending"]]) {
    const content = { version: 1, shape: "build-qa", rules: 1, name, goal, roles, ...(setup && { setup }) };
    // Passing the team state in `initial_state` makes it part of the room's creation, so no client
    // sees the room without it.
    await callApi(homeserver.url, "/createRoom", { token: ann.accessToken, body: { name, invite: made.map((m) => m.userId), initial_state: [{ type: "com.wyndlark.team", state_key: "", content }] } });
  }
  // `as const` keeps each entry a tuple, so `size` and `dark` have their own types instead of a
  // union of all three. The wide window is taken in light and the phone in dark, which makes two
  // looks and not four.
  for (const [look, size, dark] of [["wide", { width: 1280, height: 800 }, false], ["phone", { width: 390, height: 844 }, true]] as const) {
    await ann.page.setViewportSize(size);
    await ann.page.emulateMedia({ colorScheme: dark ? "dark" : "light" });
    await ann.page.goto("/agents");
    await ann.page.waitForTimeout(2500);
    await ann.page.screenshot({ path: `/tmp/j/B2/pics/home-${look}.png` });
    await ann.page.goto("/agents/teams/new");
    await ann.page.getByLabel("Goal").fill("Share recipes");
    await ann.page.getByLabel("Team name").fill("Recipe app");
    await ann.page.screenshot({ path: `/tmp/j/B2/pics/goal-${look}.png` });
    await next(ann.page);
    await button(ann.page, "Add a member").click();
    await ann.page.waitForTimeout(1000);
    await ann.page.screenshot({ path: `/tmp/j/B2/pics/members-${look}.png` });
    // The extra member was added just for the picture. It is taken out again so that the journey
    // goes on to the rules with the suggested team.
    await ann.page.getByRole("button", { name: "Remove this member" }).click();
    await next(ann.page);
    await ann.page.waitForTimeout(300);
    await ann.page.screenshot({ path: `/tmp/j/B2/pics/rules-${look}.png` });
  }
});
