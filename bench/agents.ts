/*
 * Measures what an account with many agents, several teams and one crowded room costs the app. The
 * data is made on the homeserver first; then a single page goes through three scenes in turn:
 * opening the agents' home, seeing one agent's status change, and opening the member list of the
 * crowd. Figures come from the log of requests that the front keeps and from counters of redrawn
 * elements in the page. Each scene waits for the page to settle before it counts, so that late
 * work from the previous step isn't charged to it.
 */
import type { Page } from "@playwright/test";
import { callHomeserver, type HomeserverAccess } from "../deployment/homeserver/callHomeserver.ts";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { type Account, callApi, makeAccount } from "../e2e/harness/accounts.ts";
import { DIRECTORY, type MadeAgent, makeAgent } from "../e2e/harness/directory.ts";
import { makeRoomOf, roomPath } from "../e2e/harness/room.ts";
import { expectChats, signIn } from "../e2e/harness/signIn.ts";
import { countRedrawn } from "./countRedrawn.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage, type Stage } from "./stage.ts";
import { timeFromClick } from "./timeFromClick.ts";

const AGENTS = 50;
const TEAMS = 10;
const STRANGERS = 200;
/**
 * Paces the preparation, and is also the bound for how many look-ups the app may have open
 * together.
 */
const AT_ONCE = 4;
const RUNS = 7;
const SETTLE_MS = 1000;

/**
 * With 50 agents this is the 51st among its siblings of the same element type, so it can't match
 * while only the first 50 are drawn.
 */
const LAST_TILE = `[data-testid="list-agents"] [data-testid^="agent-"]:nth-of-type(${AGENTS + 1})`;
const TILE = '[data-testid="list-agents"] [data-testid^="agent-"]';
const ROW = '[data-testid="chat-list"] [data-testid^="room-"]';

/** Somebody with many agents opens their home, sees one at work, and looks who is in a room full of strangers. */
export async function agents(bench: Bench): Promise<Figure[]> {
  const stage = await setStage(bench);
  const ann = await makeAccount(stage.homeserver.url);
  const made = await fewAtOnce(AGENTS, (index) => makeOwnAgent(stage, ann, `Runner ${index}`));
  // Neighbouring teams share agents: team 0 has agents 0 to 2, team 1 has 1 to 3, and team 9 has 9
  // to 11.
  await fewAtOnce(TEAMS, (index) => makeTeam(stage, ann, `Team ${index}`, made.slice(index, index + 3)));
  await makeCrowd(stage.homeserver, ann);

  const page = await (await stage.newBrowser()).newPage();
  await signIn(page, ann);
  await expectChats(page);
  // The app has heard of the agents by then.
  await untilQuiet(page, stage.app);
  // The order matters: `home` ends on the chat list, where `status` looks for its row, and `crowd`
  // comes last because it leaves that list and reloads the page.
  const figures = [...(await home(page, stage)), await status(page, stage, made), ...(await crowd(page, stage))];
  return figures.map((figure) => ({ ...figure, title: `agents: ${figure.title}` }));
}

/** The directory is held back at each visit, and finds nothing new when it answers. */
async function home(page: Page, { app }: Stage): Promise<Figure[]> {
  const times: number[] = [];
  const requests: number[] = [];
  const redrawn: number[] = [];
  // Eight visits for seven runs. The first is dropped from the requests and the redrawn tiles,
  // while the opening times keep it.
  for (let run = 0; run <= RUNS; run++) {
    const held = Promise.withResolvers<undefined>();
    // The directory's answer waits for `held`, so the tiles have to be painted from what the app
    // already has. Other requests pass.
    const release = app.intercept(({ path }) => (path === `${DIRECTORY}/mine` ? held.promise : undefined));
    const before = app.requests.length;
    const { clicked, painted } = await timeFromClick(page.getByTestId("icon-nav-agents"), LAST_TILE);
    times.push(painted - clicked);
    await page.waitForTimeout(SETTLE_MS);
    // Counting starts once the opening has settled and ends after the answer is let through, so
    // only redraws that follow the answer are counted.
    const countTiles = await countRedrawn(page, TILE);
    held.resolve(undefined);
    await page.waitForTimeout(SETTLE_MS);
    redrawn.push(await countTiles());
    // Syncs are left out because they go on whatever the page shows.
    requests.push(app.requests.slice(before).filter(({ path }) => !path.includes("/sync?")).length);
    release();
    // Back to the chats, or the next click would not open the home anew.
    await page.getByTestId("icon-nav-chats").click();
    await page.locator(ROW).first().waitFor();
  }
  return [
    { title: `the home of ${AGENTS} and ${TEAMS} teams opens`, app: times, unit: "ms", bound: 100 },
    { title: "asked of the server for it", app: requests.slice(1), unit: "requests", bound: 1 },
    { title: "drawn again when it answers", app: redrawn.slice(1), unit: "tiles", bound: 0 },
  ];
}

