/*
 * Measures one busy encrypted room in four situations: with the server held back, opened again,
 * left alone, and receiving news. A peer fills the room, and the page opens it once and settles
 * before anything is measured. Most figures come from the front's request log, read through a
 * function that remembers how far it was read. The situations share the page and that log, so they
 * run strictly one after another.
 */
import type { Page } from "@playwright/test";
import type { LoggedRequest } from "../deployment/front/requestLog.ts";
import type { Front } from "../deployment/front/startFront.ts";
import { reply, startGoal } from "../e2e/goals/steps.ts";
import { makeAccount } from "../e2e/harness/accounts.ts";
import { longestTask } from "../e2e/harness/longestTask.ts";
import { Peer } from "../e2e/harness/peer.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf } from "../e2e/harness/room.ts";
import { markRead } from "../e2e/timeline/timeline.ts";
import { changeTopic, startTopic } from "../e2e/topics/topics.ts";
import { countRedrawn } from "./countRedrawn.ts";
import { ROW } from "./openLongChat.ts";
import { amountsOf, type Figure } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";
import { timeFromClick } from "./timeFromClick.ts";

const TOPICS = 200;
const GOALS = 20;
/**
 * Counted from 1, so 119 replies follow the start of a goal.
 */
const REPLIES = 120;
const AT_ONCE = 6;
const RUNS = 3;
/** After the last goal was asked for; the next look at the list of threads comes later than that. */
const OPENING_MS = 1000;
const SETTLING_MS = 5000;
/** At least one look at the list of threads, which are a minute apart in the end. */
const QUIET_MS = 65_000;
const DRAWING_MS = 1000;
const NEWS_MS = 1500;
/**
 * How long a request to the homeserver is held back, and also the pause in which such delays run
 * out.
 */
const HELD_MS = 5000;
const PARTS = ".chat *";
/**
 * Matches once all 200 rows are there.
 */
const LAST_TOPIC = `[data-testid="topic-row"]:nth-of-type(${TOPICS})`;

/** An encrypted room full of topics and goals: what it costs to open it, to keep it open, and to hear news. */
export async function roomAtWork(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser, app } = await setStage(bench);
  const ann = await openFirstDevice(newBrowser, await makeAccount(homeserver.url));
  const { page } = ann;
  const bo = bench.started.adopt(await Peer.start(homeserver.url, "bo"), (peer) => peer.stop());
  const roomId = await makeRoomOf(homeserver.url, [ann, bo], { name: "Yard" });
  const { topics, goals } = await fill(bo, roomId);
  // Else the count of unread replies reads the threads, too.
  await markRead(homeserver.url, ann, roomId, await bo.say(roomId, "All is said"));

  const open = () => page.getByTestId(`room-${roomId}`).click();
  const log = watchRequests(app);
  await open();
  await untilSettled(page, log);
  // The elements are awaited in this order. The news comes last because it changes topics and
  // goals, while the figures before it are for a room in which nothing is new.
  return [
    await withoutServer(page, app, open),
    ...(await opening(page, log, goals, open)),
    ...(await staying(page, log)),
    ...(await hearing(page, log, bo, roomId, topics[0] ?? "", goals[0] ?? "")),
  ];
}

/**
 * The IDs are in the order in which the work finished, which may differ from the order of the
 * indexes. Callers may rely on what is in the lists, but not on the places.
 */
async function fill(bo: Peer, roomId: string): Promise<{ topics: string[]; goals: string[] }> {
  const topics: string[] = [];
  const goals: string[] = [];
  await inParallel(GOALS, async (index) => {
    const rootId = await startGoal(bo, roomId, { title: `Goal ${index}`, keeper: bo.userId });
    goals.push(rootId);
    for (let count = 1; count < REPLIES; count += 1) await reply(bo, roomId, rootId, { body: `Reply ${count}` });
  });
  await inParallel(TOPICS, async (index) => {
    const rootId = await startTopic(bo, roomId, `Topic ${index}`);
    topics.push(rootId);
    await changeTopic(bo, roomId, rootId, { status: "working" });
  });
  return { topics, goals };
}

/** A few at a time, as the homeserver takes them best. */
export async function inParallel(count: number, work: (index: number) => Promise<void>): Promise<void> {
  // All six workers draw from this one iterator, so each index is worked on once and a slow one
  // doesn't hold up the others. With fewer indexes than workers, the rest end at once.
  const left = Array.from({ length: count }, (_, index) => index).values();
  const workLeft = async () => {
    for (const index of left) await work(index);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, workLeft));
}

