/*
 * Takes the profile page through its photo and its name, on a wide screen and as an Android app,
 * and ends with the list of blocked people and the Enter key setting. Photos are made in memory
 * and framed by real pointer or touch input; the outcome is read from the stored framing, the
 * uploaded picture and the number of uploads. Names are typed and then abandoned in various ways,
 * to see that the question about unsaved changes comes up. Staged failures and delays last until
 * the function returned by front.intercept is called.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { type MadeFile, makePicture } from "../media/madeFiles.ts";
import { button, closeSettings, openSettings } from "./steps.ts";

const SOURCE = "com.wyndlark.avatar_source";
const cropperOf = (page: Page) => page.getByRole("dialog", { name: "Move and scale" });

async function pickPhoto(page: Page, file: MadeFile): Promise<void> {
  await button(page, "Change photo").click();
  // The chooser is caught as an event, and the file is handed to it from memory. Listening has to
  // begin before the click that opens it.
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), button(page, "Choose from library").click()]);
  await chooser.setFiles(file);
}

/**
 * The hover puts the pointer on the middle of the stage, and the move ends at a fixed spot on the
 * page. A positive distance pulls the photo to the right and so brings its left side into the
 * frame.
 */
async function dragPhoto(device: Page, by: number): Promise<void> {
  await device.getByTestId("avatar-crop-stage").hover();
  await device.mouse.down();
  await device.mouse.move(640 + by, 400, { steps: 4 });
  await device.mouse.up();
}

/** A PNG of 800 × 400 whose left half is red and whose right half is clear. */
async function halfClearPicture(page: Page): Promise<MadeFile> {
  const dataUrl = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 800, height: 400 });
    Object.assign(canvas.getContext("2d")!, { fillStyle: "red" }).fillRect(0, 0, 400, 400);
    return canvas.toDataURL("image/png");
  });
  // The data URL carries the PNG as base64 after its comma; a string can leave the page where a
  // canvas can't.
  return { name: "half.png", mimeType: "image/png", buffer: Buffer.from(dataUrl.split(",")[1] ?? "", "base64") };
}

