/*
 * Measures a chat with 500 request cards, of which 470 have expired and 30 still wait. After the
 * cards have arrived and a tick has passed, five runs each count the cards that a tick draws
 * again, then allow one request and time its outcome. The pauses keep the drawing caused by an
 * answer apart from that caused by a tick.
 */
import { cardOf, request } from "../e2e/cards/cards.ts";
import { makeAccount } from "../e2e/harness/accounts.ts";
import { Peer } from "../e2e/harness/peer.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf } from "../e2e/harness/room.ts";
import { countRedrawn } from "./countRedrawn.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";
import { timeFromClick } from "./timeFromClick.ts";

const CARDS = 500;
/**
 * More than there are runs, so that some cards still wait in the last one.
 */
const WAITING = 30;
const RUNS = 5;
/** One tick of the clock that the cards go by, and a little more. */
const TICK_MS = 17_000;
/** An answer's card is drawn again once the server says when it came. */
const ANSWER_BACK_MS = 2_000;

const cardOfEvent = (eventId = "") => `[data-event-id="${eventId}"] .request`;

/** Somebody answers an agent that has asked five hundred times in one encrypted chat. */
export async function requestCards(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser } = await setStage(bench);
  const ann = await openFirstDevice(newBrowser, await makeAccount(homeserver.url));
  const { page } = ann;
  const agent = bench.started.adopt(await Peer.start(homeserver.url, "agent"), (peer) => peer.stop());
  const roomId = await makeRoomOf(homeserver.url, [ann, agent], { name: "Requests" });
  await page.getByTestId(`room-${roomId}`).click();
  const eventIds: string[] = [];
  for (let number = 1; number <= CARDS; number++) {
    // Numbers 1 to 470 get a time long past; 471 to 500 keep what the request has by itself.
    const past = number <= CARDS - WAITING ? { expires_at: 1 } : {};
    eventIds.push(await agent.send(roomId, cardOf(request(`Request ${number}`, ann, past))));
  }
  await page.locator(cardOfEvent(eventIds.at(-1))).waitFor();
  await page.waitForTimeout(TICK_MS);

  const answered: number[] = [];
  const redrawn: number[] = [];
  for (const eventId of eventIds.slice(-RUNS)) {
    const countWaiting = await countRedrawn(page, ".request.waiting");
    const countSettled = await countRedrawn(page, ".request.settled");
    await page.waitForTimeout(TICK_MS);
    // Read before the click, since the answered card becomes a settled one and would be counted,
    // too.
    redrawn.push(await countSettled());
    // A count of zero settled cards means something only if the tick came and its drawing was
    // noticed. The waiting cards prove that.
    if ((await countWaiting()) === 0) throw new Error("The drawing of the cards that wait went unnoticed");
    const allow = page.locator(cardOfEvent(eventId)).getByRole("button", { name: "Allow" });
    const { clicked, painted } = await timeFromClick(allow, `${cardOfEvent(eventId)} .outcome`);
    answered.push(painted - clicked);
    // Lets the answered card finish its second drawing before the next run starts to count.
    await page.waitForTimeout(ANSWER_BACK_MS);
  }
  return [
    { title: `${CARDS} cards: tap on "Allow" to the outcome`, app: answered, unit: "ms", bound: 50 },
    { title: `${CARDS} cards: settled ones that a tick draws again`, app: redrawn, unit: "cards", bound: 0 },
  ];
}