/** Gives what was asked since the last call that wasn't just a look; of the syncs all, since they take long. */
type Log = (look?: "look") => Record<"all" | "syncs" | "threadLists" | "threads", LoggedRequest[]>;

function watchRequests(app: Front): Log {
  // Starts at the present end of the log: what was asked earlier is left out.
  let seen = app.requests.length;
  // With 100 requests seen and 112 logged, a look gives the last 12 and leaves them for the next
  // call. A plain call gives the same 12 and moves on to 112.
  return (look) => {
    const requests = app.requests.slice(seen).filter(({ path }) => path.startsWith("/_matrix/"));
    if (!look) seen = app.requests.length;
    // Syncs are kept out, or the constant asking for news would stop the room from ever counting
    // as settled.
    const all = requests.filter(({ path }) => !path.includes("/sync?"));
    return {
      all,
      syncs: app.requests.filter(({ path }) => path.includes("/sync?")),
      threadLists: all.filter(({ path }) => path.includes("/threads?")),
      threads: all.filter(({ path }) => path.includes("/m.thread?")),
    };
  };
}

/** Until nothing is asked for any more but the list of threads. A chat may fill up with older messages for a while. */
async function untilSettled(page: Page, log: Log): Promise<void> {
  do await page.waitForTimeout(SETTLING_MS);
  while (log().all.some(({ path }) => !path.includes("/threads?")));
}

/**
 * Further pages carry a "from" token, so counting first pages counts passes: a list read in three
 * pages is one pass.
 */
const isFirstPage = ({ path }: LoggedRequest): boolean => !path.includes("from=");
/**
 * A request without an answer ends at infinity, and so drops out where the ends are compared with
 * a moment.
 */
const endOf = ({ startedAt, milliseconds = Infinity }: LoggedRequest): number => startedAt + milliseconds;
/**
 * The ID stands encoded in the path: "/relations/%24abc/m.thread" gives "$abc".
 */
const rootOf = ({ path }: LoggedRequest): string => decodeURIComponent(/relations\/([^/]+)/.exec(path)?.[1] ?? "");

async function opening(page: Page, log: Log, goals: string[], open: () => Promise<void>): Promise<Figure[]> {
  const browser = page.context().browser();
  if (!browser) throw new Error("The page's browser can't be traced");
  const runs: { passes: number; topics: number; goals: number; blocked: number }[] = [];
  while (runs.length < RUNS) {
    await page.goto("/chats");
    await page.locator('[data-testid="chat-list"][aria-busy="false"]').waitFor();
    await page.waitForTimeout(NEWS_MS);
    // Discards what the start of the app asked for, so that the count begins with the opening of
    // the room.
    let asked = log();
    await open();
    await page.locator(ROW).last().waitFor();
    // From here on it is the reading alone: drawing a full chat has figures of its own.
    await page.waitForTimeout(DRAWING_MS);
    const blocked = await longestTask(browser, page, async () => {
      // Just looks, so that the plain call at the end still gets everything since the room was
      // opened. Different roots are counted, as asking twice about one goal mustn't stand for two.
      const goalsAsked = () => log("look").all.filter(({ path }) => path.includes("/m.replace?"));
      while (new Set(goalsAsked().map(rootOf)).size < GOALS) await page.waitForTimeout(50);
      await page.waitForTimeout(OPENING_MS);
      // Closes the count after the extra second, which lets reads that follow from the answers
      // come in.
      asked = log();
    });
    const { threadLists, threads } = asked;
    // One entry for each thread read from its start, however many pages it took. Roots that aren't
    // among the goals count as topics.
    const reads = threads.filter(isFirstPage).map(rootOf);
    runs.push({
      passes: threadLists.filter(isFirstPage).length,
      topics: reads.filter((rootId) => !goals.includes(rootId)).length,
      goals: reads.filter((rootId) => goals.includes(rootId)).length,
      blocked,
    });
  }
  const figure = amountsOf(`${TOPICS} topics and ${GOALS} goals, nothing new:`, runs);
  return [
    figure("passes through the list of threads", (run) => run.passes, "passes", 1),
    figure("threads of topics read", (run) => run.topics, "threads", 0),
    figure("threads of goals read", (run) => run.goals, "threads", 0),
    figure("asking about them blocks the page for", (run) => run.blocked, "ms", 50),
  ];
}

