/*
 * Takes two people through whole calls in the browser, once with video in an encrypted chat and
 * once with voice in a plain one. Media, devices and status are checked on the pages, while a
 * further client on bo's account reads which events reached the room. The encrypted chat must
 * carry readable ring and end markers beside the call, and the plain chat none.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { onServer } from "../rooms/steps.ts";
import { call, devicesInUse, endedWith, expect, expectHungUp, expectMedia, openChat, status, test } from "./steps.ts";

test("a video call in an encrypted chat: seen and heard both ways, with each camera and microphone as it is", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  const witness = await peer(bo);
  await openChat(ann, roomId);
  const loaded = () =>
    ann.page.evaluate(() => performance.getEntriesByType("resource").some(({ name }) => name.includes("CallScreen")));
  // The call screen's code may be fetched only once there is a call, so this look has to come
  // before the first one.
  expect(await loaded()).toBe(false);

  await call(ann, bo, "video");
  await expect(status(ann)).toHaveText("Calling...");
  // Ringing alone opens neither camera nor microphone at the side that is called.
  expect(await devicesInUse(bo.page)).toEqual([]);
  await bo.page.getByTestId("button-answer-call").click();
  for (const { page } of [ann, bo]) await expectMedia(page, "video");
  await expect(status(ann)).toHaveText(/^0:\d\d$/);

  // Off means off: the device is let go, and the other side gets no frozen picture.
  const [camera, microphone] = ["button-toggle-video", "button-toggle-mute"].map((id) => bo.page.getByTestId(id));
  await camera?.click();
  await expect(status(ann)).toHaveText(/^0:\d\d · Camera paused$/);
  await expect(ann.page.getByTestId("video-remote")).toHaveCSS("opacity", "0");
  await expect(ann.page.getByTestId("screen-active-call").locator(".party .avatar")).toBeVisible();
  // With the camera off its track must have ended, not merely been muted, so only the microphone
  // is still live.
  await expect.poll(() => devicesInUse(bo.page)).toEqual(["audio"]);
  // Muted while the camera is off. Turning the camera on again captures anew, and that must not
  // switch the microphone back on.
  await microphone?.click();
  await expect(microphone!).toHaveAccessibleName("Unmute");
  await camera?.click();
  await expect(camera!).toHaveAccessibleName("Turn off video");
  await expect(microphone!).toHaveAttribute("aria-pressed", "true");
  await expect(ann.page.getByTestId("video-remote")).toHaveCSS("opacity", "1");
  await expectMedia(ann.page, "video");

  await bo.page.getByTestId("button-hangup").click();
  await expect(bo.page.getByTestId("screen-active-call")).toBeHidden();
  await endedWith(ann, "Call ended");
  await expectHungUp(ann, bo);

  const events = await witness.events(roomId);
  const markers = events.filter(({ type }) => type.startsWith("im.wyndlark.call."));
  const { call_id } = events.find(({ type }) => type === "m.call.invite")?.content ?? {};
  // Exact equality also rules out a second ring or end marker. Both name the `call_id` of the
  // invitation and go unencrypted.
  expect(markers.map(({ type, content, encrypted }) => ({ type, content, encrypted }))).toEqual([
    { type: "im.wyndlark.call.ring", content: { call_id, video: true, lifetime: 60_000 }, encrypted: false },
    { type: "im.wyndlark.call.end", content: { call_id, answered: true }, encrypted: false },
  ]);

  // Last, because on a busy machine these looks take longer than a call rings.
  await call(ann, bo, "video");
  for (const { page } of [ann, bo]) await expectAccessible(page);
});

test("a voice call in a plain chat, placed from a contact, and called back from its tile", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  // A second direct chat with the same two people, which bo then leaves. Calling from the contact
  // has to pick `roomId`, or nothing would ring at bo's side.
  const deserted = await room([ann, bo], { direct: true });
  await onServer(front.origin, bo).act(deserted, "leave");
  const roomId = await room([ann, bo], { direct: true, encrypted: false });
  const witness = await peer(bo);
  await openChat(bo, roomId);

  await ann.page.getByTestId("icon-nav-contacts").click();
  await ann.page.getByTestId(`contact-${bo.userId}`).click();
  const callButton = ann.page.getByTestId("contact-detail").getByRole("button", { name: "Call", exact: true });
  await bo.page.getByTestId("input-message").click();
  // The sentence is typed in two halves, one before and one after the dialog appears. If the
  // dialog took the focus, "at the pier" would be missing from the field.
  await bo.page.keyboard.type("Meet me ");
  await callButton.click();
  await expect(bo.page.getByTestId("modal-incoming-call")).toBeVisible();
  // Who is typing when it rings loses no letter.
  await bo.page.keyboard.type("at the pier");
  await expect(bo.page.getByTestId("input-message")).toHaveValue("Meet me at the pier");
  await bo.page.getByTestId("button-answer-call").click();
  for (const { page } of [ann, bo]) await expectMedia(page, "voice");
  await expect(ann.page.getByTestId("button-toggle-video")).toBeHidden();
  await ann.page.getByTestId("button-hangup").click();
  await endedWith(bo, "Call ended");

  // The tile gives the length of the call, as in "Voice call, 0:07. Call back".
  await bo.page.getByRole("button", { name: /^Voice call, 0:\d\d\. Call back$/ }).click();
  await ann.page.getByTestId("button-answer-call").click();
  for (const { page } of [ann, bo]) await expectMedia(page, "voice");
  await bo.page.getByTestId("button-hangup").click();
  await endedWith(ann, "Call ended");
  // Ann's focus is back on the button that placed the first call, although the second came from
  // bo.
  await expect(callButton).toBeFocused();
  await expectHungUp(ann, bo);
  const types = (await witness.events(roomId)).map(({ type }) => type);
  expect(types).toContain("m.call.invite");
  expect(types.filter((type) => type.startsWith("im.wyndlark"))).toEqual([]);
});
