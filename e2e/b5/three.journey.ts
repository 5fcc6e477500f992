/*
 * Edits a team under awkward conditions: two devices holding the same form, the owner leaving the
 * room during an edit, and the agent directory failing during a save. A team is a room whose state
 * holds a record of its roles, so the tests create the room with that record in place and then
 * open its edit page. Expect calls make sure that a form is loaded before it is used, and the
 * outcomes are printed from the page text and from the room state.
 */
import type { Page } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { DIRECTORY } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { mine, read, test } from "../agents/steps.ts";

/**
 * Runs of newlines become " | ", so that a whole page fits on one log line.
 */
const pageOf = async (page: Page) => (await page.locator("body").innerText()).replace(/\n+/g, " | ").slice(0, 1200);
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const record = (content: object) => ({ create: { initial_state: [{ type: "com.wyndlark.team", state_key: "", content }] } });

test("team from two devices", async ({ front, person, anotherDevice, agent, room }) => {
  const ann = await person("ann");
  const home = await anotherDevice(ann);
  // The awaits inside the array run in order, so the agents are made one after another.
  const [heron, finch, wren] = [await agent(ann, "Heron"), await agent(ann, "Finch"), await agent(ann, "Wren")];
  const roles = { [ann.userId]: "lead", [finch.userId]: "qa", [heron.userId]: "build" };
  const team = { version: 1, shape: "build-qa", rules: 1, name: "Checkout", goal: "Ship it", roles };
  // Wren is left out of the room and the roles, to be added through the form. The inner create
  // object is spread so that initial_state sits beside topic in a single create object.
  const roomId = await room([ann, heron, finch], { name: "Checkout", create: { topic: "Ship it", ...record(team).create } });
  const state = (type: string, key = "") => read(front.origin, ann, `${roomPath(roomId)}/state/${type}/${key}`);
  const edit = `/agents/teams/${encodeURIComponent(roomId)}/edit`;
  // Both forms load before either is changed, so home's starts from the team without Wren.
  await ann.page.goto(edit); await home.page.goto(edit);
  await expect(home.page.getByLabel("Team name")).toHaveValue("Checkout");
  await expect(ann.page.getByLabel("Team name")).toHaveValue("Checkout");
  // ann adds Wren
  await button(ann.page, "Add a member").click();
  // The new member's row is the last one, which is why last() picks its fields here and on the
  // next line.
  await ann.page.getByLabel("Role, e.g. Review").last().fill("Docs");
  await ann.page.getByRole("tab", { name: "Select" }).last().click();
  await button(ann.page, "Choose an agent").click();
  await ann.page.getByTestId(`agent-option-${wren.userId}`).click();
  await button(ann.page, "Save").click();
  // Ann, Heron, Finch and now Wren. Waiting for this count means that the save has shown on the
  // page before the state is read.
  await expect(ann.page.getByText("Members (4)")).toBeVisible();
  console.log(await state("com.wyndlark.team"));
  await ann.page.waitForTimeout(1500);
  // home renames with its older form
  await home.page.getByLabel("Team name").fill("Checkout B");
  await button(home.page, "Save").click();
  await home.page.waitForTimeout(3000);
  console.log("HOME", home.page.url(), await pageOf(home.page));
  // Read together, these show whether the rename from the older form kept Wren: her role in the
  // record, her membership of the room, and the new name.
  console.log(await state("com.wyndlark.team"), await state("m.room.member", encodeURIComponent(wren.userId)), await state("m.room.name"));

  // the team goes while it is edited
  await home.page.goto(edit);
  await expect(home.page.getByLabel("Team name")).toHaveValue("Checkout B");
  await home.page.getByLabel("Team name").fill("Typed for long");
  // Membership belongs to the account and not to a device, so leaving with ann's token also takes
  // the room from home, which still has an unsaved name typed in.
  await callApi(front.origin, `${roomPath(roomId)}/leave`, { token: ann.accessToken });
  await home.page.waitForTimeout(2000);
  console.log("LEFT", await pageOf(home.page));
});

test("directory gone while a team is edited", async ({ front, person, agent, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const heron = await agent(ann, "Heron");
  const roles = { [ann.userId]: "lead", [heron.userId]: "build" };
  const team = { version: 1, shape: "build-qa", rules: 1, name: "Checkout", goal: "Ship it", roles };
  const roomId = await room([ann, heron], { name: "Checkout", create: { topic: "Ship it", ...record(team).create } });
  await page.goto(`/agents/teams/${encodeURIComponent(roomId)}/edit`);
  // Set after the edit page has been opened, and matched by prefix, so it covers any directory
  // path from here on.
  const undo = front.intercept(({ path }) => (path.startsWith(DIRECTORY) ? "drop" : undefined));
  await button(page, "Add a member").click();
  await page.getByLabel("Role, e.g. Review").last().fill("Docs");
  // The new row has a role but no agent chosen from a list, and the directory can't be reached at
  // this point.
  await button(page, "Save").click();
  await page.waitForTimeout(2500);
  console.log("GONE", await pageOf(page));
  undo();
  // Nothing is typed again, so this save depends on the form having kept its contents through the
  // failure. The ids printed afterwards show whether an agent besides Heron now exists.
  await button(page, "Save").click();
  await page.waitForTimeout(4000);
  console.log("BACK", await pageOf(page), (await mine(front.origin, ann)).map((a) => a.user_id));
  await page.screenshot({ path: "/tmp/j/b5p/connect-new.png" });
});
