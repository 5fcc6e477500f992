/*
 * Runs one-to-one calls between two accounts under bad conditions: a slow server, a cut
 * connection, a second device and a participant who leaves the room. It prints what the pages show
 * as time passes. Most checkpoints are look and say lines meant to be read, while the expect
 * helpers, the clicks and the timeouts are what can fail a test. Faults come in two kinds:
 * front.intercept changes requests passing through the front and returns a function that lifts the
 * change, while page.route cuts off one person's browser and leaves the other connected. In each
 * test the chat is opened before the first call.
 */
import type { Person } from "../harness/person.ts";
import { call, devicesInUse, expect, expectHungUp, expectMedia, openChat, status, test } from "../calls/steps.ts";

/**
 * Taken once when the module loads, so the printed seconds run on from one test to the next within
 * the same worker process instead of restarting.
 */
const t0 = Date.now();
const say = (...words: unknown[]) => console.log(((Date.now() - t0) / 1000).toFixed(1), ...words);

/**
 * Listeners hear only what happens after they are attached, so the tests call this before
 * openChat. A line tagged [CallManager] is printed at any level. Without the tag it must be an
 * error that doesn't mention 404, so an untagged warning is dropped.
 */
function watch(person: Person, name: string): void {
  person.page.on("pageerror", (error) => say(name, "PAGEERROR", error.message.slice(0, 300)));
  person.page.on("console", (message) => {
    const text = message.text();
    if (text.includes("[CallManager]") || (message.type() === "error" && !text.includes("404"))) say(name, message.type(), text.slice(0, 300));
  });
}

/**
 * Takes a snapshot: isVisible answers at once without waiting. The status text is read only when
 * the call screen is up, because textContent waits for its element and would stall on a page with
 * no call; "-" stands in for it then.
 */
async function look(person: Person, name: string): Promise<void> {
  const { page } = person;
  const ringing = await page.getByTestId("modal-incoming-call").isVisible();
  const screen = await page.getByTestId("screen-active-call").isVisible();
  const word = screen ? await status(person).textContent() : "-";
  say(name, JSON.stringify({ ringing, screen, word, devices: (await devicesInUse(page)).join() }));
}
/**
 * Time passes for both people whichever one is given; the person only decides whose page does the
 * waiting.
 */
const tick = (person: Person, ms: number) => person.page.waitForTimeout(ms);
const press = (person: Person, id: string) => person.page.getByTestId(id).click();

