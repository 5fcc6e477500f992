import type { Locator } from "@playwright/test";
import { openChat } from "../bubble/bubbles.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { cardIn, cardOf, openWaiting, request, waitingCard } from "./cards.ts";

/** Puts a finger on a button, and lifts it from the same place once something has happened. */
async function press(button: Locator, meanwhile: () => Promise<void>): Promise<void> {
  const box = await button.boundingBox();
  if (!box) throw new Error("There is no such button on the screen");
  const finger = await button.page().context().newCDPSession(button.page());
  const touchPoints = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }];
  await finger.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
  await meanwhile();
  await finger.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

test("a finger answers only what it was put on", async ({ person, agent, room }) => {
  const ann = await person("ann", { phone: true });
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);

  const choice = request("Which pier?", ann, { kind: "choice", options: ["One", "Two", "Three"] });
  const choiceId = await heron.send(roomId, cardOf(choice));
  const options = cardIn(page, choiceId).getByTestId("agent-card-option");
  await press(options.first(), async () => {
    await heron.say(roomId, "A message that moves the card up");
    await expect(page.getByTestId("message-bubble")).toBeInViewport();
  });
  await options.last().tap();
  await expect(cardIn(page, choiceId)).toContainText("You chose: Three");

  await heron.send(roomId, cardOf(request("Delete everything?", ann)));
  const tea = request("Make some tea?", ann);
  const teaId = await heron.send(roomId, cardOf(tea));
  await expect(cardIn(page, teaId)).toBeVisible();
  await page.getByTestId("button-back").click();
  await openWaiting(page);
  await expect(page.getByTestId("waiting-card")).toHaveCount(2);
  await press(waitingCard(page, "Make some tea?").getByRole("button", { name: "Allow" }), async () => {
    await heron.edit(roomId, teaId, cardOf({ ...tea, state: "withdrawn" }));
    await expect(page.getByTestId("waiting-card")).toHaveCount(1);
  });
  await waitingCard(page, "Delete everything?").getByRole("button", { name: "Deny" }).tap();
  await heron.waitFor(roomId, ({ content }) => String(content.body).startsWith("no "));
  const answers = (await heron.texts(roomId)).filter((text) => /^(?:\d|yes|no) /.test(text));
  expect(answers).toEqual([`3 ${choice.id}`, expect.stringMatching(/^no /)]);
});
