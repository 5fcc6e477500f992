/*
 * Journeys through awkward conditions: an answer that gets lost, state of the wrong type, a front
 * without the directory, a sign-out while a request is open, and a send that fails. They mostly
 * print what the page and the server show, after fixed waits, so their output has to be read; only
 * the first also holds expectations. Faults are put in with `front.intercept`, whose callback
 * looks at a request's path and method and returns `undefined` to leave it alone. The function
 * that it returns takes the fault away again, and has to be called before a step that should
 * succeed.
 */
import { callApi } from "../harness/accounts.ts";
import { DIRECTORY, makeAgent } from "../harness/directory.ts";
import { expect, signIn, signOut } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { BACKUP_KEY, SIGNING_KEYS } from "../harness/agentKeys.ts";
import { mine, test } from "./steps.ts";

const button = (page: any, name: string) => page.getByRole("button", { name, exact: true });

/**
 * Stops one step short of creation: the two presses of Next only move through the form, and the
 * caller makes the third press itself. That gives it the chance to install an intercept first.
 */
async function plan(page: any, name: string) {
  await page.goto("/agents/teams/new");
  await page.getByLabel("Goal").fill("Share recipes");
  await page.getByLabel("Team name").fill(name);
  await button(page, "Next").click();
  await button(page, "Next").click();
}

test("lost answers", async ({ person, front }) => {
  const ann = await person("ann");
  const { page } = ann;
  await plan(page, "Recipes");
  let lost = 0;
  // The counter stands last in the condition, so only creations raise it. The first one sees 0 and
  // is lost; a second sees 1 and passes, so a printed count of 2 means that creation was tried
  // twice.
  const undo = front.intercept(({ path, method }) => {
    if (method === "POST" && path === `${DIRECTORY}/create` && lost++ === 0) return "lose";
    return undefined;
  });
  await button(page, "Next").click();
  await page.waitForTimeout(6000);
  console.log("alert", lost, await page.getByRole("alert").allInnerTexts());
  undo();
  console.log("after first", (await mine(front.origin, ann)).map((a) => a.user_id));
  // Two outcomes are accepted. If the app got over the lost answer by itself, the heading is
  // already there and the journey ends after printing the teams. What follows needs the form to be
  // still open for another press of Next.
  if (await page.getByRole("heading", { name: "Connect your agents" }).isVisible()) { await page.goto("/agents"); await page.waitForTimeout(1500); console.log("teams", await page.locator('[data-testid^="team-"]').allInnerTexts()); return; }
  let rooms = 0;
  // The same trick, one stage later: only the first `/createRoom` is lost. This time an alert has
  // to show, and one more press of Next after `undo2` has to finish the team.
  const undo2 = front.intercept(({ path, method }) => (method === "POST" && path.endsWith("/createRoom") && rooms++ === 0 ? "lose" : undefined));
  await button(page, "Next").click();
  await page.waitForTimeout(3000);
  await expect(page.getByRole("alert")).toBeVisible();
  undo2();
  await button(page, "Next").click();
  await expect(page.getByRole("heading", { name: "Connect your agents" })).toBeVisible();
  // One name too many in this list would mean that a repeated press made an agent again instead of
  // using the one already made.
  console.log("agents", (await mine(front.origin, ann)).map((a) => a.user_id));
  await page.goto("/agents");
  await page.waitForTimeout(1500);
  console.log("teams", await page.locator('[data-testid^="team-"]').allInnerTexts());
});

test("hostile member picture", async ({ person, peer, room, homeserver }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const errors: string[] = [];
  // The browser logs a line of its own for each request that fails. Those are left out, so that
  // `errors` keeps exceptions and what the page's code reported.
  ann.page.on("pageerror", (e) => errors.push(String(e))); ann.page.on("console", (m) => m.type() === "error" && !m.text().includes("Failed to load res") && errors.push(m.text().slice(0, 300)));
  const roles = { [ann.userId]: "lead", [mal.userId]: "build" };
  const team = { version: 1, shape: "build-qa", rules: 1, name: "Theirs", goal: "Ship it", roles };
  // The team's record is part of the room's initial state, so the room counts as a team's from the
  // start, with `ann` as its lead.
  const roomId = await room([mal, ann], { create: { initial_state: [{ type: "com.wyndlark.team", state_key: "", content: team }] } });
  // A number stands where a picture's address should be a string. The server may refuse such
  // content; that is caught and printed, and the journey goes on to look at the page either way.
  for (const content of [{ membership: "join", avatar_url: 7 }]) {
    try {
      await callApi(homeserver.url, `${roomPath(roomId)}/state/m.room.member/${encodeURIComponent(mal.userId)}`, { method: "PUT", token: mal.accessToken, body: content });
    } catch (error) { console.log("refused", String(error)); }
  }
  try {
    // The path ends in a slash because the state key of a room's avatar is empty.
    await callApi(homeserver.url, `${roomPath(roomId)}/state/m.room.avatar/`, { method: "PUT", token: mal.accessToken, body: { url: 7 } });
  } catch (error) { console.log("refused", String(error)); }
  await ann.page.waitForTimeout(1000);
  await ann.page.getByTestId("icon-nav-agents").click();
  await ann.page.waitForTimeout(1500);
  console.log("home", (await ann.page.locator("body").innerText()).slice(0, 300), errors.slice(0, 3));
  await ann.page.goto(`/agents/teams/${encodeURIComponent(roomId)}`);
  await ann.page.waitForTimeout(5000);
  console.log("team page", (await ann.page.locator("body").innerText()).slice(0, 300), errors.slice(0, 5));
});

