import type { MatrixClient } from "matrix-js-sdk";
import { isRecord } from "../../../app/values/isRecord.ts";

/** The threads that the user has chosen to follow or not to follow, by their roots. */
export const THREAD_FOLLOWS_EVENT_TYPE = "im.wyndlark.thread_follows";
/** For so long a reply makes its writer a follower. */
export const THREAD_RECENT_MS = 12 * 60 * 60 * 1000;

export type ThreadFollowChoice = "on" | "off";

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [THREAD_FOLLOWS_EVENT_TYPE]: Record<string, unknown>;
  }
}

export interface ThreadFacts {
  choice?: ThreadFollowChoice;
  rootSender?: string;
  /** Of the topic that the thread is. */
  owner?: string;
  replies: readonly { sender?: string; ts: number }[];
  me: string;
}

/** Up to when the user follows a thread: for good, never, or for some hours after their last reply. */
export function followsUntil({ choice, rootSender, owner, replies, me }: ThreadFacts): number {
  if (choice) return choice === "on" ? Infinity : 0;
  if (rootSender === me || owner === me) return Infinity;
  return replies.reduce((until, { sender, ts }) => (sender === me ? Math.max(until, ts + THREAD_RECENT_MS) : until), 0);
}

export function getThreadFollows(client: MatrixClient): Readonly<Record<string, unknown>> {
  const content: unknown = client.getAccountData(THREAD_FOLLOWS_EVENT_TYPE)?.getContent();
  return isRecord(content) ? content : {};
}

export function getThreadFollow(client: MatrixClient, rootId: string): ThreadFollowChoice | undefined {
  const choice = getThreadFollows(client)[rootId];
  return choice === "on" || choice === "off" ? choice : undefined;
}
