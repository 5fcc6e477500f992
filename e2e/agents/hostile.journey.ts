/*
 * Lets a stranger and his agent send hostile statuses and requests for keys to a user. The first
 * test watches the row of the chat for scripts, requests and changes of size. The second checks
 * that, of all who ask, the user's own agent alone gets an answer.
 */
import { HOSTILE_KEY_REQUESTS, HOSTILE_STATUSES } from "../bubble/hostileEvents.ts";
import { BACKUP_KEY, SIGNING_KEYS } from "../harness/agentKeys.ts";
import { expect } from "../harness/journey.ts";
import { test } from "./steps.ts";

test("whatever a stranger's agent says that it does stays text, and inside its row", async ({
  person,
  peer,
  agent,
  room,
}) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const { page } = ann;
  const finch = await agent(mal, "Finch");
  const chat = await room([finch, ann], { direct: true });
  const harm: string[] = [];
  page.on("pageerror", (error) => harm.push(String(error.stack)));
  page.on("request", (request) => request.url().includes("tracker") && harm.push(request.url()));
  const row = page.getByTestId(`room-${chat}`);
  // Measured before the first status arrives, as the height that the row has to keep.
  const height = (await row.boundingBox())?.height;

  for (const form of ["state", "event"] as const) {
    // The wait for the W's below makes sure that a hostile status is on show when the row is
    // measured.
    for (const status of HOSTILE_STATUSES) await finch.setStatus(chat, status, form);
    await expect(row.getByTestId("agent-status")).toContainText("WWW");
    expect(await row.boundingBox()).toMatchObject({ height });
    expect(await row.evaluate((element) => element.scrollWidth > element.clientWidth)).toBe(false);
    // Replaces the hostile text with a plain one, so the W's in the second pass can't be left over
    // from the first.
    await finch.setStatus(chat, { state: "working", note: `by ${form}` }, form);
    await expect(row.getByTestId("agent-status")).toHaveText(`Working · by ${form}`);
  }
  expect(await page.evaluate(() => "broken" in window)).toBe(false);
  expect(harm).toEqual([]);
});

test("keys go to the user's own agents only", async ({ person, peer, agent, room }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const [scout, finch] = await Promise.all([agent(ann, "Scout"), agent(mal, "Finch")]);
  const shared = await room([ann, mal, finch, scout]);
  // Whatever an answer could be made of lies there.
  for (const sender of [mal, finch, scout]) {
    await sender.send(shared, { version: "1", key: "a key" }, BACKUP_KEY);
    await sender.send(shared, { bundle: {} }, SIGNING_KEYS);
  }
  for (const sender of [mal, finch]) {
    for (const [type, content] of HOSTILE_KEY_REQUESTS) await sender.send(shared, content, type);
  }
  const answers = async () =>
    (await scout.events(shared)).filter(({ type, sender }) => sender === ann.userId && type.startsWith("com.wyndlark"));
  // The one proper request goes last. Its answer shows that the app is at work, and the list must
  // hold exactly this one, so an answer to an earlier request would make it too long.
  await scout.send(shared, {}, `${SIGNING_KEYS}_request`);
  await expect.poll(answers).toMatchObject([{ type: SIGNING_KEYS, content: { bundle: {} } }]);
});