test("a photo is framed, and framed anew on another device without travelling again", async ({
  person,
  anotherDevice,
  front,
}) => {
  const ann = await person("ann");
  const { page, userId, accessToken: token } = ann;
  // A failed read counts as empty, so polling goes on while the account data doesn't exist yet.
  const get = (path: string) => callApi(front.origin, path, { method: "GET", token }).catch(() => ({}));
  const source = (): Promise<Record<string, unknown>> => get(`/user/${userId}/account_data/${SOURCE}`);
  /** The size of the avatar on the server, and the colour in its middle. */
  const avatar = async () => {
    const address = String((await source()).avatar).replace("mxc://", "/_matrix/client/v1/media/download/");
    return await page.evaluate(
      async ({ address, token }) => {
        const blob = await (await fetch(address, { headers: { Authorization: `Bearer ${token}` } })).blob();
        const picture = await createImageBitmap(blob);
        const pen = new OffscreenCanvas(1, 1).getContext("2d")!;
        // Shifted by 256 each way, the middle of a 512 × 512 picture falls on the canvas's single
        // pixel.
        pen.drawImage(picture, -256, -256);
        // Rounds each channel to 0 or 1, so JPEG's small colour errors don't matter: a red of 254,
        // 0, 0 reads "100" and white reads "111".
        const colour = [...pen.getImageData(0, 0, 1, 1).data].slice(0, 3).map((part) => Math.round(part / 255));
        return `${blob.type} ${picture.width}×${picture.height} ${colour.join("")}`;
      },
      { address, token },
    );
  };

  await page.getByTestId("icon-nav-user").click();
  // One byte over 10 MiB, the smallest size that must be refused before any framing starts.
  await pickPhoto(page, { name: "big.jpg", mimeType: "image/jpeg", buffer: Buffer.alloc(10 * 1024 * 1024 + 1) });
  await expect(page.getByText("That photo is 10.0 MB.")).toBeVisible();
  // The name and type say JPEG but the content is text, so this one gets as far as the cropper and
  // fails there.
  await pickPhoto(page, { name: "no.jpg", mimeType: "image/jpeg", buffer: Buffer.from("<script>") });
  await expect(cropperOf(page)).toContainText("can't be opened as a photo");
  await expect(button(page, "Done")).toBeDisabled();
  await button(page, "Cancel").click();

  await pickPhoto(page, await halfClearPicture(page));
  await cropperOf(page).getByRole("slider").fill("2");
  await dragPhoto(page, 600);
  await expectAccessible(page);
  await button(page, "Done").click();
  // The photo is 800 wide and 400 high, so the square frame covers 400 of its pixels at zoom 1 and
  // 200 at zoom 2. Pulled to the left edge, its centre lies at 100 of 800, which is 0.125. That
  // part is all red.
  await expect.poll(source).toMatchObject({ framing: { cx: 0.125, zoom: 2 } });
  const first = await source();
  expect(await get(`/profile/${userId}`)).toMatchObject({ avatar_url: first.avatar });
  expect(await avatar()).toBe("image/jpeg 512×512 100");

  const { page: laptop } = await anotherDevice(ann);
  await laptop.getByTestId("icon-nav-user").click();
  await button(laptop, "Change photo").click();
  await button(laptop, "Adjust current photo").click();
  await expect(cropperOf(laptop).getByRole("slider")).toHaveValue("2");
  // More than enough to reach the other edge, where the frame stops with its centre at 700 of 800,
  // or 0.875. The photo is clear there, and JPEG has no transparency, so the middle comes out
  // white.
  for (let times = 0; times < 2; times += 1) await dragPhoto(laptop, -600);
  const uploads = () => front.requests.filter(({ path }) => path.includes("/media/v3/upload")).length;
  const before = uploads();
  await button(laptop, "Done").click();
  await expect.poll(source).toMatchObject({ original: first.original, framing: { cx: 0.875, zoom: 2 } });
  // One upload, for the newly cut avatar. The original keeps its address from the first device and
  // isn't sent again.
  expect(uploads()).toBe(before + 1);
  expect(await avatar()).toBe("image/jpeg 512×512 111");

  await button(laptop, "Change photo").click();
  await button(laptop, "Remove photo").click();
  await button(laptop, "Change photo").click();
  // Shows that the menu is open, without which the count of 0 below would prove nothing.
  await expect(button(laptop, "Take photo")).toBeVisible();
  await expect(button(laptop, /Adjust current photo|Remove photo/)).toHaveCount(0);
  expect(await get(`/profile/${userId}`)).not.toMatchObject({ avatar_url: expect.stringContaining("mxc") });
});

test("on a phone an unsaved name asks first, a failure is told, and two fingers scale a photo", async ({
  person,
  front,
}) => {
  const { page, bridge, userId, username, accessToken: token } = await person("ann", { bridge: "android" });
  await page.goto("/settings");
  await expect(page.getByTestId("settings-row-language")).toBeVisible();
  await expect(page.getByTestId("settings-row-input")).toBeHidden();
  await button(page, "Edit").click();
  const name = page.getByLabel("Display name");
  await name.fill("   ");
  await expect(button(page, "Save")).toBeDisabled();
  // The spaces around the name are there to be trimmed: the field and the server must both end up
  // with "Ann Lee".
  await name.fill(" Ann Lee ");
  await bridge.emit("App.backButton", { canGoBack: true });
  await button(page, "Keep editing").click();

  const answerAgain = front.intercept(({ path }) => (path.endsWith("/displayname") ? { status: 500 } : undefined));
  await button(page, "Save").click();
  await expect(page.getByText("Your name wasn't saved.")).toBeVisible();
  answerAgain();
  // Pressed again without retyping, so the failed attempt must have left the name in the field.
  await button(page, "Save").click();
  await expect(name).toHaveValue("Ann Lee");
  const profile = await callApi(front.origin, `/profile/${userId}`, { method: "GET", token });
  expect(profile).toMatchObject({ displayname: "Ann Lee" });
  await button(page, "Share ID").click();
  await expect
    .poll(() => bridge.calls("TextShare.share"))
    .toMatchObject([{ text: `Add me on Wyndlark: @${username}` }]);

  await pickPhoto(page, await makePicture(page, "sky.jpg", 600, 600));
  const width = async () => (await page.getByTestId("avatar-crop-stage").locator("img").boundingBox())?.width;
  await expect.poll(width).toBe(335);
  // Playwright's own touchscreen can only tap, so a pinch with two fingers goes through Chromium's
  // DevTools protocol.
  const screen = await page.context().newCDPSession(page);
  const fingers = (type: "touchStart" | "touchMove", gap: number) =>
    screen.send("Input.dispatchTouchEvent", { type, touchPoints: [-gap, gap].map((x) => ({ x: 195 + x, y: 400 })) });
  await fingers("touchStart", 20);
  await fingers("touchMove", 180);
  // The fingers go from 40 pixels apart to 360, nine times as far, but the photo stops growing at
  // four times its 335 pixels.
  await expect.poll(width).toBe(335 * 4);
  // The list is empty because no finger is left on the screen.
  await screen.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await bridge.emit("App.backButton", { canGoBack: true });

  await name.fill("Somebody else");
  await button(page, "More options").click();
  await button(page, "Blocked people").click();
  await button(page, "Discard").click();
  await expect(page.getByText("You haven't blocked anyone.")).toBeVisible();
  await page.getByTestId("button-settings-back").click();
  // "Somebody else" was discarded on the way out, so coming back shows the last saved name.
  await expect(name).toHaveValue("Ann Lee");
});

