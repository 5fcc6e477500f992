/*
 * Covers the devices page from both ends: signing out the ones that have lain unused, and letting
 * a new one in by number or QR code. The first test rewrites the server's device list on its way
 * to the app, since real devices can't be made weeks old, and then tries the devices' own tokens.
 * The second has two pages play the two devices, and steers or counts the checks the app makes on
 * an open offer.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { addDevice, callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { button, openSettings } from "./steps.ts";

const DAY_MS = 24 * 3600_000;

test("unused devices are signed out by password, and those in use can't be", async ({ person, front, homeserver }) => {
  const ann = await person("ann");
  const { page, accessToken: token } = ann;
  const add = () => addDevice(front.origin, ann);
  const [old, older, recent, backInUse] = await Promise.all([add(), add(), add(), add(), add(), add()]);
  // Markup, a character that turns the writing direction round, and 95 more characters of text.
  // The row's height is measured below to show that such a name doesn't stretch it.
  const display_name = `<b>\u202e${"long ".repeat(19)}`;
  await callApi(front.origin, `/devices/${recent.deviceId}`, { method: "PUT", token, body: { display_name } });
  // Days since last use. 31, 35 and 400 count as unused and 29 doesn't, which is why the button
  // speaks of 3. The object is read at each request, so a later change shows in the next list.
  const ages = { [old.deviceId]: 31, [older.deviceId]: 400, [recent.deviceId]: 29, [backInUse.deviceId]: 35 };
  const answerAgain = front.intercept(async ({ method, path }) => {
    if (method !== "GET" || !path.endsWith("/v3/devices")) return undefined;
    // Fetched from the homeserver itself; through the front it would run into this same intercept
    // again.
    const { devices } = await callApi<{ devices: { device_id: string }[] }>(homeserver.url, "/devices", {
      method,
      token,
    });
    // No answer once they are signed out: the list goes without them all the same.
    if (!devices.some(({ device_id }) => device_id === old.deviceId)) return { status: 502 };
    // A device without an entry counts as used one day ago, which keeps the unnamed ones and the
    // browser's own out of the unused.
    const aged = devices.map((one) => ({ ...one, last_seen_ts: Date.now() - (ages[one.device_id] ?? 1) * DAY_MS }));
    return { status: 200, body: { devices: aged } };
  });

  await openSettings(page, "devices");
  await button(page, "Show 1 more").click();
  const row = page.getByTestId(`device-${recent.deviceId}`);
  expect((await row.boundingBox())?.height).toBeLessThan(60);
  await row.click();
  await expect(page.getByText("can't be signed out from here")).toBeVisible();
  await expect(button(page, "Sign out this device")).toBeHidden();
  await expectAccessible(page);
  await button(page, "Close").click();

  // The page has already counted this device as unused, and now it is in use again. It has to be
  // spared although the button still says 3, so the list must be asked for afresh before anything
  // is signed out.
  ages[backInUse.deviceId] = 0;
  await button(page, "Sign out 3 unused devices").click();
  await button(page, "Sign out").click();
  const password = page.getByLabel("Account password");
  await password.fill("a guess");
  await password.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("That password didn't work. Try again.");
  await password.fill(ann.password);
  await password.press("Enter");
  await expect(page.getByTestId("settings-row-devices")).toContainText("6");
  await expect(password).toBeHidden();
  answerAgain();
  const whoami = (account: typeof old) =>
    callApi(front.origin, "/account/whoami", { method: "GET", token: account.accessToken });
  for (const gone of [old, older]) await expect(whoami(gone)).rejects.toThrow("401");
  // No expectation is needed: a refused token would make callApi throw and fail the test.
  for (const kept of [recent, backInUse]) await whoami(kept);
});

/** What a camera would read off the screen. */
async function readQrCode(page: Page): Promise<string | undefined> {
  const { default: jsQR } = await import("jsqr");
  // Waits for the code to be drawn, as a screenshot of the empty box would hold nothing to read.
  await expect(page.getByTestId("new-device-qr").locator("path")).toBeAttached();
  const shot = await page.getByTestId("new-device-qr").screenshot();
  // The browser decodes the screenshot's PNG into raw pixels. Values cross between test and page
  // in serialised form, so the bytes go in as a plain array and the pixels come back as one string
  // of numbers, four to a pixel, which jsQR gets as the clamped array it expects.
  const { width, height, pixels } = await page.evaluate(
    async (bytes) => {
      const picture = await createImageBitmap(new Blob([new Uint8Array(bytes)]));
      const { width, height } = picture;
      const pen = new OffscreenCanvas(width, height).getContext("2d")!;
      pen.drawImage(picture, 0, 0);
      return { width, height, pixels: pen.getImageData(0, 0, width, height).data.join() };
    },
    [...shot],
  );
  return jsQR(Uint8ClampedArray.from(pixels.split(","), Number), width, height)?.data;
}

test("a new device is refused by number and let in by QR code; a closed offer is asked about no more", async ({
  person,
  page: newOne,
  front,
}) => {
  const { page, userId } = await person("ann");
  await openSettings(page, "devices");
  const offer = () => button(page, "Sign in a new device").click();
  // Counts how often the app has asked after its offer, which shows whether it stops once the
  // offer is closed.
  const checks = () => front.requests.filter(({ path }) => path.endsWith("/offered")).length;

  const answerAgain = front.intercept(({ path }) =>
    path.endsWith("/offered") ? { status: 200, body: { status: "expired" } } : undefined,
  );
  await offer();
  await expect(page.getByText("This code has expired.")).toBeVisible();
  answerAgain();
  await button(page, "New code").click();
  await page.getByRole("tab", { name: "Number code" }).click();
  const code = page.getByTestId("new-device-code");
  await expect(code).toHaveText(/^\d{3} \d{3}$/);
  await expectAccessible(page);
  await newOne.goto("/login/phone");
  await newOne.getByTestId("input-phone-signin-code").fill(await code.innerText());
  await newOne.getByTestId("button-phone-signin-claim").click();
  await expect(page.getByText(/^Sign in .+ on .+\?$/)).toBeVisible();
  await button(page, "Not me").click();
  await expect(newOne.getByTestId("text-phone-signin-error")).toContainText("said no");

  await offer();
  await expect(page.getByTestId("new-device-qr")).toBeVisible();
  await page.getByTestId("button-settings-back").click();
  // Leaves a check that was already on its way time to land before counting. The 2.5 seconds after
  // that must add none.
  await page.waitForTimeout(300);
  const before = checks();
  await page.waitForTimeout(2500);
  expect(checks()).toBe(before);

  await offer();
  await newOne.goto(String(await readQrCode(page)).replace("wyndlark:/", ""));
  await button(newOne, "Continue").click();
  await button(page, "Allow").click();
  await expect(newOne).toHaveURL(/\/login\/setup|\/chats/);
  expect(await newOne.evaluate(() => localStorage.getItem("wyndlark_user_id"))).toBe(userId);
  await button(page, "Done").click();
  await expect(page.getByTestId("settings-row-devices")).toContainText("3");
});
