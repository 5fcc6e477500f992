/*
 * Checks that a member who joins late sees topics that were started before they came. Ann starts
 * two topics in her page, Cy is invited and joins through the API, and Ann then changes one of the
 * topics. Cy's panel must show both with their current status, so the topics have to exist before
 * the join.
 */
import type { Page } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { openChat, topicRow } from "./topics.ts";

/**
 * Needs the topics panel to be open. The last click leaves the new topic's thread for the list, so
 * that the next call finds the button again.
 */
async function startTopic(page: Page, title: string): Promise<void> {
  await page.getByTestId("button-new-topic").click();
  await page.getByTestId("input-topic-title").fill(title);
  await page.getByTestId("button-start-topic").click();
  await page.getByRole("button", { name: "Back to topics" }).click();
}

test("somebody without the old keys has the topics from a member's list", async ({ person, room, homeserver }) => {
  const [ann, cy] = [await person("ann"), await person("cy")];
  const roomId = await room([ann], { name: "Harbour" });
  await openChat(ann.page, roomId);
  await ann.page.getByTestId("topic-summary").click();
  await startTopic(ann.page, "Paint the hull");
  await startTopic(ann.page, "Mend the sails");

  const as = (token: string, path: string, body: object = {}) =>
    callApi(homeserver.url, roomPath(roomId) + path, { token, body });
  await as(ann.accessToken, "/invite", { user_id: cy.userId });
  await as(cy.accessToken, "/join");
  // Before that, Ann's client doesn't share any key with Cy.
  await expect(ann.page.getByTestId("timeline-scroll")).toContainText(`${cy.username} joined`);
  // Only this topic gets a change after the join. "Paint the hull" gets none, so Cy can't learn
  // its title and status from a later change.
  await topicRow(ann.page, "Mend the sails").click();
  await ann.page.getByTestId("button-topic-status").click();
  await ann.page.getByTestId("option-status-working").click();
  await ann.page.getByTestId("button-set-topic-status").click();

  await openChat(cy.page, roomId);
  await cy.page.getByTestId("topic-summary").click();
  await expect(topicRow(cy.page, "Paint the hull")).toContainText("Open");
  await expect(topicRow(cy.page, "Mend the sails")).toContainText("Working");
});