async function status(page: Page, { homeserver }: Stage, made: MadeAgent[]): Promise<Figure> {
  // One in sight.
  const shown = await page.locator(ROW).evaluateAll((rows) => rows.map((row) => row.getAttribute("data-testid")));
  // The first agent whose room has a row in the list, since a status in a room without one would
  // draw nothing to count.
  const { userId, roomId } = made.find((agent) => shown.includes(`room-${agent.roomId}`)) ?? { userId: "", roomId: "" };
  const row = page.getByTestId(`room-${roomId}`);
  const put = (path: string, body: object) =>
    callHomeserver(homeserver, `/_matrix/client/v3${path}`, { method: "PUT", as: userId, body });
  // Presence is set first and given time to arrive, so that its own redraws are over before the
  // rows are counted.
  await put(`/presence/${userId}/status`, { presence: "online" });
  await page.waitForTimeout(2 * SETTLE_MS);
  const countRows = await countRedrawn(page, ROW);
  const key = encodeURIComponent(userId);
  await put(`${roomPath(roomId)}/state/com.wyndlark.agent_status/${key}`, { state: "working" });
  await row.getByTestId("agent-status").waitFor();
  await page.waitForTimeout(SETTLE_MS);
  return { title: "drawn again when one says what it does", app: [await countRows()], unit: "rows", bound: 1 };
}

async function crowd(page: Page, { app }: Stage): Promise<Figure[]> {
  const lookUps = async () => {
    const before = app.requests.length;
    await page.getByText("Everybody").first().click();
    await page.getByTestId("button-toggle-settings").click();
    // `nth` counts from zero, so this waits for the 201st member: the 200 strangers and the user.
    await page.locator('[data-testid^="member-item-"]').nth(STRANGERS).waitFor();
    await untilQuiet(page, app);
    return app.requests.slice(before).filter(({ path }) => path.startsWith(`${DIRECTORY}/info`));
  };
  const first = await lookUps();
  // For each look-up, counts those under way at the moment it starts, itself included. The highest
  // overlap is always reached at some start, so checking the starts is enough. With starts at 0,
  // 10 and 20 and 15 ms each, the counts are 1, 2 and 2. A look-up without a duration counts as 0
  // ms long and so isn't counted.
  const atOnce = first.map(
    ({ startedAt }) =>
      first.filter((other) => other.startedAt <= startedAt && other.startedAt + (other.milliseconds ?? 0) > startedAt)
        .length,
  );
  await page.goto("/chats");
  // Drops what the page holds in memory, so the second count shows which answers weren't kept
  // beyond it.
  await page.reload();
  await expectChats(page);
  const again = await lookUps();
  const title = `${STRANGERS} strangers in a member list`;
  // One for each member, the user included.
  const members = STRANGERS + 1;
  return [
    { title: `${title}: look-ups`, app: [first.length], unit: "requests", bound: members },
    { title: `${title}: at the same time`, app: [Math.max(...atOnce)], unit: "requests", bound: AT_ONCE },
    { title: `${title}: after a reload`, app: [again.length], unit: "requests", bound: 0 },
  ];
}

async function untilQuiet(page: Page, { requests }: Stage["app"]): Promise<void> {
  // Waits at least once, as -1 is never a length. Any new request, a sync included, brings another
  // round: with 12 seen and 13 after the pause it waits again, and it ends when the number stays
  // the same.
  for (let seen = -1; seen !== requests.length; await page.waitForTimeout(SETTLE_MS)) seen = requests.length;
}

async function makeOwnAgent({ app, homeserver }: Stage, owner: Account, name: string): Promise<MadeAgent> {
  const agent = await makeAgent(app.origin, owner, name);
  await callApi(homeserver.url, `${roomPath(agent.roomId)}/join`, { token: owner.accessToken });
  return agent;
}

async function makeTeam({ homeserver }: Stage, lead: Account, name: string, members: MadeAgent[]): Promise<void> {
  const roles = Object.fromEntries([[lead.userId, "lead"], ...members.map(({ userId }) => [userId, "build"])]);
  const content = { version: 1, shape: "build-qa", rules: 1, name, goal: "Ship it", roles };
  const invite = members.map(({ userId }) => userId);
  const record = { type: "com.wyndlark.team", state_key: "", content };
  // Only the lead is in the room from the start; the agents are invited, and the team's record is
  // part of the room's first state.
  await makeRoomOf(homeserver.url, [lead], { name, create: { invite, initial_state: [record] } });
}

/** Nobody in it has a name that tells agents from people. */
async function makeCrowd(homeserver: HomeserverAccess, ann: Account): Promise<void> {
  const create = { preset: "public_chat" };
  const roomId = await makeRoomOf(homeserver.url, [ann], { name: "Everybody", encrypted: false, create });
  await fewAtOnce(STRANGERS, async (index) => {
    const username = `guest-${index}`;
    const body = { type: "m.login.application_service", username, inhibit_login: true };
    await callApi(homeserver.url, "/register", { token: homeserver.serviceToken, body });
    const join = `/_matrix/client/v3${roomPath(roomId)}/join`;
    await callHomeserver(homeserver, join, { method: "POST", as: userIdOf(username), body: {} });
  });
}

async function fewAtOnce<Result>(count: number, make: (index: number) => Promise<Result>): Promise<Result[]> {
  const results: Result[] = [];
  // One iterator shared by all the workers: each takes the next free index, so none is made twice.
  // Results are stored by index and keep their order whichever finishes first. If one fails the
  // whole call rejects, though the other workers go on with what is left.
  const indices = Array.from({ length: count }, (_, index) => index).values();
  const work = async () => {
    for (const index of indices) results[index] = await make(index);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, work));
  return results;
}
