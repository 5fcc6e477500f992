/*
 * Makes random changes to one chat and checks that a page kept open, the same page reloaded and a
 * device added afterwards all read alike. Talk makes the changes and remembers what was said and
 * pinned; in between, Ann moves about in the watched page, and a laptop wakes now and then to have
 * its unread state checked. The new device is the measure: the other readings are compared with
 * it, and it with what Talk remembers. Talk and the moves share one seeded source of chance, so
 * one draw more or less shifts all later ones.
 */
import { expect, test } from "../harness/journey.ts";
import { pickFrom, seededChance } from "./chance.ts";
import { openChat, readChat } from "./readings.ts";
import { Talk } from "./talk.ts";
import { expectUnread, readWhereTheyWrite } from "./unread.ts";

const WISHED = process.env.RANDOM_TALK;
/** A short one, unless `npm run badday -- --changes` asks for more. */
const TALK = { seed: 5, changes: 40, ...JSON.parse(WISHED || "{}") };
/** Now and then so much is said that what was said before is no longer loaded. */
const CHANGES_BETWEEN_STRETCHES = 25;
/**
 * With 40 changes Ann moves after 6, 12, 18, 24, 30 and 36, and one long stretch comes after 25.
 */
const CHANGES_BETWEEN_LOOKS = 6;

/** For whoever looks for the cause of a difference. */
const tell = (line: string) => void (WISHED && console.log(line));

/** As it stands in one line elsewhere. */
const quoteOf = ({ text, deleted }: { text: string; deleted?: boolean }): string =>
  deleted ? "This message was deleted" : text.replace(/^>|\n.*/g, "");

test(`however three people change a chat, an open page says what a new device says (seed ${TALK.seed})`, async ({
  person,
  anotherDevice,
  peer,
  room,
}) => {
  test.setTimeout(180_000 + TALK.changes * 3000);
  const ann = await person("ann");
  // The first peer belongs to Ann herself. She is in the room as ann already, hence slice(1)
  // below.
  const writers = await Promise.all([peer(ann), peer("bo"), peer("cy")]);
  const intruder = await peer("dee");
  const chance = seededChance(TALK.seed);
  const roomId = await room([ann, ...writers.slice(1), intruder], { name: "Harbour", encrypted: chance() < 0.5 });
  const elsewhere = await room([ann, writers[1]], { name: "Elsewhere", encrypted: false });
  const [first] = await writers[0].events(roomId);
  const { page } = ann;
  const { page: laptop } = await anotherDevice(ann);
  const uncaught: string[] = [];
  page.on("pageerror", (error) => uncaught.push(String(error.stack)));
  await openChat(page, roomId);

  let away = false;
  /** Between an old message that she went to and the latest ones, others are loaded only as she gets there. */
  let wentBack = false;

  /** It only lists the chats, and sleeps in between, or is shut. */
  async function wakeLaptop(): Promise<void> {
    await laptop.context().setOffline(false);
    if (chance() < 0.5) await laptop.reload();
    await expectUnread("the laptop", laptop, writers[0], roomId);
    await laptop.context().setOffline(true);
  }

  /** Ann at the page that is watched. */
  async function look(): Promise<string> {
    // Never offline twice in a row: if she was away, this gives false without drawing a number,
    // and she is back for this look.
    away = !away && chance() < 0.15;
    await page.context().setOffline(away);
    if (away) return "Ann is offline";
    if (chance() < 0.25) {
      await openChat(page, elsewhere);
      wentBack = false;
      await expectUnread("the open page", page, writers[0], roomId);
      await wakeLaptop();
      return "Ann looks elsewhere";
    }
    await openChat(page, roomId);
    const kind = pickFrom(chance, ["the chat", "the threads", "older messages", "a quoted message"]);
    if (kind === "the threads") await page.getByTestId("button-toggle-threads").click();
    if (kind === "older messages") await page.mouse.wheel(0, -3000);
    const quote = page.getByTestId("reply-preview").or(page.getByTestId("pinned-banner").getByRole("button")).first();
    if (kind === "a quoted message" && (await quote.isVisible())) {
      await quote.click();
      wentBack = true;
    }
    return `Ann looks at ${kind}`;
  }

  readWhereTheyWrite(writers[0], roomId);
  const talk = new Talk(chance, writers, intruder, roomId);
  for (let count = 1; count <= TALK.changes; count += 1) {
    tell(await talk.change());
    if (count % CHANGES_BETWEEN_STRETCHES === 0) tell(await talk.chatter());
    if (count % CHANGES_BETWEEN_LOOKS === 0) tell(await look());
  }
  await page.context().setOffline(false);

  await wakeLaptop();
  const { page: newPage } = await anotherDevice(ann);
  await expectUnread("a new device", newPage, writers[0], roomId);
  tell(await talk.blockIntruder());
  // After a jump to an old message the chat is left once and opened anew, so that she is back at
  // the latest ones before the reading.
  if (wentBack) await openChat(page, elsewhere);
  await openChat(page, roomId);
  // Said after all the changes, as a sign that the open page has caught up and can be read.
  const lastId = await writers[0].say(roomId, "That's all");
  await expect(page.locator(`[data-event-id="${lastId}"]`)).toBeVisible();

  const firstId = first?.id ?? "";
  // Read before the reload, which would do away with the state that the page built up while it was
  // open.
  const open = await readChat(page, roomId, firstId);
  await page.reload();
  const reloaded = await readChat(page, roomId, firstId);
  const fresh = await readChat(newPage, roomId, firstId);
  expect.soft(open, "the open page").toEqual(fresh);
  expect.soft(reloaded, "the reloaded page").toEqual(fresh);
  for (const { id, text, edited, deleted, rootId, answers, forwarded = false } of talk.said) {
    const here = rootId ? fresh.inThreads[rootId] : fresh.messages;
    // A message that isn't found reads as "". That fails the check for one that should be there,
    // and passes for a deleted one, which may leave no trace.
    const shown = here?.find(([shownId]) => shownId === id)?.[1] ?? "";
    if (deleted) expect.soft(shown).not.toContain(text);
    else expect.soft(shown).toContain(text.replace("\n", " "));
    if (!deleted) expect.soft(shown.includes("(edited)"), `${text} is edited`).toBe(edited);
    if (!deleted) expect.soft(shown.includes("Forwarded message"), `${text} is forwarded`).toBe(forwarded);
    if (!deleted && answers) expect.soft(shown, "with its quote").toContain(quoteOf(answers));
    // Deleted replies don't count: of three with one taken back, "2 replies" must show. With none
    // left, nothing is checked.
    const replies = talk.said.filter((reply) => reply.rootId === id && !reply.deleted).length;
    if (replies > 0 && !deleted) expect.soft(shown).toContain(replies === 1 ? "1 reply" : `${replies} replies`);
  }
  // Splitting the JSON at its quotes gives each text by itself, so a failure names the very text
  // that still holds the words.
  const places = JSON.stringify(fresh).split('"');
  const left = talk.takenBack().flatMap((text) => places.filter((place) => place.includes(quoteOf({ text }))));
  expect.soft(left, "words that were taken back").toEqual([]);
  const pins = talk.pinned.toReversed().map((message) => expect.stringContaining(quoteOf(message)));
  expect.soft(fresh.pins, "pins").toEqual(pins);
  expect(uncaught).toEqual([]);
});
