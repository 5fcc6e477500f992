/*
 * Looks at calls over many rounds and at bad moments: what eleven calls leave behind in the
 * browser, what happens when people act while a device prompt is open, and a session that ends in
 * mid-call. The prompt is imitated by a `getUserMedia` that waits 3 s, and the pauses are chosen
 * against that: 500 ms falls inside the prompt, 4 s after it. Apart from the first journey, which
 * checks that both call screens close, the results are mainly printed by `look` and `say`.
 */
import type { Person } from "../harness/person.ts";
import { keptSession } from "../harness/journey.ts";
import { call, devicesInUse, expect, expectMedia, openChat, status, test } from "../calls/steps.ts";

const t0 = Date.now();
const say = (...words: unknown[]) => console.log(((Date.now() - t0) / 1000).toFixed(1), ...words);

function watch(person: Person, name: string): void {
  person.page.on("pageerror", (error) => say(name, "PAGEERROR", error.message.slice(0, 300)));
  person.page.on("console", (message) => {
    const text = message.text();
    // Leaves out console errors that mention 404, but keeps a [CallManager] line even if it does.
    if (text.includes("[CallManager]") || (message.type() === "error" && !text.includes("404"))) say(name, message.type(), text.slice(0, 200));
  });
}

async function look(person: Person, name: string): Promise<void> {
  const { page } = person;
  const ringing = await page.getByTestId("modal-incoming-call").isVisible();
  const screen = await page.getByTestId("screen-active-call").isVisible();
  const word = screen ? await status(person).textContent() : "-";
  say(name, JSON.stringify({ ringing, screen, word, devices: (await devicesInUse(page)).join() }));
}
const tick = (person: Person, ms: number) => person.page.waitForTimeout(ms);
const press = (person: Person, id: string) => person.page.getByTestId(id).click();

/**
 * Counts what is still alive in a page after a call. The harness's own records are emptied first,
 * because their references would keep connections and streams from being collected. Garbage is
 * collected three times with pauses, since freeing one object can release others for the next
 * round.
 */
async function measure({ page }: Person) {
  const cdp = await page.context().newCDPSession(page);
  await page.evaluate(() => { window.callRecord.connections.length = 0; window.callRecord.captured.length = 0; });
  await cdp.send("Performance.enable");
  for (let i = 0; i < 3; i++) { await cdp.send("HeapProfiler.collectGarbage"); await page.waitForTimeout(200); }
  const { metrics } = await cdp.send("Performance.getMetrics");
  const of = (name: string) => metrics.find((one) => one.name === name)?.value;
  // Dividing by 1e5, rounding and dividing by 10 gives megabytes with one decimal: 52,340,000
  // bytes become 523 and then 52.3.
  const counts: Record<string, unknown> = { listeners: of("JSEventListeners"), nodes: of("Nodes"), heapMB: Math.round((of("JSHeapUsedSize") ?? 0) / 1e5) / 10, audioHandlers: of("AudioHandlers"), pcs: of("RTCPeerConnections") };
  for (const name of ["MediaStream", "MediaStreamTrack", "RTCPeerConnection", "AudioContext"]) {
    // `queryObjects` finds the objects that inherit from a given prototype. If the global is a
    // subclass put in place of the built-in class, its prototype would miss plain instances, so
    // the expression goes one level up. AudioContext is exempt because its built-in parent is not
    // EventTarget itself.
    const { result } = await cdp.send("Runtime.evaluate", { expression: `Object.getPrototypeOf(${name}.prototype) === EventTarget.prototype || "${name}" === "AudioContext" ? ${name}.prototype : Object.getPrototypeOf(${name}.prototype)` });
    const { objects } = await cdp.send("Runtime.queryObjects", { prototypeObjectId: result.objectId! });
    // The matches are an array inside the page, so its length is read there and only the number
    // comes back.
    const { result: length } = await cdp.send("Runtime.callFunctionOn", { objectId: objects.objectId!, functionDeclaration: "function() { return this.length }", returnByValue: true });
    counts[name] = length.value;
    // The handle would keep the array and the objects in it alive, and so spoil the next
    // measurement.
    await cdp.send("Runtime.releaseObject", { objectId: objects.objectId! });
  }
  await cdp.detach();
  return JSON.stringify(counts);
}

