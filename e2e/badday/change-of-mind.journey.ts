import { expect, test } from "../harness/journey.ts";
import { between, seededChance } from "./chance.ts";
import { openChat, readChat } from "./readings.ts";
import { Talk } from "./talk.ts";

const WISHED = process.env.RANDOM_TALK;
/** A short one, unless `npm run badday -- --changes` asks for more. */
const TALK = { seed: 5, changes: 40, ...JSON.parse(WISHED || "{}") };
/** Now and then so much is said that what was said before is no longer loaded. */
const CHANGES_BETWEEN_STRETCHES = 25;
const CHANGES_BETWEEN_LOOKS = 6;

test(`however three people change a chat, an open page says what a new device says (seed ${TALK.seed})`, async ({
  person,
  anotherDevice,
  peer,
  room,
}) => {
  test.setTimeout(120_000 + TALK.changes * 2000);
  const ann = await person("ann");
  const writers = await Promise.all([peer(ann), peer("bo"), peer("cy")]);
  const chance = seededChance(TALK.seed);
  const roomId = await room([ann, ...writers.slice(1)], { name: "Harbour", encrypted: chance() < 0.5 });
  const elsewhere = await room([ann, writers[1]], { name: "Elsewhere", encrypted: false });
  const [first] = await writers[0].events(roomId);
  const { page } = ann;
  const uncaught: string[] = [];
  page.on("pageerror", (error) => uncaught.push(String(error.stack)));
  await openChat(page, roomId);

  const talk = new Talk(chance, writers, roomId);
  const told: string[] = [];
  for (let count = 1; count <= TALK.changes; count += 1) {
    told.push(await talk.change());
    if (count % CHANGES_BETWEEN_STRETCHES === 0) told.push(await talk.chatter());
    if (count % CHANGES_BETWEEN_LOOKS !== 0) continue;
    const look = between(chance, 0, 3);
    told.push(`Ann looks (${look})`);
    if (look === 0) await openChat(page, elsewhere);
    else await openChat(page, roomId);
    if (look === 1) await page.getByTestId("button-toggle-threads").click();
    if (look === 2) await page.mouse.wheel(0, -3000);
  }
  if (WISHED) console.log(told.join("\n"));

  const firstId = first?.id ?? "";
  const open = await readChat(page, roomId, firstId);
  await page.reload();
  const reloaded = await readChat(page, roomId, firstId);
  const { page: newPage } = await anotherDevice(ann);
  const fresh = await readChat(newPage, roomId, firstId);
  expect.soft(open, "the open page").toEqual(fresh);
  expect.soft(reloaded, "the reloaded page").toEqual(fresh);
  for (const { id, text, edited, deleted, rootId } of talk.said) {
    const here = rootId ? fresh.inThreads[rootId] : fresh.messages;
    const shown = here?.find(([shownId]) => shownId === id)?.[1] ?? "";
    if (deleted) expect.soft(shown).not.toContain(text);
    else expect.soft(shown).toContain(text.replace("\n", " "));
    if (!deleted) expect.soft(shown.includes("(edited)"), `${text} is edited`).toBe(edited);
    const replies = talk.said.filter((reply) => reply.rootId === id && !reply.deleted).length;
    if (replies > 0 && !deleted) expect.soft(shown).toContain(replies === 1 ? "1 reply" : `${replies} replies`);
  }
  expect(uncaught).toEqual([]);
});