test("camera races", async ({ person, room, front }) => {
  test.setTimeout(300_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  watch(ann, "ann");
  watch(bo, "bo");
  await openChat(ann, roomId);
  await call(ann, bo, "video");
  await press(bo, "button-answer-call");
  await expectMedia(bo.page, "video");
  await tick(ann, 2000);
  say("off and on again while the server is slow");
  // The 700 ms delay is longer than the 150 ms between the two clicks below, so whatever the first
  // click sends on a /send/ path is still held when the second click lands. It stays in force
  // until slow() is called.
  const slow = front.intercept(({ path }) => (path.includes("/send/") ? { delayMs: 700 } : undefined));
  await press(bo, "button-toggle-video");
  await tick(bo, 150);
  await press(bo, "button-toggle-video");
  await tick(bo, 4000);
  // The label is printed beside both snapshots so that what the button claims can be compared with
  // what each side shows after four seconds.
  say("button says", await bo.page.getByTestId("button-toggle-video").getAttribute("aria-label"));
  await look(bo, "bo");
  await look(ann, "ann");
  await press(bo, "button-toggle-video");
  await tick(bo, 4000);
  say("button says", await bo.page.getByTestId("button-toggle-video").getAttribute("aria-label"));
  await look(bo, "bo");
  await look(ann, "ann");
  slow();
  // After three clicks under delay the button may be in either state. Pressing it only when
  // aria-pressed is "true" gives the next stage a known start.
  if (await bo.page.getByTestId("button-toggle-video").getAttribute("aria-pressed") === "true") await press(bo, "button-toggle-video");
  await tick(bo, 3000);
  await look(bo, "bo");
  await look(ann, "ann");
  say("server gone for bo, then camera off");
  // Aborting makes bo's requests fail at once rather than hang, and ann's page is untouched. The
  // unroute below has to use the same pattern to remove this handler.
  await bo.page.route("**/_matrix/**", (route) => route.abort());
  await press(bo, "button-toggle-video");
  await tick(bo, 3000);
  await look(bo, "bo");
  await look(ann, "ann");
  say("and on");
  await press(bo, "button-toggle-video");
  await tick(bo, 3000);
  await look(bo, "bo");
  await look(ann, "ann");
  say("back");
  await bo.page.unroute("**/_matrix/**");
  await tick(bo, 3000);
  await look(bo, "bo");
  await look(ann, "ann");
  say("off, and hang up at once, with a slow server");
  const slower = front.intercept(({ path }) => (path.includes("/send/") ? { delayMs: 500 } : undefined));
  // There is no pause between these two clicks, so the hangup comes while sends from the toggle
  // can still be held for 500 ms.
  await press(bo, "button-toggle-video");
  await press(bo, "button-hangup");
  await tick(bo, 3000);
  await look(bo, "bo");
  await look(ann, "ann");
  slower();
  say(front.clientErrors.map((one) => JSON.stringify(one).slice(0, 300)));
});

test("server gone", async ({ person, room }) => {
  test.setTimeout(400_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  watch(ann, "ann");
  watch(bo, "bo");
  await openChat(ann, roomId);
  await call(ann, bo, "voice");
  say("gone for bo; answers");
  // Cut before the answer is pressed, so the requests that answering makes from bo's page fail.
  // The loop then takes four snapshots three seconds apart, about 12 seconds without a server.
  await bo.page.route("**/_matrix/**", (route) => route.abort());
  await press(bo, "button-answer-call");
  for (let i = 0; i < 4; i++) {
    await tick(bo, 3000);
    await look(bo, "bo");
    await look(ann, "ann");
  }
  say("back");
  await bo.page.unroute("**/_matrix/**");
  for (let i = 0; i < 4; i++) {
    await tick(bo, 3000);
    await look(bo, "bo");
    await look(ann, "ann");
  }
  // The call may have ended differently on each side, so each button is pressed only if it is
  // there; a click on an absent button would wait until it timed out. The pause after it lets both
  // pages settle before the next call.
  if (await bo.page.getByTestId("button-close-call").isVisible()) await press(bo, "button-close-call");
  if (await ann.page.getByTestId("button-hangup").isVisible()) await press(ann, "button-hangup");
  await tick(ann, 4000);
  await look(bo, "bo");

  say("ann hangs up while she has no server, bo rings");
  await call(ann, bo, "voice");
  // The route is added once the call has been placed, so ann's requests fail from the hangup on,
  // while bo has already been called.
  await ann.page.route("**/_matrix/**", (route) => route.abort());
  await press(ann, "button-hangup");
  await tick(ann, 2000);
  await look(ann, "ann");
  await look(bo, "bo");
  await ann.page.unroute("**/_matrix/**");
  // Eight seconds with the connection restored, so the snapshots show whether bo's ringing stops
  // without a click. If it doesn't, the call is rejected by hand so that the next one starts from
  // idle.
  await tick(ann, 8000);
  await look(ann, "ann");
  await look(bo, "bo");
  if (await bo.page.getByTestId("button-reject-call").isVisible()) await press(bo, "button-reject-call");
  await tick(ann, 2000);

  say("during the call, and hang up without it");
  await call(ann, bo, "voice");
  await press(bo, "button-answer-call");
  await expectMedia(bo.page, "voice");
  await ann.page.route("**/_matrix/**", (route) => route.abort());
  await tick(ann, 5000);
  await look(ann, "ann");
  await press(ann, "button-hangup");
  // Lifted straight after the click, so ann has been cut off for the five seconds before the
  // hangup and for little more than the click itself after it.
  await ann.page.unroute("**/_matrix/**");
  // Waits up to 10 × 5 = 50 seconds for bo's call screen to go and stops early once it has. The
  // loop itself never fails; expectHungUp below decides.
  for (let i = 0; i < 10; i++) {
    await tick(bo, 5000);
    await look(bo, "bo");
    if (!(await bo.page.getByTestId("screen-active-call").isVisible())) break;
  }
  await expectHungUp(ann, bo);
});

test("two devices, leaving and signing out", async ({ person, anotherDevice, peer, room }) => {
  test.setTimeout(400_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  const other = await anotherDevice(bo);
  // A client for bo's account without a page to click through, used further down to leave the room
  // while the call goes on.
  const boElsewhere = await peer(bo);
  watch(ann, "ann");
  watch(bo, "bo1");
  watch(other, "bo2");
  await openChat(ann, roomId);
  say("declined on one");
  await call(ann, bo, "voice");
  // The other device must be ringing before the call is declined, or a missing dialog there later
  // would prove nothing.
  await expect(other.page.getByTestId("modal-incoming-call")).toBeVisible();
  await press(bo, "button-reject-call");
  // Snapshots at about 0.7 and 1.7 seconds after the decline show how quickly the other device
  // stops ringing.
  await tick(bo, 700);
  await look(other, "bo2");
  await tick(bo, 1000);
  await look(other, "bo2");
  await tick(bo, 4000);
  say("answered on both at once");
  await call(ann, bo, "voice");
  await expect(other.page.getByTestId("modal-incoming-call")).toBeVisible();
  // Both clicks start without waiting for each other, so either device may answer first. The six
  // snapshots that follow show which one keeps the call.
  await Promise.all([press(bo, "button-answer-call"), press(other, "button-answer-call")]);
  for (let i = 0; i < 6; i++) {
    await tick(bo, 1000);
    await look(ann, "ann");
    await look(bo, "bo1");
    await look(other, "bo2");
  }
  // Hangs up from the first page that offers the button and then stops, since ending the call
  // there can remove the button from the others.
  for (const one of [ann, bo, other]) if (await one.page.getByTestId("button-hangup").isVisible()) { await press(one, "button-hangup"); break; }
  await tick(bo, 4000);
  await look(ann, "ann");
  await look(bo, "bo1");
  await look(other, "bo2");
  say("the other leaves the chat during the call");
  await call(ann, bo, "voice");
  await press(bo, "button-answer-call");
  await expectMedia(bo.page, "voice");
  await tick(bo, 3000);
  await boElsewhere.client.leave(roomId);
  await tick(bo, 3000);
  await look(ann, "ann");
  await look(bo, "bo1");
  // Leaving the room may already have closed bo's call screen. The failed click is then logged and
  // the test goes on to watch ann's side.
  await press(bo, "button-hangup").catch(() => say("no hangup"));
  for (let i = 0; i < 10; i++) {
    await tick(bo, 5000);
    await look(ann, "ann");
    if (!(await ann.page.getByTestId("screen-active-call").isVisible())) break;
  }
  await expectHungUp(ann, bo, other);
});
