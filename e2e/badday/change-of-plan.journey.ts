/*
 * Changes topics, goals, requests and the flags of another chat at random, and checks that Ann's
 * devices end up listing the same. Work and Flags make changes and tell which state should result;
 * the loop calls them in turn and lets Ann act in the open page, where she also goes offline,
 * shuts the app or answers a request. In the end the open page, the same page reloaded and a
 * laptop that slept are each compared with a new device, and the new device with the expected
 * state.
 */
import { isDeepStrictEqual } from "node:util";
import type { Page } from "@playwright/test";
import { openWaiting, waitingCard } from "../cards/cards.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { between, pickFrom, seededChance } from "./chance.ts";
import { Flags, readFlags } from "./flags.ts";
import { openChat } from "./readings.ts";
import { expectUnread, readWhereTheyWrite, tellWhomItConcerns } from "./unread.ts";
import { Work } from "./work.ts";
import { listWaiting, readWork } from "./workReadings.ts";

const WISHED = process.env.RANDOM_WORK;
/** A short one, unless `npm run badday -- --plans` asks for more. */
const WORK = { seed: 3, plans: 40, ...JSON.parse(WISHED || "{}") };
const CHANGES_BETWEEN_STRETCHES = 20;
const CHANGES_BETWEEN_MOVES = 4;
const CHANGES_BETWEEN_FLAGS = 7;
const READING_LIMIT_MS = 40_000;
/**
 * An entry that stands twice is drawn twice as often: "offline" and "answer" have 2 chances in 10
 * each, "reload" has 1.
 */
const MOVES = [
  "offline",
  "offline",
  "shut",
  "reload",
  "elsewhere",
  "here",
  "answer",
  "answer",
  "change",
  "flag",
] as const;

/** For whoever looks for the cause of a difference. */
const tell = (line: string) => void (WISHED && console.log(line));

