/*
 * Exercises the sheet on which a person allows or denies a computer's sign-in for an agent: a lost
 * reply, opposite answers from two devices, malformed requests, and expiry across a reload. A
 * request arrives either through connect, whose number is picked on the sheet before Allow, or as
 * a room message sent by the agent itself with the request as an extra field. Most results are
 * printed or saved as screenshots for reading; the expect calls check whether the sheet is
 * visible.
 */
import type { Page } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { DIRECTORY, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { mine, test } from "../agents/steps.ts";

const sheetOf = (page: Page) => page.getByTestId("allow-computer-sheet");
/**
 * The match is exact because a loose one would let 1 also match 12.
 */
async function pick(page: Page, number: number) {
  await sheetOf(page).getByRole("radio", { name: String(number), exact: true }).check();
}
const press = (page: Page, name: string) => sheetOf(page).getByRole("button", { name }).click();
/**
 * Makes the agent directly and then joins its owner to the agent's room with the owner's token, so
 * that requests sent there can reach the owner.
 */
async function idle(origin: string, ann: any, name: string) {
  const agent = await makeAgent(origin, ann, name);
  await callApi(origin, `${roomPath(agent.roomId)}/join`, { token: ann.accessToken });
  return agent;
}
/**
 * The sheet's text is read only when it is visible, since innerText would otherwise wait for it. A
 * null sheet in the output means none was showing.
 */
const look = async (page: Page) => ({ sheet: await sheetOf(page).isVisible() ? (await sheetOf(page).innerText()).slice(0, 400) : null, url: page.url() });

test("lost reply", async ({ front, person, connect }) => {
  const ann = await person("ann");
  const scout = await idle(front.origin, ann, "Scout");
  await ann.page.goto(`/agents/${encodeURIComponent(scout.userId)}`);
  const signin = await connect(scout.userId, "Desk");
  await pick(ann.page, signin.number);
  // The path is compared whole, so the reply to the answer is lost while other directory requests
  // still work. It is lifted before the second look to show how the page recovers.
  const undo = front.intercept(({ path }) => (path === `${DIRECTORY}/signin/answer` ? "lose" : undefined));
  await press(ann.page, "Allow");
  await ann.page.waitForTimeout(3000);
  console.log("LOST", await look(ann.page), await mine(front.origin, ann));
  await ann.page.screenshot({ path: "/tmp/j/b5p/lost.png" });
  undo();
  await ann.page.waitForTimeout(1000);
  if (await sheetOf(ann.page).isVisible()) await press(ann.page, "Close");
  await ann.page.waitForTimeout(1500);
  console.log("AFTER", await ann.page.getByTestId("agent-page").innerText());
});

test("two answers at once", async ({ front, person, anotherDevice, connect }) => {
  const ann = await person("ann");
  const home = await anotherDevice(ann);
  const scout = await idle(front.origin, ann, "Scout");
  const signin = await connect(scout.userId, "Desk");
  await pick(ann.page, signin.number);
  await expect(sheetOf(home.page)).toBeVisible();
  // The number is picked only on the page that presses Allow. The other sheet has to be visible
  // first, so that the two clicks really compete.
  await Promise.all([press(ann.page, "Allow"), press(home.page, "Deny")]);
  await ann.page.waitForTimeout(3000);
  console.log("TWO", await look(ann.page), await look(home.page), await mine(front.origin, ann));
});

test("hostile", async ({ front, person, agent, room, peer }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const { page } = ann;
  // Collected over the whole loop and printed once at the end, so an entry isn't tied to the case
  // that caused it.
  const errors: string[] = [];
  page.on("pageerror", (e) => errors.push(String(e)));
  page.on("console", (m) => m.type() === "error" && errors.push(m.text().slice(0, 300)));
  const scout = await agent(ann, "Scout");
  const roomId = await room([ann, scout, mal]);
  const now = Date.now();
  // The expiry is fixed before the loop and shared by the cases that don't override it. The fixed
  // waits alone can take 17 × (1.5 + 0.7) = 37.4 seconds of these 60, so adding cases or longer
  // waits may let the last ones expire before they are shown.
  const base = { id: "x", choices: [1, 2, 3], expires_ts: now + 60_000, device_name: "Desk" };
  // The first three replace the whole request; the rest spoil one field of a valid one. From
  // "choices text" on, each has its own id, so it can't be taken for a repeat of a request already
  // denied.
  const cases: [string, unknown][] = [
    ["text", "a"], ["null", null], ["array", [1]],
    ["id num", { ...base, id: 5 }],
    ["id empty", { ...base, id: "" }],
    ["id proto", { ...base, id: "__proto__" }],
    ["choices text", { ...base, id: "c1", choices: "123" }],
    ["choices obj", { ...base, id: "c2", choices: { length: 3 } }],
    ["dup", { ...base, id: "c3", choices: [7, 7, 7] }],
    ["huge", { ...base, id: "c4", choices: [1e300, 1.23456789012345678, -Number.MAX_SAFE_INTEGER] }],
    ["many", { ...base, id: "c5", choices: [{}, 1, "<b>", 2, null, 3] }],
    ["expiry 1e300", { ...base, id: "c6", expires_ts: 1e300 }],
    ["device num", { ...base, id: "c7", device_name: 7 }],
    ["device long", { ...base, id: "c8", device_name: "W".repeat(30_000) }],
    ["device bidi", { ...base, id: "c9", device_name: "\u202Eevil\n\n\n\n\nline\u0000" }],
    ["device empty", { ...base, id: "c10", device_name: "" }],
    ["device blank", { ...base, id: "c11", device_name: "   " }],
  ];
  for (const [what, request] of cases) {
    try {
      // A send may be refused before it reaches the page. That is logged as a result, and the loop
      // moves on without looking for a sheet.
      await scout.send(roomId, { msgtype: "m.text", body: what, "com.wyndlark.signin_request": request });
    } catch (e) { console.log(what, "refused", String(e).slice(0, 100)); continue; }
    await page.waitForTimeout(1500);
    const seen = await look(page);
    console.log(what, JSON.stringify(seen.sheet?.slice(0, 150)));
    if (seen.sheet) {
      await page.screenshot({ path: `/tmp/j/b5p/hostile-${what.replace(/ /g, "-")}.png` });
      // The sheet has to be gone before the next case, or its text would be read as that case's
      // result. If it stays up after Deny, Close is pressed.
      await press(page, "Deny"); await page.waitForTimeout(700);
      console.log("   deny:", JSON.stringify((await look(page)).sheet?.slice(-120)));
      if (await sheetOf(page).isVisible()) await press(page, "Close");
    }
  }
  console.log(errors);
  await page.reload(); await page.waitForTimeout(4000);
  console.log("RELOAD", await look(page));
});

test("expires while open, reload", async ({ front, person, agent, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const scout = await agent(ann, "Scout");
  const roomId = scout.chatId;
  // Twelve seconds must cover the first showing and the reload, because the sheet is expected to
  // be visible again before the request expires.
  const base = { id: "x", choices: [1, 2, 3], expires_ts: Date.now() + 12_000, device_name: "Desk" };
  await scout.send(roomId, { msgtype: "m.text", body: "q", "com.wyndlark.signin_request": base });
  await expect(sheetOf(page)).toBeVisible();
  await page.reload();
  await expect(sheetOf(page)).toBeVisible();
  // Negative while the request is still valid: -4000 means four seconds are left. The same sum
  // after the sheet hides gives a positive delay past the expiry.
  console.log("after reload visible", Date.now() - base.expires_ts);
  const t = Date.now();
  // Nothing is clicked here, so the sheet must go by itself; 60 seconds leaves ample room beyond
  // the 12-second expiry.
  await expect(sheetOf(page)).toBeHidden({ timeout: 60_000 });
  console.log("hidden after expiry by", Date.now() - base.expires_ts);
});
