/*
 * Tries calls with unusual signalling and across page reloads: hand-made invites with odd fields,
 * a caller who reloads while the other side rings, and a reload by either side during a call.
 * `watch` prints page errors and call log lines as they come, and `look` prints what a page shows
 * at one moment. Both go through `say`, which puts the elapsed seconds in front, so the output
 * reads as one timeline of both people.
 */
import type { Person } from "../harness/person.ts";
import { call, devicesInUse, expect, expectHungUp, expectMedia, openChat, status, test } from "../calls/steps.ts";

/**
 * Taken once when the module loads, so the seconds keep growing from one test to the next within a
 * worker.
 */
const t0 = Date.now();
const say = (...words: unknown[]) => console.log(((Date.now() - t0) / 1000).toFixed(1), ...words);

/**
 * Call it before the steps of interest, since earlier messages are not replayed. The listeners
 * belong to the Playwright page and go on working after a reload.
 */
function watch(person: Person, name: string): void {
  person.page.on("pageerror", (error) => say(name, "PAGEERROR", error.message.slice(0, 300)));
  person.page.on("console", (message) => {
    const text = message.text();
    if (text.includes("[CallManager]") || message.type() === "error") say(name, message.type(), text.slice(0, 300));
  });
}

/**
 * `isVisible` returns at once, while `textContent` waits for its element. The status is therefore
 * read only when the call screen is there, and "-" stands for no screen.
 */
async function look(person: Person, name: string): Promise<void> {
  const { page } = person;
  const ringing = await page.getByTestId("modal-incoming-call").isVisible();
  const screen = await page.getByTestId("screen-active-call").isVisible();
  const word = screen ? await status(person).textContent() : "-";
  say(name, { ringing, screen, word, devices: (await devicesInUse(page)).join() });
}

/**
 * Gets a genuine offer and the id of its stream from the browser. The 500 ms let network
 * candidates gather, which is why the SDP is read from `localDescription` and not from `offer`.
 * The tracks are stopped at the end, or the page would go on holding the devices.
 */
const SDP = async (person: Person, video: boolean) =>
  person.page.evaluate(async (video) => {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true, video });
    const pc = new RTCPeerConnection();
    for (const track of stream.getTracks()) pc.addTrack(track, stream);
    const offer = await pc.createOffer();
    await pc.setLocalDescription(offer);
    await new Promise((done) => setTimeout(done, 500));
    const sdp = pc.localDescription!.sdp;
    pc.close();
    for (const track of stream.getTracks()) track.stop();
    return { sdp, id: stream.id };
  }, video);