async function staying(page: Page, log: Log): Promise<Figure[]> {
  // Besides waiting, this moves the log on, so that the quiet time starts with nothing left over.
  await untilSettled(page, log);
  const redrawn = await countRedrawn(page, PARTS);
  await page.waitForTimeout(QUIET_MS);
  const { threadLists, threads, all } = log();
  // Without a look there would be nothing to divide by, and zeros in the other figures would prove
  // nothing.
  if (threadLists.length === 0) throw new Error("The threads were never listed again");
  const title = "The same chat, open and quiet:";
  // Two looks and nothing else give 1; two more requests beside them would give 2.
  return [
    { title: `${title} asked for each look`, app: [all.length / threadLists.length], unit: "requests", bound: 1 },
    { title: `${title} threads read`, app: [threads.length], unit: "threads", bound: 0 },
    { title: `${title} drawn again`, app: [await redrawn()], unit: "parts", bound: 0 },
  ];
}

/** The topics from the device, before the server has answered anything. */
async function withoutServer(page: Page, app: Front, open: () => Promise<void>): Promise<Figure> {
  const times: number[] = [];
  while (times.length < RUNS) {
    // Holds back the homeserver's paths alone, so the app itself still loads at full speed.
    const release = app.intercept(({ path }) => (path.startsWith("/_matrix/") ? { delayMs: HELD_MS } : undefined));
    await page.goto("/chats");
    await open();
    await page.locator(ROW).last().waitFor();
    await page.waitForTimeout(DRAWING_MS);
    // The hold is longer than the pause for drawing, which leaves time to click before the first
    // answer.
    const { clicked, painted } = await timeFromClick(page.getByTestId("topic-summary"), LAST_TOPIC);
    times.push(painted - clicked);
    release();
    await page.getByTestId("button-topics-close").click();
    // Delays that began before the release run out here, and don't reach into the next run.
    await page.waitForTimeout(HELD_MS);
  }
  return {
    title: `${TOPICS} topics after a reload, the server held back: click to painted`,
    app: times,
    unit: "ms",
    bound: 100,
  };
}

/** Changes of a topic while the topics are listed, and messages in a goal. */
async function hearing(page: Page, log: Log, bo: Peer, roomId: string, topic: string, goal: string): Promise<Figure[]> {
  await page.getByTestId("topic-summary").click();
  await page.locator(LAST_TOPIC).waitFor();
  const asked: number[] = [];
  const times: number[] = [];
  const others: number[] = [];
  // One round more than there are runs, because round 0 isn't counted.
  for (let run = 0; run <= RUNS; run += 1) {
    const note = `Look ${run}`;
    log();
    const redrawn = await countRedrawn(page, '[data-testid="topic-row"], [data-testid="message-bubble"]');
    // Not awaited yet: the page has to be watching before the change is sent, or the note could
    // appear unseen. The words differ in each round, so an earlier note doesn't match.
    const shown = page.evaluate(async (words) => {
      const isShown = () => document.querySelector('[data-testid="topics-panel"]')?.textContent.includes(words);
      while (!isShown()) await new Promise(requestAnimationFrame);
      return Date.now();
    }, note);
    await changeTopic(bo, roomId, topic, { status: "working", note });
    const shownAt = await shown;
    // The last sync that ended before the row showed is taken as the one that brought the change.
    // With ends at 900 and 1400, one sync still open and the row shown at 1460, that is 1400, and
    // the time is 60 ms.
    const synced = Math.max(
      ...log("look")
        .syncs.map(endOf)
        .filter((end) => end < shownAt),
    );
    await page.waitForTimeout(NEWS_MS);
    // At first the thread is read as a whole.
    if (run === 0) continue;
    asked.push(log().threads.length);
    times.push(shownAt - synced);
    // The changed row itself has to be drawn again, so one is taken off.
    others.push((await redrawn()) - 1);
  }
  // Replies in a goal add to the requests alone: that figure gets six values, the other two get
  // three.
  for (let run = 0; run < RUNS; run += 1) {
    log();
    await reply(bo, roomId, goal, { body: `Reply ${run}` });
    await page.waitForTimeout(NEWS_MS);
    asked.push(log().threads.length);
  }
  const title = "The same chat, a new reply in a thread that was read:";
  return [
    { title: `${title} asked for it`, app: asked, unit: "requests", bound: 1 },
    { title: `${title} from the sync to the row`, app: times, unit: "ms", bound: 150 },
    { title: `${title} other rows and messages drawn again`, app: others, unit: "parts", bound: 0 },
  ];
}
