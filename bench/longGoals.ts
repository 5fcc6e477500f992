/*
 * Measures what ten long goals cost when their chat is opened again and nothing has changed. A
 * peer writes the goals and some messages, and the page opens them once, untimed, until it stops
 * asking for threads. Three runs then load the app anew, time the click on the goals, and compare
 * the request log before and after. That first opening has to settle, or its reading would be
 * counted in the runs.
 */
import { reply, startGoal } from "../e2e/goals/steps.ts";
import { makeAccount } from "../e2e/harness/accounts.ts";
import { longestTask } from "../e2e/harness/longestTask.ts";
import { Peer } from "../e2e/harness/peer.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf } from "../e2e/harness/room.ts";
import { markRead } from "../e2e/timeline/timeline.ts";
import { ROW } from "./openLongChat.ts";
import { amountsOf, type Figure } from "./report.ts";
import { inParallel } from "./roomAtWork.ts";
import { type Bench, setStage } from "./stage.ts";
import { timeFromClick } from "./timeFromClick.ts";

const GOALS = 10;
const REPLIES = 500;
/** Else the chat reads its history to the beginning, in search of messages that stand in no thread. */
const MESSAGES = 60;
const RUNS = 3;
/** After the last goal was read or asked about. */
const SETTLING_MS = 5000;
/**
 * Matches once the tenth row is there, so the time runs until the whole list is drawn.
 */
const LAST_GOAL = `[data-testid="goal-row"]:nth-of-type(${GOALS})`;

/** Goals that were worked on for months, at a further start: nothing is new in them. */
export async function longGoals(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser, app } = await setStage(bench);
  const ann = await openFirstDevice(newBrowser, await makeAccount(homeserver.url));
  const { page } = ann;
  const browser = page.context().browser();
  if (!browser) throw new Error("The page's browser can't be traced");
  const bo = bench.started.adopt(await Peer.start(homeserver.url, "bo"), (peer) => peer.stop());
  const roomId = await makeRoomOf(homeserver.url, [ann, bo], { name: "Yard" });
  await inParallel(GOALS, async (index) => {
    // The loop after it counts from 1, so 499 replies follow the start of a goal.
    const rootId = await startGoal(bo, roomId, { title: `Goal ${index}`, keeper: bo.userId });
    for (let count = 1; count < REPLIES; count += 1) await reply(bo, roomId, rootId, { body: `Reply ${count}` });
  });
  // 59 messages, and the one that is marked as read below makes 60.
  for (let count = 1; count < MESSAGES; count += 1) await bo.say(roomId, `Message ${count}`);
  // Else the count of unread replies reads the threads, too.
  await markRead(homeserver.url, ann, roomId, await bo.say(roomId, "All is said"));

  // Counts over the whole log, so a caller has to subtract an earlier count from a later one.
  const threadsRead = () => app.requests.filter(({ path }) => path.includes("/m.thread?")).length;
  const openGoals = async () => {
    await page.getByTestId(`room-${roomId}`).click();
    await page.locator(ROW).last().waitFor();
    return await timeFromClick(page.getByTestId("tab-goals"), LAST_GOAL);
  };
  // Ends after five seconds in which no thread was asked for. Counts of 0, 4 and 4 take two
  // rounds: the first saw four requests, the second none.
  async function untilSettled(): Promise<void> {
    let before: number;
    do {
      before = threadsRead();
      await page.waitForTimeout(SETTLING_MS);
    } while (threadsRead() > before);
  }
  await openGoals();
  await untilSettled();

  const runs: { painted: number; pages: number; blocked: number }[] = [];
  while (runs.length < RUNS) {
    await page.goto("/chats");
    await page.locator('[data-testid="chat-list"][aria-busy="false"]').waitFor();
    // Taken before the chat is opened, so that pages read while the goals are being drawn count as
    // well.
    const before = threadsRead();
    const { clicked, painted } = await openGoals();
    // Tracing starts when the goals are painted, which keeps their drawing out of this figure.
    const blocked = await longestTask(browser, page, untilSettled);
    runs.push({ painted: painted - clicked, pages: threadsRead() - before, blocked });
  }
  const figure = amountsOf(`${GOALS} goals of ${REPLIES} replies at a second start, nothing new:`, runs);
  return [
    figure("click on the goals to painted", (run) => run.painted, "ms", 300),
    figure("pages of their threads read", (run) => run.pages, "pages", 0),
    figure("what is asked about them blocks the page for", (run) => run.blocked, "ms", 50),
  ];
}
