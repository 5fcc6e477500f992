/*
 * Presses the buttons of a phone's alerts through the Android bridge and counts the answers that
 * reach the agent's room. The presses come once when the app has only just started, and once while
 * its syncs are held back, with a laptop on the same account answering some cards first. Whatever
 * the page knows at that moment, the earliest answer to a request must remain its only one.
 */
import { test } from "../harness/agents.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { expect } from "../harness/journey.ts";
import { type Asked, cardIn, cardOf, request } from "./cards.ts";

const isAnswer = ({ content }: { content: object }) => "com.wyndlark.response" in content;

test("a request gets one answer, however often and late a phone's alert is pressed", async ({
  person,
  peer,
  agent,
  room,
}) => {
  const ann = await person("ann", { bridge: "android" });
  const { page, bridge } = ann;
  const [laptop, heron] = [await peer(ann), await agent(ann, "Heron")];
  const roomId = await room([ann, heron], { name: "Harbour" });
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();

  const ask = async (title: string) => {
    const asked = request(title, ann);
    return { ...asked, eventId: await heron.send(roomId, cardOf(asked)) };
  };
  type Card = Asked & { eventId: string };
  const press = ({ id, eventId }: Card, answer: string) =>
    bridge.emit("Push.open", { roomId, eventId, answer, requestId: id, threadId: "" });
  const denyOnLaptop = ({ id, eventId }: Card) =>
    laptop.say(roomId, `no ${id}`, {
      "m.relates_to": { "m.in_reply_to": { event_id: eventId } },
      "com.wyndlark.response": { v: 1, request_id: id, answer: "deny" },
    });
  // Waiting for the answer to the last card first makes the list complete up to that point. A
  // superfluous answer to an earlier card would show up as one entry too many.
  const answersTo = async (last: Card) => {
    await heron.waitFor(roomId, (event) => isAnswer(event) && event.content.body.endsWith(last.id));
    return (await heron.events(roomId)).filter(isAnswer).map(({ content }) => String(content.body));
  };

  // The press starts the app.
  await page.goto("about:blank");
  const [copies, migration] = [await ask("Delete the copies?"), await ask("Run the migration?")];
  await denyOnLaptop(copies);
  // The cards and the laptop's denial came while no app was loaded, so the app must learn of them
  // before it acts on the presses.
  await page.goto("/chats");
  await press(copies, "allow");
  await press(migration, "deny");
  await press(migration, "allow");
  const first = [`no ${copies.id}`, `no ${migration.id}`];
  expect(await answersTo(migration)).toEqual(first);

  // The app has slept, and its line still does.
  const [sail, paint] = [await ask("Set sail?"), await ask("Buy the paint?")];
  await expect(cardIn(page, paint.eventId)).toBeVisible();
  const wake = await holdSyncs(page, () => heron.say(roomId, "Well?"));
  await denyOnLaptop(sail);
  // The page's syncs are still held, so its own card can't yet show the laptop's denial. No "yes"
  // may go out all the same.
  await press(sail, "allow");
  await press(paint, "allow");
  expect(await answersTo(paint)).toEqual([...first, `no ${sail.id}`, `yes ${paint.id}`]);
  wake();
  await expect(cardIn(page, sail.eventId)).toContainText("Denied by you");
});
