/*
 * Walks one chat from two members to three and back, taking the voice call button as the sign that
 * the app treats it as a chat of two. Ann works in the page, while Bo and Cy act through the
 * server. While Cy is in, Bo's new direct chat must open as a room of its own, with the old one
 * still listed.
 */
import { makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { directChatFor, onServer, openChatWith, openRoomId } from "./steps.ts";

test("a chat of two that a third person comes into is a group until they leave, and the two can open another", async ({
  person,
  front,
}) => {
  const [ann, bo, cy] = await Promise.all([
    person("ann"),
    makeAccount(front.origin, "bo"),
    makeAccount(front.origin, "cy"),
  ]);
  const { page } = ann;
  const anns = onServer(front.origin, ann);
  const cys = onServer(front.origin, cy);
  const shared = await openChatWith(page, bo);
  await onServer(front.origin, bo).act(shared, "join");
  await page.getByTestId("input-message").fill("Ahoy");
  await page.getByTestId("button-send").click();
  await expect(page.getByTestId("button-voice-call")).toBeVisible();
  await anns.act(shared, "invite", { user_id: cy.userId });
  await cys.act(shared, "join");
  await expect(page.getByTestId("chat-member-count")).toContainText("3");
  // The count of 3 has shown that the page knows of Cy, so the hidden button is its answer to
  // that.
  await expect(page.getByTestId("button-voice-call")).toBeHidden();

  // What he wants to say to her alone mustn't end up before the third.
  const forTwo = await makeRoom(front.origin, bo, directChatFor(ann));
  await page.getByTestId("icon-nav-contacts").click();
  await page.getByTestId("invitations-entry").click();
  await page.getByRole("button", { name: "Accept" }).click();
  await page.getByRole("button", { name: "Open chat" }).click();
  expect(await openRoomId(page)).toBe(forTwo);
  await expect(page.getByTestId(`room-${shared}`)).toBeVisible();

  await cys.act(shared, "leave");
  await page.getByTestId(`room-${shared}`).click();
  await expect(page.getByTestId("button-voice-call")).toBeVisible();
  // Sorted on both sides, as the order doesn't matter; a further room would fail the comparison.
  expect((await anns.rooms()).toSorted()).toEqual([forTwo, shared].toSorted());
});
