import { callApi } from "../harness/accounts.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { expectChats, shortenLongWaits } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import {
  call,
  devicesInUse,
  endedWith,
  expect,
  expectHungUp,
  expectMedia,
  openChat,
  sentTo,
  status,
  test,
} from "./steps.ts";

test("a call that comes to nothing says why, to both", async ({ person, room, homeserver }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true, encrypted: false });
  await openChat(ann, roomId);
  const ringing = bo.page.getByTestId("modal-incoming-call");

  // It rings over whatever is open.
  await bo.page.getByTestId("icon-nav-settings").click();
  await call(ann, bo, "voice");
  await bo.page.keyboard.press("Escape");
  await bo.page.getByTestId("button-reject-call").click();
  await expect(ringing).toBeHidden();
  await endedWith(ann, "Call declined");
  await expect(bo.page.getByTestId("screen-active-call")).toBeHidden();

  // What was being recorded is neither lost nor in the way.
  await bo.page.keyboard.press("Escape");
  await openChat(bo, roomId);
  await bo.page.getByTestId("button-start-voice").press("Enter");
  await expect(bo.page.getByTestId("recording-duration")).toHaveText(/0:(0[1-9]|[1-5])/);
  await call(ann, bo, "voice");
  await expect.poll(() => devicesInUse(bo.page)).toEqual([]);
  await ann.page.getByTestId("button-hangup").click();
  await endedWith(bo, "Missed call");
  await expect(bo.page.getByTestId("button-send-voice")).toBeVisible();

  // The caller must not go on ringing for somebody who has changed their mind. She hears of the answer and of the end at
  // once: between two slow clicks the call could connect.
  await call(ann, bo, "voice");
  const typing = `${roomPath(roomId)}/typing/${encodeURIComponent(bo.userId)}`;
  const body = { typing: true, timeout: 1000 };
  const release = await holdSyncs(ann.page, () =>
    callApi(homeserver.url, typing, { method: "PUT", token: bo.accessToken, body }),
  );
  await bo.page.getByTestId("button-answer-call").click();
  const hungUp = bo.page.waitForResponse(/\/send\/m\.call\.(hangup|reject)\//);
  await bo.page.getByTestId("button-hangup").click();
  await hungUp;
  release();
  await endedWith(ann, "Call declined");

  await shortenLongWaits(ann.page);
  await ann.page.reload();
  await call(ann, bo, "voice");
  await endedWith(ann, "No answer");
  await expect(ringing).toBeHidden();
  await expectHungUp(ann, bo);
});

test("a third caller is told that the line is busy, and so are two who call each other", async ({ person, room }) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), person("bo"), person("cy")]);
  const [withBo, withCy] = [await room([ann, bo], { direct: true }), await room([ann, cy], { direct: true })];
  await openChat(ann, withBo);
  await openChat(cy, withCy);
  await call(ann, bo, "voice");
  await bo.page.getByTestId("button-answer-call").click();
  await expectMedia(ann.page, "voice");

  await cy.page.getByTestId("button-voice-call").click();
  await endedWith(cy, "Busy");
  await expect(status(ann)).toHaveText(/^0:\d\d$/);
  await expectMedia(ann.page, "voice");
  await ann.page.getByTestId("button-hangup").click();
  await endedWith(bo, "Call ended");

  await openChat(ann, withCy);
  await Promise.all([ann, cy].map(({ page }) => page.getByTestId("button-voice-call").click()));
  await Promise.all([ann, cy].map((one) => endedWith(one, "Busy")));
  await expectHungUp(ann, bo, cy);
});

