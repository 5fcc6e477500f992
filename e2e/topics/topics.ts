/*
 * Helpers for the topic tests, for both sides of a chat. Some read or click in a person's page;
 * others send topic events as a peer, with the content built by the app's own model code, so that
 * the tests follow its format.
 */
import type { Locator, Page } from "@playwright/test";
import type { TopicRecord } from "../../src/model/topics/foldTopic.ts";
import { buildTopicStart } from "../../src/model/topics/topicContent.ts";
import { buildTopicUpdate, type TopicUpdate } from "../../src/model/topics/topicUpdate.ts";
import { reply } from "../goals/steps.ts";
import type { Peer } from "../harness/peer.ts";
import type { Person } from "../harness/person.ts";

/** A room's topics as the app keeps them on the device, by their titles. */
export async function keptTopics({ page, userId }: Person, roomId: string): Promise<Record<string, TopicRecord>> {
  // The entry belongs to one user. If it doesn't exist yet, the result is an empty record, so
  // callers can poll.
  const kept = await page.evaluate((key) => localStorage.getItem(key), `wyndlark.topics.${userId}`);
  const rooms: Record<string, Record<string, TopicRecord>> = JSON.parse(kept ?? "{}").topics ?? {};
  // Topics with the same title fall together and the last one wins, so a test that counts entries
  // needs distinct titles.
  return Object.fromEntries(Object.values(rooms[roomId] ?? {}).map((topic) => [topic.title, topic]));
}

/** In the list of a chat's topics. */
export const topicRow = (page: Page, title: string): Locator =>
  page.getByTestId("topic-row").filter({ hasText: title });

export const openChat = (page: Page, roomId: string): Promise<void> => page.getByTestId(`room-${roomId}`).click();

/**
 * Resolves to the ID of the event sent, which changeTopic takes as rootId.
 */
export const startTopic = (peer: Peer, roomId: string, title: string): Promise<string> =>
  peer.send(roomId, buildTopicStart(title, ""));

export const changeTopic = (peer: Peer, roomId: string, rootId: string, change: TopicUpdate): Promise<string> =>
  reply(peer, roomId, rootId, buildTopicUpdate(change));
