/*
 * Follows what the agents' screen shows while an agent is set up, runs and stops, while a team
 * waits for its user, and when the directory fails or is switched off. The tests change things
 * through the API or through running agents and then expect the open page to show it. Only the
 * case of the failing directory reloads, to tell what the app has kept from what it has just
 * fetched.
 */
import { cardOf, request } from "../cards/cards.ts";
import { callApi } from "../harness/accounts.ts";
import { DIRECTORY, makeAgent } from "../harness/directory.ts";
import { expect, signIn } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { allow, test } from "./steps.ts";

test("an agent shows by itself that it was signed in, runs, and has stopped", async ({ front, person, connect }) => {
  const ann = await person("ann");
  const { page } = ann;
  await page.getByTestId("icon-nav-agents").click();
  await expect(page.getByTestId("text-agents-empty")).toHaveText(
    "Connect the agents you run, like Claude Code or Codex.",
  );
  const { userId, roomId } = await makeAgent(front.origin, ann, "Scout");
  // The agent was made through the API, not by this page, so the view is left and opened again
  // before its tile is looked for.
  await page.getByTestId("icon-nav-chats").click();
  await page.getByTestId("icon-nav-agents").click();
  const tile = page.getByTestId(`agent-${userId}`);
  await expect(tile).toHaveAttribute("title", "Not signed in yet");
  // The name and the pill are separate elements without a space between them, so their texts run
  // together.
  await expect(tile).toContainText("ScoutSet up");

  await callApi(front.origin, `${roomPath(roomId)}/join`, { token: ann.accessToken });
  const signin = await connect(userId);
  await allow(front.origin, ann, signin);
  const scout = await signin.running();
  // Nothing on the page is clicked from here on. The longer timeouts leave room for the state to
  // arrive by itself.
  await expect(tile).toHaveAttribute("title", "Connected", { timeout: 20_000 });
  await expect(tile.getByTestId("pill-agent-set-up")).toBeHidden();
  await scout.goOffline();
  await expect(tile).toHaveAttribute("title", /^Offline · since \d/, { timeout: 40_000 });
  await expect(tile.getByTestId("dot-agent-connection")).toHaveAttribute("data-online", "false");
});

test("a team names those of its agents that wait for the user, and none that waits for somebody else", async ({
  person,
  agent,
  room,
  homeserver,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const [heron, finch] = await Promise.all([agent(ann, "Heron"), agent(ann, "Finch")]);
  // Maps user ids to roles. The pending mark in the first record makes the card ask to finish the
  // set-up instead of naming the members.
  const roles = { [ann.userId]: "lead", [heron.userId]: "build", [finch.userId]: "qa" };
  const team = { version: 1, shape: "build-qa", rules: 1, name: "Checkout", goal: "Ship it", roles };
  const record = { type: "com.wyndlark.team", state_key: "", content: { ...team, setup: "pending" } };
  const roomId = await room([ann, heron, finch], { create: { initial_state: [record] } });
  await page.getByTestId("icon-nav-agents").click();
  const card = page.getByTestId(`team-${roomId}`);
  await expect(card).toContainText("Ship it");
  await expect(card.getByTestId("text-team-members")).toHaveText("Finish setting up");

  const path = `${roomPath(roomId)}/state/com.wyndlark.team/`;
  // New state content replaces the old as a whole, so sending the team without the pending mark is
  // enough to clear it.
  await callApi(homeserver.url, path, { method: "PUT", token: ann.accessToken, body: team });
  await expect(card.getByTestId("text-team-members")).toHaveText(/^(Heron, Finch|Finch, Heron)$/);

  // Heron asks Finch, not the user, and must not be named. Finch's request comes after it, so the
  // text that is expected next is checked with both in the chat.
  await heron.send(roomId, cardOf(request("May I?", finch)));
  await finch.send(roomId, cardOf(request("May I?", ann)));
  await expect(card.getByTestId("text-needs-you")).toHaveText("Finch needs you");
  await heron.send(roomId, cardOf(request("May I?", ann)));
  // Finch comes first both by time of asking and by alphabet, so this doesn't settle which of the
  // two orders the card follows.
  await expect(card.getByTestId("text-needs-you")).toHaveText("Finch, Heron need you");
});

test("what is known of the agents outlasts a directory that doesn't answer", async ({ front, page, account }) => {
  const mine = `**${DIRECTORY}/mine`;
  // Set before signing in, so that the very first load of the list fails and there is nothing
  // older to show.
  await page.route(mine, (route) => route.abort());
  await signIn(page, account);
  await page.getByTestId("icon-nav-agents").click();
  await expect(page.getByText("Your agents didn't load")).toBeVisible();
  const { userId } = await makeAgent(front.origin, account, "Scout");
  await page.unroute(mine);
  await page.getByTestId("button-agents-retry").click();
  const tile = page.getByTestId(`agent-${userId}`);
  await expect(tile).toBeVisible();

  // Blocks the list again before the reload, so the tile can only come from what the app kept of
  // the successful load.
  await page.route(mine, (route) => route.abort());
  await page.reload();
  await expect(tile).toContainText("Scout");
});

test("a server without agents says so, and the rest of the app works", async ({
  anotherFront,
  newBrowser,
  account,
}) => {
  const { origin } = await anotherFront({ agents: false });
  // The page belongs to the other front, so signing in has to start from that front's address.
  const page = await (await newBrowser({ baseURL: origin })).newPage();
  await signIn(page, account);
  await page.getByTestId("icon-nav-agents").click();
  await expect(page.getByText("Agents aren't available here")).toBeVisible();
  await page.getByTestId("icon-nav-contacts").click();
  await expect(page.getByTestId("contacts-sidebar")).toBeVisible();
});
