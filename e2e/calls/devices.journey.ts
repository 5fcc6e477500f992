import type { Person } from "../harness/person.ts";
import { call, devicesInUse, endedWith, expect, expectHungUp, expectMedia, openChat, status, test } from "./steps.ts";

const NO_ACCESS = "Wyndlark can't use your microphone or camera. Allow access in your device settings and try again.";

/** Lets the browser give out these devices only. */
async function allow({ page }: Person, ...devices: string[]): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const { browserContextId } = (await browser.send("Target.getTargetInfo")).targetInfo;
  const { origin } = new URL(page.url());
  for (const name of ["microphone", "camera"]) {
    const setting = devices.includes(name) ? "granted" : "denied";
    await browser.send("Browser.setPermission", { permission: { name }, setting, origin, browserContextId });
  }
}

test("a refused microphone or camera is no dead end: the next try asks again", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  const witness = await peer(bo);
  await openChat(ann, roomId);

  await allow(ann, "camera");
  await ann.page.getByTestId("button-video-call").click();
  await expect(status(ann)).toHaveText(NO_ACCESS);
  await ann.page.getByTestId("button-close-call").click();
  expect((await witness.events(roomId)).filter(({ type }) => type.includes("call"))).toEqual([]);
  await allow(ann, "camera", "microphone");

  // Without the camera it is still a call.
  await allow(bo, "microphone");
  await call(ann, bo, "video");
  await bo.page.getByTestId("button-answer-call").click();
  await expectMedia(bo.page, "video");
  await expect(status(ann)).toHaveText(/Camera paused$/);
  const camera = bo.page.getByTestId("button-toggle-video");
  await camera.click();
  await expect(bo.page.getByRole("alert")).toHaveText(NO_ACCESS);
  await expect(camera).toHaveAccessibleName("Turn on video");
  expect(await devicesInUse(bo.page)).toEqual(["audio"]);
  await allow(bo, "microphone", "camera");
  await camera.click();
  await expect(camera).toHaveAccessibleName("Turn off video");
  await expectMedia(ann.page, "video");
  await bo.page.getByTestId("button-hangup").click();
  await endedWith(ann, "Call ended");

  await allow(bo);
  await call(ann, bo, "voice");
  await bo.page.getByTestId("button-answer-call").click();
  await expect(status(bo)).toHaveText(NO_ACCESS);
  await endedWith(ann, "Call declined");
  await expectHungUp(ann, bo);
});

test("a camera is let go without a connection, and kept when it is wanted back at once", async ({ person, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  const failures: Error[] = [];
  bo.page.on("pageerror", (error) => failures.push(error));
  await openChat(ann, roomId);
  await call(ann, bo, "video");
  await bo.page.getByTestId("button-answer-call").click();
  await expectMedia(ann.page, "video");

  const camera = bo.page.getByTestId("button-toggle-video");
  await bo.page.route("**/send/**", (route) => route.abort());
  await camera.click();
  await expect.poll(() => devicesInUse(bo.page)).toEqual(["audio"]);
  await bo.page.unroute("**/send/**");
  await expect(status(ann)).toHaveText(/Camera paused$/);

  await camera.click();
  await expect(status(ann)).toHaveText(/^0:\d\d$/);
  await bo.page.route("**/send/**", async (route) => {
    await bo.page.waitForTimeout(500);
    await route.continue();
  });
  await camera.click();
  await expect(camera).toHaveAccessibleName("Turn on video");
  await camera.click();
  await expect(camera).toHaveAccessibleName("Turn off video");
  await bo.page.waitForTimeout(1500);
  expect((await devicesInUse(bo.page)).toSorted()).toEqual(["audio", "video"]);
  await expectMedia(ann.page, "video");

  await camera.click();
  await bo.page.getByTestId("button-hangup").click();
  await endedWith(ann, "Call ended");
  await expectHungUp(ann, bo);
  expect(failures).toEqual([]);
});
