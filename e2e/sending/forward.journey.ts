/*
 * Forwards one edited reply to three chats, of which the first takes it, the second loses its
 * connection and the third refuses. The failed two are then chosen again, with the fault lifted.
 * In the end each chat must hold exactly one copy, with the edited text and without the quote, the
 * formatting or the relation to the question.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { choose, isSend, row, test } from "./chatOfTwo.ts";

test("a forwarded reply says what its bubble says, once in each chat, whatever became of the first try", async ({
  person,
  peer,
  room,
  fault,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const names = ["Calm", "Cut off", "Refusing"];
  const source = await room([ann, bo], { name: "Source" });
  const targets = await Promise.all(names.map((name) => room([ann, bo], { name })));
  const question = await bo.say(source, "The secret?");
  const reply = await bo.say(source, `> <${bo.userId}> The secret?\n\nLater`, {
    format: "org.matrix.custom.html",
    formatted_body: "<mx-reply>The secret?</mx-reply><b>Later</b>",
    "m.relates_to": { "m.in_reply_to": { event_id: question } },
  });
  await bo.edit(source, reply, "Tomorrow");
  await page.getByTestId(`room-${source}`).click();
  await expect(row(page, "Tomorrow")).toBeVisible();

  await choose(page, "Tomorrow", "Forward");
  const sheet = page.getByRole("dialog", { name: "Forward message" });
  await sheet.getByRole("searchbox").fill("nowhere");
  await expect(sheet).toContainText("No matching conversations");
  await sheet.getByRole("searchbox").clear();
  for (const name of names) await sheet.getByRole("button", { name }).click();

  // The position of the room in `targets` picks the outcome: 0 lets the request through, 1 drops
  // it, 2 answers 403. Requests that aren't sends count as 0, and a send to some other room gives
  // -1, which finds no entry and passes too. The path carries the room id encoded, hence the
  // decoding.
  const undo = fault((request) => {
    const target = isSend(request) ? targets.findIndex((id) => decodeURIComponent(request.path).includes(id)) : 0;
    return ([undefined, "drop", { status: 403, body: { errcode: "M_FORBIDDEN" } }] as const)[target];
  });
  await sheet.getByRole("button", { name: "Forward (3)" }).click();
  await expect(sheet.getByRole("alert")).toContainText("Couldn’t forward to 2 conversations.");
  await expect(sheet.getByRole("button", { name: "Calm" })).toBeDisabled();
  await expectAccessible(page);
  undo();
  // The chat that was cut off gets its copy by itself, while the user still believes that it failed.
  await bo.waitFor(targets[1] ?? "", "Tomorrow");
  await expect(sheet.getByRole("button", { name: "Forward (2)" })).toBeEnabled();
  await sheet.getByRole("button", { name: "Close forwarding" }).click();
  // "Cut off" already has its copy by now, so this second round must not add another there; the
  // count at the end would show it.
  await choose(page, "Tomorrow", "Forward");
  for (const name of names.slice(1)) await sheet.getByRole("button", { name }).click();
  await sheet.getByRole("button", { name: "Forward (2)" }).click();
  await expect(sheet).toBeHidden();

  for (const target of targets) {
    const copies = (await bo.events(target)).filter(({ type }) => type === "m.room.message");
    expect(copies.map(({ content }) => content)).toEqual([
      { msgtype: "m.text", body: "Tomorrow", "com.wyndlark.forwarded": { sender: bo.userId } },
    ]);
  }
});