test("no directory", async ({ anotherFront, newBrowser, account, peer, room }) => {
  const { origin, requests } = await anotherFront({ agents: false });
  const page = await (await newBrowser({ baseURL: origin })).newPage();
  const lines: string[] = [];
  page.on("pageerror", (e) => lines.push(`PAGE ${e}`));
  page.on("console", (m) => m.type() === "error" && lines.push(m.text().slice(0, 160)));
  await signIn(page, account);
  const bot = await peer("claude-bot");
  await room([bot, account as never], { direct: true });
  // Shortens each directory call to the step's first 11 characters, without the prefix and its
  // slash: `signin/request` becomes `signin/requ`. It is a function because `requests` keeps
  // growing, so each use gives the calls up to that moment.
  const count = () => requests.filter(({ path }) => path.startsWith(DIRECTORY)).map(({ path }) => path.slice(DIRECTORY.length + 1, DIRECTORY.length + 12));
  // Some tabs come up more than once, so the printed list shows whether coming back to a page asks
  // the absent directory again.
  for (const tab of ["agents", "contacts", "chats", "agents", "chats", "settings", "chats"]) { await page.getByTestId(`icon-nav-${tab}`).click(); await page.waitForTimeout(1000); if (tab === "settings") await page.keyboard.press("Escape"); }
  console.log("asked", count());
  await page.goto("/agents/new"); await page.waitForTimeout(1500);
  console.log("new", (await page.locator("main").innerText()).slice(0, 200));
  await plan(page, "Recipes"); await button(page, "Next").click(); await page.waitForTimeout(1500);
  console.log("alert", await page.getByRole("alert").allInnerTexts());
  await page.goto(`/agents/${encodeURIComponent(bot.userId)}`); await page.waitForTimeout(2500);
  console.log("agent", (await page.locator("main").innerText()).slice(0, 200));
  // Remembers how many calls there were, so that `slice(before)` leaves those made while the page
  // stood idle. With 3 before and 5 after, the last two are printed.
  const before = count().length; await page.waitForTimeout(20_000);
  console.log("asked in 20 s", count().slice(before), "all", count().length, lines);
});

test("sign out in the middle", async ({ person, front, newBrowser, account }) => {
  const ann = await person("ann");
  const { page } = ann;
  await makeAgent(front.origin, ann, "Scout");
  const lines: string[] = [];
  page.on("pageerror", (e) => lines.push(`PAGE ${e}`));
  const held = Promise.withResolvers<undefined>();
  // The callback returns a promise here, so the answer to `mine` stays open until the test
  // resolves it. It resolves to `undefined`, which then lets the request through as usual.
  const undo = front.intercept(({ path }) => (path === `${DIRECTORY}/mine` ? held.promise : undefined));
  await page.getByTestId("icon-nav-agents").click();
  await page.waitForTimeout(500);
  await signOut(page);
  await page.waitForTimeout(500);
  // The order matters: the list is asked for, its owner signs out, and only now is the request let
  // go. Whatever it brings belongs to somebody who is no longer signed in, just before another
  // account signs in on the same page.
  held.resolve(undefined);
  undo();
  await signIn(page, account);
  await page.goto("/agents");
  await page.waitForTimeout(1500);
  // Prints both user IDs beside the page's text and the names of the stored keys about agents, so
  // that anything left over from the first user can be told apart.
  await page.waitForTimeout(3000); console.log("next user", ann.userId, account.userId, (await page.getByTestId("agents-page").innerText()), lines, await page.evaluate(() => Object.keys(localStorage).filter((k) => k.includes("agent"))));
});

test("hand-back over a bad line", async ({ person, agent, front }) => {
  const ann = await person("ann");
  const scout = await agent(ann, "Scout");
  const { chatId } = scout;
  await ann.page.waitForTimeout(2000);
  const lines: string[] = [];
  ann.page.on("console", (m) => m.text().includes("[Agents]") && lines.push(m.text()));
  let cut = 0;
  // Only the first event sent with PUT fails, with a 502. The counter goes on for later sends, so
  // `cut` also tells how many there were in the whole wait.
  const undo = front.intercept(({ path, method }) => (method === "PUT" && path.includes("/send/") && cut++ === 0 ? { status: 502 } : undefined));
  await scout.send(chatId, {}, `${SIGNING_KEYS}_request`);
  await ann.page.waitForTimeout(45_000);
  undo();
  // Keeps what `ann` sent and drops the agent's own request, which is in the same chat and has a
  // type with the same prefix.
  console.log(cut, lines, (await scout.events(chatId)).filter(({ type, sender }) => type.startsWith("com.wyndlark") && sender === ann.userId));
  void BACKUP_KEY;
});
