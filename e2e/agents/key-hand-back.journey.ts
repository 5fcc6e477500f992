/*
 * Checks that the owner's app gives an agent its keys back after a move to another computer, and
 * that it stops doing so once somebody else has joined the chat. Both tests read the answers as
 * events in the agent's chat, picked by type and by the owner as sender.
 */
import { BACKUP_KEY, SIGNING_KEYS } from "../harness/agentKeys.ts";
import { expect, expectChats } from "../harness/journey.ts";
import type { ReadEvent } from "../harness/peer.ts";
import { allow, test } from "./steps.ts";

/** More than the app keeps of a chat, and than one page of its history. */
const MESSAGES_SINCE = 120;

const isKeyReply = ({ type }: ReadEvent) => type === BACKUP_KEY || type === SIGNING_KEYS;

test("an agent installed anew reads its old messages with the keys that the owner's app hands back", async ({
  front: { origin },
  person,
  agent,
  connect,
}) => {
  const ann = await person("ann");
  const atDesk = await agent(ann, "Scout");
  const { chatId } = atDesk;
  await atDesk.say(chatId, "The key is under the mat");
  for (let count = 1; count <= MESSAGES_SINCE; count += 1) await atDesk.say(chatId, `Step ${count}`);
  // The backup has to be complete before the agent stops, as the new installation depends on it
  // for the old messages.
  await atDesk.backedUp();
  atDesk.stop();
  // After the reload the app no longer has in memory what it saw of the chat, and the keys now lie
  // behind 120 messages.
  await ann.page.reload();
  await expectChats(ann.page);

  const move = await connect(atDesk.userId, "Laptop");
  await allow(origin, ann, move);
  const atLaptop = await move.running();
  const events = await atLaptop.events(chatId);
  expect(events.map(({ content }) => content.body)).toContain("The key is under the mat");
  const handedBack = events.filter((event) => isKeyReply(event) && event.sender === ann.userId);
  expect(handedBack).toEqual([
    expect.objectContaining({ type: BACKUP_KEY, encrypted: true }),
    expect.objectContaining({ type: SIGNING_KEYS, encrypted: true }),
  ]);
  // Compares the field names too, so nothing beyond the keys may be sent along.
  expect(handedBack.map(({ content }) => Object.keys(content).toSorted())).toEqual([["key", "version"], ["bundle"]]);
});

test("an agent's keys don't reach somebody who came into its chat later", async ({ person, peer, agent }) => {
  const [ann, bob] = await Promise.all([person("ann"), peer("bob")]);
  const scout = await agent(ann, "Scout");
  const { chatId } = scout;
  const askForKeys = () => scout.send(chatId, {}, `${SIGNING_KEYS}_request`);
  const repliesByAnn = async () =>
    (await scout.events(chatId)).filter((event) => isKeyReply(event) && event.sender === ann.userId);
  // Shows first that the app does answer while the two are alone, or the later silence would prove
  // nothing.
  await askForKeys();
  await expect.poll(repliesByAnn).toHaveLength(1);

  await scout.client.invite(chatId, bob.userId);
  await bob.join(chatId);
  // Starts listening before the request is sent, so that the line in the console can't be missed.
  const refused = ann.page.waitForEvent("console", (line) => line.text().includes(`${bob.userId} came after`));
  await askForKeys();
  await refused;
  await scout.say(chatId, "Anybody?");
  // Once Bob has read a message sent after the refusal, his events are a fair place to look for
  // keys.
  await bob.waitFor(chatId, "Anybody?");
  expect(await repliesByAnn()).toHaveLength(1);
  expect((await bob.events(chatId)).filter(isKeyReply)).toEqual([]);
});
