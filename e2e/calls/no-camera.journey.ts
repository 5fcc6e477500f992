/*
 * Starts the browser without any capture device and checks that pressing the video button gives
 * ann an explanation, and bo's side no call event at all.
 */
import { expect, openChat, status, test } from "./steps.ts";

test.use({
  // The shared launch options already hold this switch without a value. Chromium goes by the last
  // one given, so it has to be appended after them.
  launchOptions: ({ launchOptions }, provide) =>
    provide({
      ...launchOptions,
      args: [...(launchOptions.args ?? []), "--use-fake-device-for-media-stream=device-count=0"],
    }),
});

test("without a camera there is no video call, and the other side hears nothing of it", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  await openChat(ann, roomId);
  await ann.page.getByTestId("button-video-call").click();
  await expect(status(ann)).toHaveText("No microphone or camera was found.");
  await ann.page.keyboard.press("Escape");
  await expect(ann.page.getByTestId("screen-active-call")).toBeHidden();
  expect((await bo.events(roomId)).filter(({ type }) => type.includes("call"))).toEqual([]);
});
