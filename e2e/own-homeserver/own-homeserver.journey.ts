/*
 * Runs the app against a homeserver with ordinary settings, using the fixtures of the recipe. The
 * first test takes two people from an invitation through texts and pictures to a second device, so
 * each step needs the chat that the earlier ones made. The second visits what such a server cannot
 * do and expects either a plain message or no offer at all.
 */
import { expect } from "../harness/journey.ts";
import { uploadFile } from "../harness/peerFiles.ts";
import { expectDrawn, makePicture } from "../media/madeFiles.ts";
import { openChatWith } from "../rooms/steps.ts";
import { attach, row, write } from "../sending/chatOfTwo.ts";
import { button, closeSettings, openSettings } from "../settings/steps.ts";
import { test } from "./recipe.ts";

test("people find each other, talk, show pictures, and read it all on a second device", async ({
  newcomer,
  person,
  peer,
  anotherDevice,
  homeserver,
}) => {
  // The two get their accounts and browsers side by side, and bo's is a phone, which is why the
  // steps below go through the bottom navigation.
  const [ann, bo] = await Promise.all([
    newcomer("ann").then((account) => person(account)),
    newcomer("bo").then((account) => person(account, { phone: true })),
  ]);
  const roomId = await openChatWith(ann.page, bo);
  // The invitation has to be accepted before bo has a chat to write in.
  await bo.page.getByTestId("bottom-nav-contacts").click();
  await bo.page.getByTestId("invitations-entry").click();
  await button(bo.page, "Accept").click();
  await button(bo.page, "Open chat").click();

  await write(ann.page, "The ferry leaves at noon");
  await expect(row(bo.page, "The ferry leaves at noon")).toBeVisible();
  await attach(bo.page, await makePicture(bo.page, "pier.jpg", 400, 300));
  await bo.page.getByTestId("button-send").click();
  await expectDrawn(ann.page.getByTestId("image-pier.jpg").locator("img"), 400);

  // The browser itself fetches a picture within a text, from another origin and with no token of its own.
  const map = await makePicture(bo.page, "map.jpg", 120, 90);
  // The address that the upload returns goes into the message as it is; turning it into something
  // the browser can fetch is left to the app.
  const { url } = await uploadFile(homeserver.url, bo.accessToken, map.buffer, map.mimeType, false);
  const html = { format: "org.matrix.custom.html", formatted_body: `The way: <img src="${url}" alt="map">` };
  // The HTML is written by hand, so it is sent by a peer on bo's account and not through the
  // composer.
  await (await peer(bo)).say(roomId, "The way", html);
  await expectDrawn(ann.page.getByAltText("map"), 120);

  // A fresh page has lost all that was in memory, so the picture must be obtained and drawn anew.
  await ann.page.reload();
  await expectDrawn(ann.page.getByTestId("image-pier.jpg").locator("img"), 400);
  // This device is signed in after everything was sent, so it has to fetch the earlier text and
  // picture and be able to read them.
  const { page } = await anotherDevice(ann);
  await page.getByTestId(`room-${roomId}`).click();
  await expect(row(page, "The ferry leaves at noon")).toBeVisible();
  await expectDrawn(page.getByTestId("image-pier.jpg").locator("img"), 400);
});

// The visitor's page belongs to nobody signed in, which the pages for registering, resetting a
// password and signing in by phone require.
test("what this homeserver lacks is not offered, or says so", async ({ page: visitor, newcomer, person }) => {
  await visitor.goto("/register");
  await expect(visitor.getByTestId("registration-closed")).toBeVisible();
  await visitor.goto("/login/forgot");
  await visitor.getByTestId("input-reset-email").fill("ann@example.org");
  await visitor.getByTestId("input-reset-password").fill("correct horse battery");
  await visitor.getByTestId("button-reset-submit").click();
  await expect(visitor.getByTestId("text-reset-error")).toContainText("This server doesn't send emails.");
  await visitor.goto("/login/phone");
  await visitor.getByTestId("input-phone-signin-code").fill("123456");
  await visitor.getByTestId("button-phone-signin-claim").click();
  await expect(visitor.getByTestId("text-phone-signin-error")).toContainText("isn't available");

  // With registration closed, the account has to come from the newcomer fixture; its password is
  // needed again for the deletion.
  const { page, password } = await person(await newcomer("ann"));
  await page.getByTestId("icon-nav-agents").click();
  await expect(page.getByText("This server can't make accounts for agents.")).toBeVisible();
  await page.getByTestId("icon-nav-chats").click();
  await page.getByTestId("button-new-chat").click();
  // The list must match as a whole, so any further entry in the menu would fail here.
  await expect(page.getByTestId("menu-new").getByRole("menuitem")).toHaveText(["New chat", "Add a contact"]);
  await page.keyboard.press("Escape");
  await openSettings(page, "devices");
  await button(page, "Sign in a new device").click();
  await expect(page.getByRole("alert")).toHaveText("This server can't do that.");
  await closeSettings(page);

  await page.goto("/delete-account");
  await page.getByLabel("Password", { exact: true }).fill(password);
  // This passes both when the button is absent and when it is merely not visible.
  await expect(button(page, "Signed up with Google or Apple? Confirm with it")).toBeHidden();
  // Deleting comes last, since the account cannot be used afterwards.
  await button(page, "Delete account").click();
  await expect(page.getByText("Your account has been deleted.")).toBeVisible();
});
