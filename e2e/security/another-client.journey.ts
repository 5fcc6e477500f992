/*
 * Checks that the app and a second client, the peer, can read each other's encrypted messages and
 * files, before and after the homeserver restarts. `say` and `read` work on the client behind a
 * page rather than on its screens, so what is compared is decrypted content. The merged fixtures
 * give both things this needs: access to that client, and a homeserver that the journey can stop
 * and start.
 */
import { mergeTests } from "@playwright/test";
import { appClient, test as withSources } from "../harness/appSources.ts";
import { expect } from "../harness/journey.ts";
import { test as withOwnHomeserver } from "../harness/ownHomeserver.ts";
import type { Person } from "../harness/person.ts";

const test = mergeTests(withSources, withOwnHomeserver);

async function say({ page }: Person, roomId: string, text: string): Promise<void> {
  const client = await appClient(page);
  await client.evaluate((client, { roomId, text }) => client.sendTextMessage(roomId, text), { roomId, text });
}

/** The encrypted messages that the app's client has read, with edits and deletions applied. */
async function read({ page }: Person, roomId: string) {
  const client = await appClient(page);
  return await client.evaluate((client, roomId) => {
    const events = client.getRoom(roomId)?.getLiveTimeline().getEvents() ?? [];
    // An edit is an event of its own, and `getContent` of the message that it replaces already
    // gives the new text, so the edit itself is left out.
    return events
      .filter((event) => event.isEncrypted() && !event.isRedacted() && !event.isRelation("m.replace"))
      .map((event) => event.getContent());
  }, roomId);
}

test("the app and another client read each other, across a restart of the server and on a later device", async ({
  person,
  anotherDevice,
  peer,
  room,
  ownHomeserver,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  const bodies = async (device: Person) => (await read(device, roomId)).map(({ body }) => body);

  await bo.edit(roomId, await bo.say(roomId, "Ferry at ten"), "Ferry at noon");
  await bo.delete(roomId, await bo.say(roomId, "Wrong chat"));
  // Malformed on purpose, with a list as `msgtype` and a number as `body`: the messages after it
  // must still get through.
  await bo.send(roomId, { msgtype: [], body: 42 });
  const timetable = Buffer.from("Noon, two, four");
  const source = await bo.upload(roomId, timetable, "text/plain");
  await bo.send(roomId, { msgtype: "m.file", body: "times.txt", ...source });
  await expect.poll(() => bodies(ann)).toEqual(["Ferry at noon", 42, "times.txt"]);
  const attached = (await read(ann, roomId)).at(-1) ?? {};
  expect(await bo.download(attached)).toEqual(timetable);
  // Fetched by its address alone, without its key, the file must differ from the original.
  expect(await bo.download({ url: attached.file.url })).not.toEqual(timetable);

  await ownHomeserver.stop();
  await expect(bo.texts(roomId)).rejects.toThrow("fetch failed");
  await ownHomeserver.start();
  await say(ann, roomId, "I'll be there");
  expect(await bo.waitFor(roomId, "I'll be there")).toMatchObject({ sender: ann.userId, encrypted: true });
  // The peer lists the edit beside its original, unlike `read`.
  expect(await bo.texts(roomId)).toEqual(["Ferry at ten", "* Ferry at noon", 42, "times.txt", "I'll be there"]);

  const later = await anotherDevice(ann);
  await expect.poll(() => bodies(later)).toEqual(["Ferry at noon", 42, "times.txt", "I'll be there"]);
  await expect(ann.page.getByTestId("backup-offer")).toBeHidden();
});