test("metadata", async ({ person, peer, room, front }) => {
  test.slow();
  const [ann, bo, mallory] = await Promise.all([person("ann"), person("bo"), peer("mallory")]);
  const [shared, roomId] = [await room([mallory, ann], { direct: true }), await room([ann, bo], { direct: true })];
  watch(ann, "ann");
  watch(bo, "bo");
  await openChat(bo, roomId);
  const { sdp, id } = await SDP(bo, false);
  // The base of the three invites. Each spreads it and adds its own `call_id`, and a key written
  // after the spread wins, as `lifetime` does in the second one.
  const invite = { party_id: "M", version: "1", lifetime: 60_000, offer: { type: "offer", sdp } };
  const key = "org.matrix.msc3077.sdp_stream_metadata";
  say("missing stream");
  // The metadata describes a stream called "other", so the stream that is really in the SDP has no
  // entry.
  await mallory.send(shared, { ...invite, call_id: "x1", [key]: { other: { purpose: "m.usermedia" } } }, "m.call.invite");
  await ann.page.waitForTimeout(3000);
  await look(ann, "ann");
  say("big reason");
  // 30,000 characters still fit into a Matrix event, which may have up to 65,536 bytes.
  await mallory.send(shared, { call_id: "x1", party_id: "M", version: "1", reason: "r".repeat(30_000) }, "m.call.hangup");
  await ann.page.waitForTimeout(1000);
  await look(ann, "ann");
  say("lifetime");
  // 1e13 ms is about 317 years, far beyond the longest delay a browser timer takes, 2,147,483,647
  // ms or about 25 days. The metadata fits the stream this time, so the lifetime is the one odd
  // value.
  await mallory.send(shared, { ...invite, call_id: "x2", lifetime: 1e13, [key]: { [id]: { purpose: "m.usermedia" } } }, "m.call.invite");
  await ann.page.waitForTimeout(2000);
  await look(ann, "ann");
  await mallory.send(shared, { call_id: "x2", party_id: "M", version: "1", reason: "r".repeat(30_000) }, "m.call.hangup");
  await ann.page.waitForTimeout(3500);
  await look(ann, "ann");
  say("constructor");
  // Plain objects inherit a `constructor` property, so looking up a stream by this name can yield
  // the global `Object` function instead of undefined. If the fields were then copied onto it, the
  // check below would print "number" and 1 in place of "function" and undefined.
  await mallory.send(shared, { ...invite, call_id: "x3", [key]: { constructor: { wyndlarkBroken: 1, fromEntries: 0 } } }, "m.call.invite");
  await ann.page.waitForTimeout(2000);
  say(await ann.page.evaluate(() => [typeof Object.fromEntries, (Object as never as { wyndlarkBroken: number }).wyndlarkBroken]));
  await look(ann, "ann");
  // A reload starts with fresh globals, so the second reading shows whether anything is changed
  // again when the page loads with this call in its history.
  await ann.page.reload();
  await ann.page.waitForTimeout(5000);
  say(await ann.page.evaluate(() => [typeof Object.fromEntries, (Object as never as { wyndlarkBroken: number }).wyndlarkBroken]));
  say(front.clientErrors.map((one) => JSON.stringify(one).slice(0, 400)));
});

test("caller reloads while it rings", async ({ person, room, front }) => {
  test.setTimeout(300_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  watch(ann, "ann");
  watch(bo, "bo");
  await openChat(ann, roomId);
  await call(ann, bo, "voice");
  await expect(status(ann)).toHaveText("Calling...");
  say("reload");
  await ann.page.reload();
  await ann.page.waitForTimeout(4000);
  await look(ann, "ann");
  await look(bo, "bo");
  // Either result is accepted after the reload. If it still rings, bo answers a caller whose page
  // has started anew, and his side is watched for nine rounds of 10 s.
  if (await bo.page.getByTestId("button-answer-call").isVisible()) {
    await bo.page.getByTestId("button-answer-call").click();
    for (let i = 0; i < 9; i++) {
      await bo.page.waitForTimeout(10_000);
      await look(bo, "bo");
    }
    if (await bo.page.getByTestId("button-hangup").isVisible()) await bo.page.getByTestId("button-hangup").click();
  }
  await look(ann, "ann");
  say(front.clientErrors.map((one) => JSON.stringify(one).slice(0, 300)));
});

test("a reload during the call", async ({ person, room, front }) => {
  test.setTimeout(300_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  watch(ann, "ann");
  watch(bo, "bo");
  await openChat(ann, roomId);
  // Ann calls bo in both rounds. First she reloads as the caller, then he does as the callee, and
  // `other` is the side left in the call.
  for (const [who, other, name] of [[ann, bo, "caller"], [bo, ann, "callee"]] as const) {
    await call(ann, bo, "voice");
    await bo.page.getByTestId("button-answer-call").click();
    await expectMedia(bo.page, "voice");
    say("reload", name);
    await who.page.reload();
    for (let i = 0; i < 10; i++) {
      await who.page.waitForTimeout(5000);
      await look(other, "other");
      // Stops watching once the other side has left the call screen, and after about 50 s at the
      // latest.
      if (!(await other.page.getByTestId("screen-active-call").isVisible())) break;
    }
    await look(who, "who");
    // Ends a call that is still open, so the next round can start a new one.
    if (await other.page.getByTestId("button-hangup").isVisible()) await other.page.getByTestId("button-hangup").click();
  }
  await expectHungUp(ann, bo);
  say(front.clientErrors.map((one) => JSON.stringify(one).slice(0, 300)));
});
