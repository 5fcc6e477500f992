/*
 * Leaves forms half filled in the ways a user can, by Escape, a press beside the dialog, the Back
 * button, another chat or a reload, and checks what becomes of the input. Two answers are told
 * apart: room settings and rules keep their drafts silently until Cancel, while a new group, a
 * picked selection and a name ask whether to keep editing or discard. The journeys open the same
 * form again and again, so a check often proves both that the last step kept something and that
 * the one before it dropped something.
 */
import type { Page } from "@playwright/test";
import { makeAccount } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { openGoal, startGoal } from "../goals/steps.ts";
import { makePicture } from "../media/madeFiles.ts";
import { openSettings } from "../rooms/steps.ts";
import { choose } from "../sending/chatOfTwo.ts";

/**
 * Dialogs can lie on top of each other, so the wash of the uppermost is taken. The corner is used
 * because a click in the middle, the default, would meet the dialog itself.
 */
const pressBeside = (page: Page) =>
  page
    .locator(".overlay-wash")
    .last()
    .click({ position: { x: 5, y: 5 } });

test("rules and a group's description stay as they were left, until they are saved or cancelled", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  const other = await room([ann], { name: "Notes" });
  // The locator looks the panel up at each use, so it still serves after the reload further down.
  const settings = await openSettings(page, roomId);
  const press = (name: string) => settings.getByRole("button", { name }).click();
  const rules = settings.getByRole("textbox", { name: "Rules for agents" });
  const description = settings.getByLabel("Description");

  await press("Edit room");
  await settings.getByLabel("Room name").fill("Harbour of Hull");
  await description.fill("Boats\nand ships");
  await settings.locator("input[type=file]").setInputFiles([await makePicture(page, "sea.png", 60, 60)]);
  const photo = settings.getByRole("button", { name: "Change photo" }).locator("img");
  await expect(photo).toBeVisible();
  // Leaves the form without Cancel or saving. It leads one step back, not out of the settings, as
  // the next press shows.
  await page.keyboard.press("Escape");
  await press("Admin settings");
  await press("Rules for agents");
  await rules.fill("1. Write tests");
  await page.keyboard.press("Escape");
  await press("Rules for agents");
  await expect(rules).toHaveValue("1. Write tests");
  await rules.fill("1. Write tests\n2. Ask first");
  // The text was changed since the last opening, so it's the newer version that must come back.
  await pressBeside(page);
  // Leaves both the chat and the page, so the drafts can't live in the open panel alone.
  await page.getByTestId(`room-${other}`).click();
  await page.reload();

  await openSettings(page, roomId);
  await press("Admin settings");
  await press("Rules for agents");
  await expect(rules).toHaveValue("1. Write tests\n2. Ask first");
  await press("Cancel");
  await press("Rules for agents");
  // The rules were never saved, so after Cancel the box is empty and not back at an earlier draft.
  await expect(rules).toHaveValue("");
  await press("Back");
  await press("Back");
  await press("Edit room");
  // Cancel in the rules touched that form alone; the room's name, description and photo are still
  // as they were left.
  await expect(settings.getByLabel("Room name")).toHaveValue("Harbour of Hull");
  await expect(description).toHaveValue("Boats\nand ships");
  await expect(photo).toBeVisible();
  await press("Cancel");
  await press("Edit room");
  // With the draft gone, the form shows the room as it is: no photo, the first name and no
  // description.
  await expect(photo).toBeHidden();
  await expect(settings.getByLabel("Room name")).toHaveValue("Harbour");
  await expect(description).toHaveValue("");
});

