/*
 * Checks how a device already signed in lets another one in: by a number tapped on it, by a code
 * scanned or typed, or by a link. Where a test needs only one side in a browser, it plays the
 * other by calling the sign-in service directly, passing on the ids and secrets that an earlier
 * step returned. Several tests press too early or twice, lose an answer or count requests at the
 * front, to show that a sign-in takes one deliberate yes.
 */
import { chromium, devices, type Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { findChromium } from "../harness/findChromium.ts";
import { expect, expectChats, signIn, test } from "../harness/journey.ts";
import type { Person } from "../harness/person.ts";
import { pressAsItComesUp } from "../harness/pressAsItComesUp.ts";
import { writeCodeVideo } from "./codeVideo.ts";

/**
 * Null until a sign-in has stored the user's id, so it serves to prove both that a page is signed
 * in and that it isn't.
 */
const signedInAs = (page: Page) => page.evaluate(() => localStorage.getItem("wyndlark_user_id"));

/** What a signed-in device asks of the sign-in service. */
async function askService(origin: string, step: string, token: string, body: object = {}) {
  const response = await fetch(`${origin}/_synapse/client/wyndlark/signin/v1/${step}`, {
    method: "POST",
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify(body),
  });
  expect(response.ok).toBe(true);
  return await response.json();
}

/** Opens the link of a new device's code on a phone, as its camera does, and any page can. */
async function openScanLink({ bridge }: Person, { request_id: r, scan: s }: { request_id: string; scan: string }) {
  await bridge.emit("App.appUrlOpen", { url: `wyndlark://signin/scan?${new URLSearchParams({ r, s })}` });
}

test("a new device shows a number, and its owner taps it on any device they have", async ({
  newBrowser,
  front,
  account,
}) => {
  const [first, second, newOne] = await Promise.all([1, 2, 3].map(async () => (await newBrowser()).newPage()));
  if (!first || !second || !newOne) throw new Error("No browser");
  for (const page of [first, second]) {
    await signIn(page, account);
    await page.goto("/chats");
  }
  await newOne.goto("/login/phone");
  await newOne.getByRole("button", { name: "Use my username instead" }).click();
  // As the profile shows it.
  await newOne.getByTestId("input-phone-signin-user").fill(`@${account.username}`);
  const askForNumber = async () => {
    await newOne.getByTestId("button-phone-signin-ask").click();
    return await newOne.getByTestId("text-signin-number").innerText();
  };
  const sheet = first.getByTestId("phone-signin-sheet");
  // Asks for the first number while building the pattern. With 42 shown, it matches 17 and not 42,
  // so the press below picks a wrong number.
  const otherThan = new RegExp(`^(?!${await askForNumber()})\\d+$`);
  // The answer takes long, so the user closes the question, and then gets lost on its way back.
  const closed = Promise.withResolvers<void>();
  const restore = front.intercept(async ({ path }) => {
    if (!path.endsWith("/answer")) return undefined;
    // Keeps the reply back until the sheet has been closed, which shows that closing doesn't wait
    // for it.
    await closed.promise;
    return "lose";
  });
  await sheet.getByRole("button", { name: otherThan }).first().click();
  await first.keyboard.press("Escape");
  await expect(sheet).toBeHidden();
  closed.resolve();
  await expect(newOne.getByTestId("text-phone-signin-error")).toContainText("Your phone said no.");
  restore();

  // Asks afresh, with the front passing everything again. Both signed-in devices get the question,
  // and an answer on one takes it off the other.
  const number = await askForNumber();
  await expect(sheet).toContainText("Tap the number shown there.");
  await expect(second.getByTestId("phone-signin-sheet")).toBeVisible();
  await expectAccessible(first);
  await sheet.getByRole("button", { name: number }).click();
  await expect(sheet).toBeHidden();
  await expect(second.getByTestId("phone-signin-sheet")).toBeHidden();
  await expect(newOne).toHaveURL(/\/login\/setup|\/chats/);
  expect(await signedInAs(newOne)).toBe(account.userId);
});

test("a question that comes up by itself takes no keys from who is typing", async ({ front, person, peer, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const roomId = await room([ann], { name: "Harbour" });
  await page.getByTestId(`room-${roomId}`).click();
  const input = page.getByTestId("input-message");
  await input.click();
  await page.keyboard.type("Meet me ");
  await askService(front.origin, "request", "", { user: ann.username });
  const sheet = page.getByTestId("phone-signin-sheet");
  await expect(sheet).toBeVisible();
  // The keys go to whatever has the focus. The message reads "Meet me at the pier" only if the
  // sheet left the focus in the input.
  await page.keyboard.type("at the pier");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("message-bubble")).toHaveText(/Meet me at the pier/);

  await expect(sheet).toBeVisible();
  // Though it doesn't take the focus, the sheet can be reached from the input by two presses of
  // Tab, and closing it gives the focus back.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Tab");
  await expect(sheet.getByRole("button").first()).toBeFocused();
  await page.keyboard.press("Escape");
  await expect(sheet).toBeHidden();
  await expect(input).toBeFocused();

  // A request to verify a device, sent by a second client of the same user, is held to the same
  // rule: typing goes on in the input.
  const crypto = (await peer(ann)).client.getCrypto();
  await crypto?.userHasCrossSigningKeys(ann.userId, true);
  await crypto?.requestOwnUserVerification();
  await expect(page.getByTestId("incoming-device-approval")).toBeVisible();
  await page.keyboard.type("At noon");
  await expect(input).toHaveValue("At noon");
});

test("a press that a question comes up under doesn't answer it", async ({ front, person }) => {
  const ann = await person("ann");
  const { page } = ann;
  const answers = () => front.requests.filter(({ path }) => path.endsWith("/signin/v1/answer")).length;
  const answersBefore = answers();
  // Two strangers: the second question takes the place of the first.
  for (const number of [1, 2]) {
    // Not awaited yet, since the observer has to stand before the question is sent. It presses the
    // first button as soon as a new sheet is in the document, before the browser has drawn it.
    const pressed = page.evaluate(
      () =>
        new Promise<void>((resolve) => {
          // Null in the first round. In the second it is the sheet of the first stranger, which
          // must not be taken for the new one.
          const shown = document.querySelector('[data-testid="phone-signin-sheet"]');
          const watch = new MutationObserver(() => {
            const sheet = document.querySelector('[data-testid="phone-signin-sheet"]');
            if (!sheet || sheet === shown) return;
            watch.disconnect();
            sheet.querySelector("button")?.click();
            resolve();
          });
          watch.observe(document.body, { childList: true, subtree: true });
        }),
    );
    await askService(front.origin, "request", "", { user: ann.username, device_name: `Stranger ${number}` });
    await pressed;
  }
  const sheet = page.getByTestId("phone-signin-sheet");
  await sheet.getByRole("button", { name: "Not me" }).click();
  await expect(sheet).toBeHidden();
  // Neither early press sent an answer: the one that is counted comes from "Not me".
  expect(answers()).toBe(answersBefore + 1);
});

test("a press meant for a window that stood before this one lets nobody in", async ({ front, person }) => {
  const ann = await person("ann", { bridge: "android" });
  const stranger = await askService(front.origin, "scan", "", { device_name: "Wyndlark Safari (Mac)" });
  await openScanLink(ann, stranger);
  const sheet = ann.page.getByTestId("scan-signin-sheet");
  // Waits for the button to work, so that a press without effect below is due to the focus event
  // and not to a sheet just opened.
  await expect(sheet.getByRole("button", { name: "Sign in" })).toBeEnabled();
  await sheet.evaluate(async (shown) => {
    dispatchEvent(new Event("focus"));
    await new Promise((drawn) => setTimeout(drawn, 100));
    // A press from within the page, since Playwright's own click would first wait until the button
    // is enabled.
    shown.querySelector<HTMLElement>("button.primary")?.click();
  });
  await sheet.getByRole("button", { name: "Not me" }).click();
  await expect(sheet).toBeHidden();
  // The service knows only the no: had the press counted, the sign-in would have been allowed
  // before it.
  expect(await askService(front.origin, "wait", "", stranger)).toEqual({ status: "denied" });
});

test("in a browser, a link to a stranger's code asks nothing", async ({ front, person }) => {
  const { page } = await person("ann");
  const stranger = await askService(front.origin, "scan", "", { device_name: "Wyndlark Safari (Mac)" });
  const values = new URLSearchParams({ r: stranger.request_id, s: stranger.scan });
  // Both the link's own path and the chats with the values in the query have to end in the chats
  // without a dialog.
  for (const path of [`/signin/scan?${values}`, `/chats?signin-scan=1&${values}`]) {
    await page.goto(path);
    await expectChats(page);
    await expect(page.getByRole("dialog")).toHaveCount(0);
  }
});

test("a phone lets the device in whose code it scans; an older question no longer counts, and the history is asked for", async ({
  page,
  person,
  front,
  account,
}) => {
  const ticketOf = async (step: string) => (await page.waitForResponse((reply) => reply.url().endsWith(step))).json();
  await page.goto("/login/phone");
  await page.getByRole("button", { name: "Use my username instead" }).click();
  await page.getByTestId("input-phone-signin-user").fill(account.username);
  // The wait comes first in the list, so it is listening before the press sends the request.
  const [asked] = await Promise.all([ticketOf("/request"), page.getByTestId("button-phone-signin-ask").click()]);
  const [shown] = await Promise.all([ticketOf("/scan"), page.getByRole("button", { name: "Scan instead" }).click()]);
  await expect(page.getByTestId("signin-scan-code").locator("path")).toBeAttached();
  const answer = { request_id: asked.request_id, allow: true, number: asked.number };
  // A yes with the right number, given after the page has gone over to scanning. It must not sign
  // the page in.
  await askService(front.origin, "answer", account.accessToken, answer);

  const phone = await person(account, { bridge: "android" });
  expect(await signedInAs(page)).toBeNull();
  // Whom it has let in by a number may read the history without another question. That's not for this device.
  const { number } = await askService(front.origin, "request", "", { user: account.username });
  await phone.page
    .getByTestId("phone-signin-sheet")
    .getByRole("button", { name: `${number}` })
    .click();
  await expect(phone.page.getByTestId("phone-signin-sheet")).toBeHidden();
  // Passes on the ticket that the page got for its code, as if the phone had read it from the
  // screen.
  await openScanLink(phone, shown);
  const sheet = phone.page.getByTestId("scan-signin-sheet");
  await expect(sheet).toContainText("Go on only if you have just scanned a code on it yourself.");
  const allow = sheet.getByRole("button", { name: "Sign in" });
  await expect(allow).not.toHaveAttribute("aria-disabled", "true");
  await allow.click();
  await expect(phone.page).toHaveURL(/\/chats$/);
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  expect(await signedInAs(page)).toBe(account.userId);
  // The yes to the sign-in didn't cover the history: approving the device for that is a question
  // of its own.
  await expect(phone.page.getByTestId("button-device-approval-approve")).toBeEnabled();
});

test("a link signs nobody in to a stranger's account before they say so", async ({ page, front, account }) => {
  const { offer_id: o, scan: s } = await askService(front.origin, "offer", account.accessToken);
  const claims = () => front.requests.filter(({ path }) => path.endsWith("/signin/v1/claim")).length;
  const before = claims();
  await page.goto("/login/email");
  // Started and not awaited, so that it is watching before the link opens and the button appears.
  const pressed = pressAsItComesUp(page, "button-continue-by-link");
  // Without a load of the page, which would end the watch.
  await page.evaluate(
    (path) => {
      // pushState alone fires no popstate, so the event is sent by hand to make the app look at
      // the new address.
      history.pushState(null, "", path);
      dispatchEvent(new PopStateEvent("popstate"));
    },
    `/signin/claim?${new URLSearchParams({ o, s })}`,
  );
  await pressed;
  await expect(page.getByText("Go on only if you have just scanned it yourself.")).toBeVisible();
  const goOn = page.getByRole("button", { name: "Continue" });
  await expect(goOn).not.toHaveAttribute("aria-disabled", "true");
  await expectAccessible(page);
  expect(claims()).toBe(before);
  // Two quick presses and the reload after them must make one claim in all, or the count at the
  // end would be off.
  await goOn.dblclick();
  await expect(page.getByText("Allow it on your other device")).toBeVisible();
  await page.reload();
  await expect(page.getByTestId("input-phone-signin-code")).toBeVisible();
  expect(claims()).toBe(before + 1);
});

/** As Chinese keyboards may write digits. */
const wide = (digits: string) => digits.replaceAll(/\d/g, (digit) => String.fromCodePoint(0xff10 + Number(digit)));

test("a code typed from a signed-in device lets this one in, unless its owner says no", async ({
  page,
  front,
  account,
}) => {
  await page.goto("/login/phone");
  const claim = async (code: string) => {
    await page.getByTestId("input-phone-signin-code").fill(code);
    await page.getByTestId("button-phone-signin-claim").click();
  };
  const decide = async (allow: boolean) => {
    const { code, offer_id } = await askService(front.origin, "offer", account.accessToken);
    // With the code 482915 this types 482, a space and a full-width 915, where the 5 becomes
    // 0xff10 + 5 = U+FF15.
    await claim(`${code.slice(0, 3)} ${wide(code.slice(3))}`);
    await expect(page.getByText("Allow it on your other device")).toBeVisible();
    await askService(front.origin, "decide", account.accessToken, { offer_id, allow });
  };
  await claim("12 34");
  const error = page.getByTestId("text-phone-signin-error");
  await expect(error).toHaveText("Enter the 6 digits shown there.");
  await claim("000000");
  await expect(error).toContainText("already used or has expired");
  await decide(false);
  await expect(error).toHaveText("Your other device said no. Nothing was signed in.");

  const without = front.intercept(({ path }) => (path.endsWith("/claim") ? { status: 404 } : undefined));
  // The same digits as above, now with the claim path answering 404, so the message has to tell a
  // server without the service from a used code.
  await claim("000000");
  await expect(error).toContainText("isn't available yet");
  without();
  // The owner's yes comes through, but the login that follows it is refused. Only POST is caught,
  // because GET on that path asks for the ways to sign in.
  const lapsed = { status: 403, body: { errcode: "M_FORBIDDEN", error: "Invalid login token" } };
  const late = front.intercept(({ method, path }) =>
    method === "POST" && path.endsWith("/v3/login") ? lapsed : undefined,
  );
  await decide(true);
  await expect(error).toHaveText("That took too long. Try again.");
  late();
  await decide(true);
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  expect(await signedInAs(page)).toBe(account.userId);
});

test("a phone reads the code with its camera, and lets go of it", async ({ front, account }, info) => {
  const { offer_id, scan } = await askService(front.origin, "offer", account.accessToken);
  const film = info.outputPath("camera.y4m");
  await writeCodeVideo(film, `wyndlark://signin/claim?o=${offer_id}&s=${scan}`);
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: [
      "--use-fake-ui-for-media-stream",
      "--use-fake-device-for-media-stream",
      `--use-file-for-fake-video-capture=${film}`,
    ],
  });
  const page = await browser.newPage({ ...devices["Pixel 7"], locale: "en-GB", permissions: ["camera"] });
  // Runs before the page's own scripts, so the app finds the failing reader and the wrapped camera
  // call from the start.
  await page.addInitScript(() => {
    // Some phones have a reader of their own that always fails.
    class BrokenReader {
      static getSupportedFormats = async () => ["qr_code"];
      detect = () => Promise.reject(new Error("No vision service"));
    }
    Reflect.set(window, "BarcodeDetector", BrokenReader);
    // Bound, since getUserMedia fails when it is called without its mediaDevices object.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      Reflect.set(window, "camera", stream.getVideoTracks()[0]);
      return stream;
    };
  });
  await page.goto(`${front.origin}/login/phone`);
  await page.getByRole("button", { name: "Scan its QR code" }).click();
  await expect(page.getByText("Allow it on your other device")).toBeVisible();
  // A track reads "ended" once it has been stopped, so the camera is let go before the owner has
  // decided.
  expect(await page.evaluate(() => Reflect.get(window, "camera").readyState)).toBe("ended");
  await askService(front.origin, "decide", account.accessToken, { offer_id, allow: true });
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  expect(await signedInAs(page)).toBe(account.userId);
  await browser.close();
});