test(`however topics, goals and requests change, all devices list the same (seed ${WORK.seed})`, async ({
  person,
  anotherDevice,
  peer,
  agent,
  room,
}) => {
  test.setTimeout(180_000 + WORK.plans * 3000);
  const ann = await person("ann");
  const [annElsewhere, bo] = await Promise.all([peer(ann), peer("bo")]);
  const heron = await agent(ann, "Heron");
  const chance = seededChance(WORK.seed);
  const roomId = await room([ann, bo, heron], { name: "Harbour", encrypted: chance() < 0.7 });
  const otherId = await room([ann, bo], { name: "Elsewhere", encrypted: false });
  const { page } = ann;
  page.setDefaultTimeout(READING_LIMIT_MS);
  const uncaught: string[] = [];
  page.on("pageerror", (error) => uncaught.push(String(error.stack)));
  const laptop = await anotherDevice(ann);
  await openChat(page, roomId);

  const flags = new Flags(chance, annElsewhere, await room([ann], { name: "Attic" }));
  // Writes the folder, still empty, before any flag is read: readFlags opens it by its tab, which
  // has to be there.
  await flags.writeFolder(false);
  readWhereTheyWrite(annElsewhere, roomId);
  for (const each of [annElsewhere, bo, heron]) tellWhomItConcerns(each);
  const work = new Work(chance, [annElsewhere, bo, heron], roomId);
  let away: "offline" | "shut" | undefined;

  async function comeBack(): Promise<void> {
    if (away === "offline") await page.context().setOffline(false);
    if (away === "shut") await page.goto("/chats");
    away = undefined;
  }

  /** What Ann does at the page that is watched. */
  async function move(): Promise<void> {
    // While she is away the sole move is to return, so an absence ends at the next move and no
    // kind is drawn for it.
    if (away) {
      tell(`Ann is back from ${away}`);
      return await comeBack();
    }
    const kind = pickFrom(chance, MOVES);
    tell(`Ann: ${kind}`);
    if (kind === "offline") await page.context().setOffline(true);
    if (kind === "shut") await page.goto("about:blank");
    if (kind === "offline" || kind === "shut") away = kind;
    if (kind === "reload") await page.reload();
    if (kind === "elsewhere") await leaveUnread();
    if (kind === "here") await openChat(page, roomId);
    if (kind === "answer") await answer();
    if (kind === "change") tell(await work.changeInPage(page));
    if (kind === "flag") tell(await flags.changeInPage(page, READING_LIMIT_MS));
  }

  async function leaveUnread(): Promise<void> {
    await openChat(page, otherId);
    await expectUnread("the open page", page, annElsewhere, roomId);
  }

  async function answer(): Promise<void> {
    const { waiting } = work.listed();
    // Waits until the page lists just what is expected, so the title picked from waiting is also
    // one that she can see.
    await expect.poll(() => listWaiting(page), { timeout: READING_LIMIT_MS }).toEqual(waiting);
    const title = waiting.find((each) => each.startsWith("Request"));
    if (!title) return;
    await openWaiting(page);
    const name = pickFrom(chance, ["Allow", "Deny", "Dismiss"]);
    const card = waitingCard(page, title);
    // A press that follows the last one at once counts as its echo.
    await expect(async () => {
      // Each try clicks again as long as the card stays, with limits of 1 s so that a press
      // without effect is soon repeated. If the card has gone meanwhile, the click is left out and
      // the try passes.
      if (await card.isVisible()) await card.getByRole("button", { name }).click({ timeout: 1000 });
      await expect(card).toBeHidden({ timeout: 1000 });
    }).toPass({ timeout: READING_LIMIT_MS });
    await work.settle(title);
    tell(`Ann answers ${title} in the page: ${name}`);
  }

  // Never in step with what the others do.
  const isTimeToMove = (count: number) => count % CHANGES_BETWEEN_MOVES === between(chance, 0, 1);
  for (let count = 1; count <= WORK.plans; count += 1) {
    tell(await work.change());
    if (count % CHANGES_BETWEEN_STRETCHES === 0) tell(await work.chatter());
    if (count % CHANGES_BETWEEN_FLAGS === 0) tell(await flags.changeElsewhere());
    // Draws 0 or 1 each time and compares it with count % 4: at 4 and 5 she moves about half the
    // time, at 6 and 7 never.
    if (isTimeToMove(count)) await move();
    // With 40 plans the laptop goes offline after the 20th and misses the rest until the loop is
    // over.
    if (count === Math.floor(WORK.plans / 2)) await laptop.page.context().setOffline(true);
  }
  await comeBack();
  await laptop.page.context().setOffline(false);
  await leaveUnread();
  await expectUnread("a laptop that slept", laptop.page, annElsewhere, roomId);

  const listed = { ...work.listed(), flags: flags.listed() };
  const { page: newPage } = await anotherDevice(ann);
  await expectUnread("a new device", newPage, annElsewhere, roomId);
  const read = async (device: Page) => {
    const { texts, ...shown } = await readWork(device, roomId);
    return { listed: { ...shown.listed, flags: await readFlags(device, flags.roomId) }, texts };
  };

  async function compare(name: string, device: Page): Promise<void> {
    let [shown, fresh] = [await read(device), await read(newPage)];
    const isRight = () => isDeepStrictEqual(shown, fresh) && isDeepStrictEqual(fresh.listed, listed);
    // What has just arrived takes its time to show.
    for (const end = Date.now() + READING_LIMIT_MS; !isRight() && Date.now() < end;) {
      // The new device is read again along with the other one, since it too may still be taking in
      // the last changes.
      [shown, fresh] = [await read(device), await read(newPage)];
    }
    expect.soft(fresh.listed, "a new device").toEqual(listed);
    expect.soft(shown, name).toEqual(fresh);
  }

  // Has to come before the reload, after which the page no longer shows what it had gathered while
  // open.
  await compare("the open page", page);
  await page.reload();
  await compare("the reloaded page", page);
  await compare("a laptop that slept", laptop.page);
  expect(uncaught).toEqual([]);
});