test("Back leads through a new group step by step, and nothing of it goes without a question", async ({
  person,
  room,
  front,
}) => {
  const [ann, bo] = [await person("ann", { bridge: "android" }), await makeAccount(front.origin, "bo")];
  const { page, bridge } = ann;
  // Sends the app the event of the Android Back button, in place of a press on the device.
  const back = () => bridge.emit("App.backButton", { canGoBack: true });
  await room([ann, bo], { direct: true });
  // The question about unsaved input opens as a further dialog, so the first one is named to keep
  // meaning the group's.
  const dialog = page.getByRole("dialog").first();
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
  async function open(): Promise<void> {
    await page.getByTestId("button-new-chat").click();
    await page.getByTestId("menu-new-chat").click();
  }
  const name = page.getByLabel("Group name");

  await open();
  await page.getByTestId(`select-person-${bo.userId}`).click();
  await press("Next");
  await press("Create a group instead");
  await name.fill("Harbour");
  // One character over the limit of 500: the text is kept and counted, but the group can't be
  // created with it.
  await page.getByLabel("Description").fill("d".repeat(501));
  await expect(dialog).toContainText("501 / 500");
  await expect(page.getByRole("button", { name: "Create group" })).toBeDisabled();
  await page.getByLabel("Description").fill("Boats");
  // Three steps back are taken from here. The first leads from the group's form to the step
  // before, the second to the choice of people with bo still picked, and the third would close the
  // dialog and so brings up the question.
  await back();
  await expect(page.getByRole("button", { name: "Create a group instead" })).toBeVisible();
  await back();
  await expect(page.getByTestId(`select-person-${bo.userId}`)).toHaveAttribute("aria-pressed", "true");
  await back();
  await press("Keep editing");
  await press("Next");
  await press("Create a group instead");
  // Going back through the steps and forward again has kept the name.
  await expect(name).toHaveValue("Harbour");
  await pressBeside(page);
  await press("Keep editing");

  await page.reload();
  await open();
  // After the reload the dialog opens at the group's form right away, without Next in between.
  await expect(name).toHaveValue("Harbour");
  await expect(page.getByLabel("Description")).toHaveValue("Boats");
  await pressBeside(page);
  await press("Discard");
  await expect(dialog).toBeHidden();
  await open();
  // Shows that Discard dropped the picked person along with the texts, and that the dialog starts
  // again at its first step.
  await expect(page.getByTestId(`select-person-${bo.userId}`)).toHaveAttribute("aria-pressed", "false");
  // Nothing is filled in now, so Back closes the dialog without a question.
  await back();
  await expect(dialog).toBeHidden();
});

test("a name, picked messages and picked chats ask before they go, and a name outlasts the page", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  for (const name of ["Choir", "Ferry"]) await room([ann, bo], { name });
  await startGoal(bo, roomId, { title: "Ship it" });
  await bo.say(roomId, "Ahoy");
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
  // Needs a dialog that is open and has something to lose, and ends with it closed and its input
  // discarded. The check comes as a function because it runs afresh after each way of leaving,
  // first Escape and then the press beside.
  async function expectQuestion(isKept: () => Promise<unknown>): Promise<void> {
    for (const leave of [() => page.keyboard.press("Escape"), () => pressBeside(page)]) {
      await leave();
      await press("Keep editing");
      await isKept();
    }
    await page.keyboard.press("Escape");
    await press("Discard");
    await expect(page.getByRole("dialog")).toBeHidden();
  }

  await page.getByTestId(`room-${roomId}`).click();
  await choose(page, "Ahoy", "Forward");
  for (const name of ["Choir", "Ferry"]) await press(name);
  // The number in the button's name shows that both chats are still picked.
  await expectQuestion(() => expect(page.getByRole("button", { name: "Forward (2)" })).toBeEnabled());

  const goal = await openGoal(page, "Ship it");
  await goal.getByTestId("button-add-saved").click();
  await page.getByTestId("add-tab-search").click();
  await page.keyboard.type("ahoy");
  await page.getByTestId("add-candidate").click();
  // The picked message outlasts the reload as well: the button below already offers to add one,
  // without a new search.
  await page.reload();
  await openGoal(page, "Ship it");
  await goal.getByTestId("button-add-saved").click();
  await expectQuestion(() => expect(page.getByRole("button", { name: "Add 1" })).toBeEnabled());

  await page.getByTestId(`room-${roomId}`).click({ button: "right" });
  await page.getByTestId("button-chat-folders").click();
  await page.getByTestId("button-chat-new-folder").click();
  const folder = page.getByTestId("input-folder-name");
  await folder.fill("Boats of Hull");
  await page.keyboard.press("Escape");
  await press("Keep editing");
  await expect(folder).toHaveValue("Boats of Hull");
  // Creates the folder and ticks it for this chat, so the Escape that follows has nothing to ask
  // about.
  await folder.press("Enter");
  await expect(page.getByRole("checkbox", { name: "Boats of Hull" })).toBeChecked();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("tab", { name: "Boats of Hull" })).toBeVisible();

  const name = page.getByLabel("Display name");
  await page.getByTestId("icon-nav-user").click();
  await name.fill("Ann of Hull");
  // Nothing was saved before this, so the name that returns is the unsaved one.
  await page.reload();
  await page.getByTestId("icon-nav-user").click();
  await expect(name).toHaveValue("Ann of Hull");
  await expectQuestion(() => expect(name).toHaveValue("Ann of Hull"));
  await page.getByTestId("icon-nav-user").click();
  // Discard has dropped the draft, and the field shows the account's own name again.
  await expect(name).toHaveValue(ann.username);
});