test("of two devices one answers, and goes on with the call while another tab is opened", async ({
  person,
  anotherDevice,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  const other = await anotherDevice(bo);
  const ringing = other.page.getByTestId("modal-incoming-call");
  await openChat(ann, roomId);
  await call(ann, bo, "voice");
  await expect(ringing).toBeVisible();
  await bo.page.getByTestId("button-reject-call").click();
  await expect(ringing).toBeHidden();
  // There is nothing to say to somebody who has just declined.
  expect(await other.page.getByTestId("screen-active-call").isVisible()).toBe(false);
  await endedWith(ann, "Call declined");

  await call(ann, bo, "voice");
  await expect(ringing).toBeVisible();
  // It still rings, although the server has delivered it.
  await bo.page.reload();
  await bo.page.getByTestId("button-answer-call").click();
  await endedWith(other, "Answered on another device");
  await expectMedia(bo.page, "voice");

  const secondTab = await bo.page.context().newPage();
  await secondTab.goto("/chats");
  // Longer than a tab without a call would be waited for.
  await secondTab.waitForTimeout(6000);
  await expectMedia(ann.page, "voice");
  await ann.page.getByTestId("button-hangup").click();
  await expectChats(secondTab);
});

test("a page that loads anew or has no connection leaves nobody waiting for its call", async ({ person, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  await openChat(ann, roomId);
  await call(ann, bo, "voice");
  await ann.page.reload();
  // It is the new page that tells him.
  await expectChats(ann.page);
  await endedWith(bo, "Missed call");

  await call(ann, bo, "voice");
  await bo.page.getByTestId("button-answer-call").click();
  await expectMedia(ann.page, "voice");
  await bo.page.reload();
  await expectChats(bo.page);
  await endedWith(ann, "Call ended");

  await call(ann, bo, "voice");
  await ann.page.route("**/_matrix/**", (route) => route.abort());
  let lost = 0;
  ann.page.on("requestfailed", (request) => (lost += Number(request.url().includes("/send/im.wyndlark.call.end/"))));
  await ann.page.getByTestId("button-hangup").click();
  // The mark for phones goes out with the call's own last event. That one is encrypted, which may take keys from the
  // server: without a connection, nothing tells when its turn comes.
  await expect.poll(() => lost).toBeGreaterThan(1);
  await ann.page.unroute("**/_matrix/**");
  await endedWith(bo, "Missed call");
  await expectHungUp(ann, bo);
});

test("a call whose invitation gets lost says so, and neither it nor an unsent message stands in the way of the next", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  await openChat(ann, roomId);
  const voiceCall = ann.page.getByTestId("button-voice-call");
  const sent = () => sentTo(front.origin, bo, roomId);

  const undo = front.intercept(({ path }) => (path.includes("/send/m.room.encrypted/") ? "drop" : undefined));
  await voiceCall.click();
  await expect(status(ann)).toHaveText("The call couldn't connect. Check your connection and try again.");
  await ann.page.getByTestId("button-close-call").click();
  await expectHungUp(ann);
  await expect
    .poll(async () => (await sent()).map(({ type, content }) => [type, content.answered]))
    .toEqual([
      ["im.wyndlark.call.ring", undefined],
      ["im.wyndlark.call.end", false],
    ]);

  await ann.page.getByTestId("input-message").fill("Later");
  await ann.page.keyboard.press("Enter");
  await expect(ann.page.getByTestId("message-bubble")).toBeVisible();
  undo();
  await voiceCall.click();
  await expect(status(ann)).toHaveText("Calling...");
  await bo.waitFor(roomId, ({ type }) => type === "m.call.invite");
  expect((await sent()).find(({ type }) => type === "m.room.encrypted")?.content.wyndlark_call).toBe("ringing");
  await ann.page.getByTestId("button-hangup").click();
  // As long as the call's own last events take.
  await ann.page.waitForTimeout(3500);
  await bo.waitFor(roomId, "Later");
  await ann.page.getByTestId("input-message").fill("Now");
  await ann.page.keyboard.press("Enter");
  await bo.waitFor(roomId, "Now");
  expect((await sent()).at(-1)?.content).not.toHaveProperty("wyndlark_call");
});
