/*
 * Drives bo's page through the Android bridge: events are emitted as the phone would send them,
 * and the calls the page makes to the phone are read back. A video call is answered, paused in the
 * background and ended from there, after which the pushes to bo's phone are checked. A voice call
 * then rings while the page is in the background and is declined from the phone.
 */
import { call, endedWith, expect, expectHungUp, expectMedia, openChat, sentTo, status, test } from "./steps.ts";

test("on Android the phone's own call screens answer, decline and end, and the camera rests in the background", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo", { bridge: "android" })]);
  const { page, bridge } = bo;
  const roomId = await room([ann, bo], { direct: true });
  await openChat(ann, roomId);
  expect(bridge.calls("Calls.setSession")).toMatchObject([{ userId: bo.userId }]);

  // Tapped on the phone before the page knew of the call.
  await bridge.emit("Calls.answer", {});
  // Nobody presses an answer button on bo's page. Media can arrive only if the earlier answer was
  // kept until this call came in.
  await ann.page.getByTestId("button-video-call").click();
  await expectMedia(page, "video");
  expect(bridge.calls("Calls.startOngoing")).toEqual([{ name: ann.username, video: true }]);
  expect(bridge.calls("SystemBars.setTheme").at(-1)).toEqual({ color: "#000000", dark: true });
  await bridge.emit("App.backButton", { canGoBack: true });
  await bridge.emit("App.appStateChange", { isActive: false });
  await expect(status(ann)).toHaveText(/Camera paused$/);
  await bridge.emit("App.appStateChange", { isActive: true });
  await expect(status(ann)).toHaveText(/^0:\d\d$/);
  // Neither the back button nor the trip to the background may have ended the call.
  expect(bridge.calls("Calls.stopOngoing")).toEqual([]);
  await bridge.emit("App.appStateChange", { isActive: false });
  await expect(status(ann)).toHaveText(/Camera paused$/);
  // Closed tracks stay in `captured`, so its length only grows. An equal count after the hang-up
  // means that ending the call in the background didn't open the camera again.
  const opened = () => page.evaluate(() => window.callRecord.captured.length);
  const openedBefore = await opened();
  await bridge.emit("Calls.hangUp");
  await endedWith(ann, "Call ended");
  expect(await opened()).toBe(openedBefore);
  // The marks ring on the phone; the invitation, which it couldn't tell from a message, stays quiet.
  const pushes = () => front.pushes.filter(({ devices }) => devices[0]?.pushkey === bridge.pushToken);
  const rings = () => pushes().filter(({ devices }) => devices[0]?.tweaks?.sound === "ring");
  await expect.poll(() => rings().map(({ type }) => type)).toEqual(["im.wyndlark.call.ring", "im.wyndlark.call.end"]);
  const ringing = (await sentTo(front.origin, bo, roomId)).filter(({ content }) => content.wyndlark_call === "ringing");
  // Without this the loop below would pass on an empty list.
  expect(ringing.length).toBeGreaterThan(0);
  for (const { event_id } of ringing) expect(pushes()).not.toContainEqual(expect.objectContaining({ event_id }));
  await expect.poll(() => bridge.calls("Calls.stopOngoing")).toHaveLength(1);
  await expect.poll(() => bridge.calls("SystemBars.setTheme").at(-1)).toEqual({ color: "#ffffff", dark: false });

  const sounds = await page.evaluateHandle(() => {
    const contexts: AudioContext[] = [];
    // The class extends the original constructor, which is read before the assignment. Contexts
    // made earlier aren't counted, hence the comparison with `silent`.
    window.AudioContext = class extends AudioContext {
      constructor() {
        super();
        contexts.push(this);
      }
    };
    return contexts;
  });
  const playing = () => sounds.evaluate((contexts) => contexts.filter(({ state }) => state !== "closed").length);
  await bridge.emit("App.appStateChange", { isActive: false });
  await call(ann, bo, "voice");
  const question = page.getByTestId("modal-incoming-call");
  const silent = await playing();
  await bridge.emit("App.appStateChange", { isActive: true });
  await expect.poll(playing).toBe(silent + 1);
  // A decline that names another call leaves this one ringing, and one that names none ends it.
  await bridge.emit("Calls.declined", { callId: "another" });
  await expect(question).toBeVisible();
  await bridge.emit("Calls.declined", {});
  await expect(question).toBeHidden();
  await expect.poll(playing).toBe(silent);
  await ann.page.getByTestId("button-hangup").click();
  await expectHungUp(ann, bo);
});