test("ten calls", async ({ person, room }) => {
  test.setTimeout(400_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  await openChat(ann, roomId);
  // Calls 0 to 10, with video on the odd ones. Bo hangs up in 0, 3, 6 and 9, ann in the others.
  // Measurements follow calls 0, 5 and 10, so the first is a baseline that already includes what a
  // first call loads.
  for (let i = 0; i < 11; i++) {
    await call(ann, bo, i % 2 ? "video" : "voice");
    await press(bo, "button-answer-call");
    await expectMedia(bo.page, i % 2 ? "video" : "voice");
    await press(i % 3 ? ann : bo, "button-hangup");
    // Both screens must be gone before the next round, or its call would begin on top of this one.
    await expect(ann.page.getByTestId("screen-active-call")).toBeHidden();
    await expect(bo.page.getByTestId("screen-active-call")).toBeHidden();
    if (i % 5 === 0) {
      await tick(ann, 4000);
      say(i, "ann", await measure(ann));
      say(i, "bo", await measure(bo));
    }
  }
});

test("slow permission", async ({ person, room }) => {
  test.setTimeout(400_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  watch(ann, "ann");
  watch(bo, "bo");
  // The wrapper lives in the page's window and is lost on a reload. After bo's reload at the end,
  // his page no longer has this delay.
  for (const { page } of [ann, bo]) await page.evaluate(() => {
    const ask = navigator.mediaDevices.getUserMedia;
    navigator.mediaDevices.getUserMedia = async (c) => { await new Promise((done) => setTimeout(done, 3000)); return ask(c); };
  });
  await openChat(ann, roomId);
  await openChat(bo, roomId);
  say("caller gives up in the prompt");
  await press(ann, "button-voice-call");
  await tick(ann, 500);
  await look(ann, "ann");
  await press(ann, "button-hangup");
  // Four seconds reach past the end of the 3 s prompt. The looks then show whether a stream
  // granted after the hang-up is still held.
  await tick(ann, 4000);
  await look(ann, "ann");
  await look(bo, "bo");
  say("callee gives up in the prompt");
  await call(ann, bo, "voice");
  await press(bo, "button-answer-call");
  await tick(ann, 500);
  await look(bo, "bo");
  await press(bo, "button-hangup");
  await tick(ann, 4000);
  await look(ann, "ann");
  await look(bo, "bo");
  await tick(ann, 2000);
  say("caller gives up while the callee is in the prompt");
  await call(ann, bo, "voice");
  await press(bo, "button-answer-call");
  await tick(ann, 500);
  await press(ann, "button-hangup");
  await tick(ann, 1000);
  await look(bo, "bo");
  await tick(ann, 4000);
  await look(ann, "ann");
  await look(bo, "bo");
  say("both call at once, in their prompts");
  // Seven looks, about a second apart, cover the two prompts and what the calls turn into
  // afterwards.
  await Promise.all([press(ann, "button-voice-call"), press(bo, "button-voice-call")]);
  for (let i = 0; i < 7; i++) { await tick(ann, 1000); await look(ann, "ann"); await look(bo, "bo"); }
  say("one calls while the other is in the prompt");
  await press(ann, "button-voice-call");
  // Ann's prompt ends after 3 s and bo presses at about 2.5 s. Her call can therefore go out while
  // he is still in his own prompt, which lasts until about 5.5 s.
  await tick(ann, 2500);
  await press(bo, "button-voice-call");
  for (let i = 0; i < 8; i++) { await tick(ann, 1000); await look(ann, "ann"); await look(bo, "bo"); }
  // The outcome of the crossing calls is open, so whoever still has a hang-up button presses it
  // before the last case.
  for (const one of [ann, bo]) if (await one.page.getByTestId("button-hangup").isVisible()) await press(one, "button-hangup");
  await tick(ann, 3000);
  say("callee reloads in the prompt");
  if (await bo.page.getByTestId("button-reject-call").isVisible()) await press(bo, "button-reject-call");
  await call(ann, bo, "voice");
  await press(bo, "button-answer-call");
  await tick(ann, 500);
  // Half a second after answering, so bo's page goes away while its request for the microphone is
  // pending.
  await bo.page.reload();
  for (let i = 0; i < 5; i++) { await tick(ann, 1500); await look(ann, "ann"); await look(bo, "bo"); }
});

test("session ends during the call", async ({ person, room, homeserver }) => {
  test.setTimeout(400_000);
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  watch(ann, "ann");
  watch(bo, "bo");
  await openChat(ann, roomId);
  await call(ann, bo, "voice");
  await press(bo, "button-answer-call");
  await expectMedia(bo.page, "voice");
  await tick(bo, 1000);
  // The token comes from bo's page but the logout is sent from the test process. His page thus has
  // to find out for itself that its session is gone.
  const { accessToken } = await keptSession(bo.page);
  await fetch(`${homeserver.url}/_matrix/client/v3/logout`, { method: "POST", headers: { Authorization: `Bearer ${accessToken}` } });
  say("logged out from elsewhere");
  for (let i = 0; i < 10; i++) {
    await tick(ann, 5000);
    await look(ann, "ann");
    // Bo's page may be navigating at this moment, which makes the evaluation fail. "gone" is
    // printed then, and the loop goes on watching ann for up to about 50 s.
    say(bo.page.url(), await devicesInUse(bo.page).catch(() => "gone"));
    if (!(await ann.page.getByTestId("screen-active-call").isVisible())) break;
  }
});
