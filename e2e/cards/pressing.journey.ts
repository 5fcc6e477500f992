/*
 * Checks that a press counts for what was under the finger or pointer when it began, not for what
 * has moved there since. The touch test holds a raw touch down while the agent changes the screen,
 * lifts it, and at the end reads from the chat which answers were really sent. The pointer test
 * asks the browser what lies at a fixed point in the frame where a second request shows up.
 */
import type { Locator } from "@playwright/test";
import { openChat } from "../bubble/bubbles.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { cardIn, cardOf, openWaiting, request, waitingCard } from "./cards.ts";

/** Puts a finger on a button, and lifts it from the same place once something has happened. */
async function press(button: Locator, meanwhile: () => Promise<void>): Promise<void> {
  // The trial waits until the button can be tapped and scrolls it into view without tapping it.
  // The box measured next is therefore where the finger can land.
  await button.tap({ trial: true });
  const box = await button.boundingBox();
  if (!box) throw new Error("There is no such button on the screen");
  // An ordinary tap starts and ends in one call and leaves no room for anything between. The
  // DevTools protocol sends the two halves apart, which ties this helper to Chromium.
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
  // Had the held finger answered with the first option, the card would be closed by now and the
  // third could not be chosen.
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
  // This answer is sent last, so once it reaches the agent a stray yes from the held press would
  // be in the chat before it.
  await waitingCard(page, "Delete everything?").getByRole("button", { name: "Deny" }).tap();
  await heron.waitFor(roomId, ({ content }) => String(content.body).startsWith("no "));
  // Keeps texts that start with a single digit, yes or no and a space. The third option goes out
  // as its number counted from one, so the first entry is 3 and the request's ID.
  const answers = (await heron.texts(roomId)).filter((text) => /^(?:\d|yes|no) /.test(text));
  expect(answers).toEqual([`3 ${choice.id}`, expect.stringMatching(/^no /)]);
});

test("what has just come under the pointer takes no press", async ({ person, agent, room }) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  await heron.send(roomId, cardOf(request("Make some tea?", ann)));
  await openWaiting(page);
  const allow = waitingCard(page, "Make some tea?").getByRole("button", { name: "Allow" });
  await allow.click({ trial: true });
  const { x, y } = (await allow.boundingBox())!;

  /** What a press would hit in the frame in which the other request shows. */
  const hit = page.evaluate(
    ([left, top]) => {
      // The promise is not awaited until the second request has been sent. The observer is thus
      // watching before the card can appear, and the first frame is not missed.
      const { promise, resolve } = Promise.withResolvers<boolean>();
      const look = () => {
        if (!document.querySelector("main")?.textContent.includes("Delete everything?")) return;
        requestAnimationFrame(() => resolve(document.elementFromPoint(left, top)?.closest("button") !== null));
        changes.disconnect();
      };
      const changes = new MutationObserver(look);
      changes.observe(document.body, { childList: true, subtree: true });
      return promise;
    },
    [x + 5, y + 5] as const,
  );
  await heron.send(roomId, cardOf(request("Delete everything?", ann)));
  expect(await hit).toBe(false);
  await waitingCard(page, "Delete everything?").getByRole("button", { name: "Deny" }).click();
  await heron.waitFor(roomId, ({ content }) => String(content.body).startsWith("no "));
});