test("the dialog's own ways out ask about an unsaved name too", async ({ person }) => {
  const { page } = await person("ann");
  await page.getByTestId("icon-nav-user").click();
  const name = page.getByLabel("Display name");
  // Typed but never saved. Escape, the sign-out row and another settings page each have to ask,
  // and the name must still stand after both refusals to leave.
  await name.fill("Ann Lee");
  await name.press("Escape");
  await button(page, "Keep editing").click();
  await page.getByTestId("settings-row-sign-out").click();
  await button(page, "Keep editing").click();
  await expect(name).toHaveValue("Ann Lee");
  await page.getByTestId("settings-row-language").click();
  await button(page, "Discard").click();
  await expect(page.getByTestId("language-auto")).toBeVisible();
  await closeSettings(page);
  await expect(page.getByRole("dialog")).toBeHidden();
});

test("two quick unblocks both hold, and the composer follows the Enter key's page", async ({ person, room, front }) => {
  const ann = await person("ann");
  const { page, accessToken: token } = ann;
  const path = `/user/${ann.userId}/account_data/m.ignored_user_list`;
  const ignored = { "@bo:localhost": {}, "@cy:localhost": {}, "@di:localhost": {} };
  await callApi(front.origin, path, { method: "PUT", token, body: { ignored_users: ignored } });
  await page.getByTestId(`room-${await room([ann], { name: "Harbour" })}`).click();
  await page.getByTestId("icon-nav-user").click();
  await button(page, "More options").click();
  await button(page, "Blocked people").click();
  // Slows the list's requests down so that the second unblock is pressed while the first is still
  // under way. Each write replaces the whole list, so one built on the old list would bring back
  // the person just unblocked.
  const hurry = front.intercept((request) => (request.path.includes("ignored_user") ? { delayMs: 700 } : undefined));
  for (const who of ["cy", "bo"]) await page.getByTestId(`blocked-@${who}:localhost`).getByRole("button").click();
  await expect(button(page, "Unblock")).toHaveCount(1);
  hurry();
  expect(await callApi(front.origin, path, { method: "GET", token })).toEqual({
    ignored_users: { "@di:localhost": {} },
  });

  await closeSettings(page);
  await openSettings(page, "input");
  await page.getByRole("radio", { name: "New line" }).click();
  await expect(page.getByText("Ctrl+Enter sends.")).toBeVisible();
  await closeSettings(page);
  // Found by its new placeholder, so the composer must have taken up the setting without a reload.
  // Enter then adds a line, and the text staying in the field shows that nothing was sent.
  const field = page.getByPlaceholder("Ctrl+Enter to send");
  await field.fill("One");
  await field.press("Enter");
  await expect(field).toHaveValue("One\n");
});
