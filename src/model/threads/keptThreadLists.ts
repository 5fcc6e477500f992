import { getClient } from "../../app/client/clientState.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { cutText } from "../../app/values/cutText.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import {
  isPlaceholderThreadMessage,
  isThreadSummary,
  type ThreadMessagePreview,
  type ThreadSummary,
} from "./threadSummary.ts";

const KEPT_BODY_LENGTH = 200;

/** Each room's threads as the server, or the copy on this device, listed them last in this page. */
export const keptThreadsByRoom = new Map<string, readonly ThreadSummary[]>();

export const keptThreadsKey = (userId: string): string => `wyndlark.threads.${userId}`;

/** The copy on this device: what the server last listed, by room. */
export function readKeptThreads(userId: string): Record<string, ThreadSummary[]> {
  const kept = deviceStorage.readJSON(keptThreadsKey(userId));
  if (!isRecord(kept)) return {};
  return Object.fromEntries(
    Object.entries(kept).map(([roomId, threads]) => [
      roomId,
      Array.isArray(threads) ? threads.filter(isThreadSummary) : [],
    ]),
  );
}

/**
 * Only for lists that come from the server. What was written in an encrypted room never lies on the device in clear, and
 * a text that only stands for a message would stay when the app's language changes.
 */
export function writeKeptThreads(userId: string, roomId: string, threads: readonly ThreadSummary[]): void {
  const isPlain = getClient()?.getRoom(roomId)?.hasEncryptionStateEvent() === false;
  const shorten = (message: ThreadMessagePreview): ThreadMessagePreview => ({
    ...message,
    body: isPlain && !isPlaceholderThreadMessage(message) ? cutText(message.body, KEPT_BODY_LENGTH) : "",
  });
  const kept = threads.map((thread) => ({
    ...thread,
    rootMessage: shorten(thread.rootMessage),
    lastReply: thread.lastReply && shorten(thread.lastReply),
  }));
  deviceStorage.writeJSON(keptThreadsKey(userId), { ...readKeptThreads(userId), [roomId]: kept });
}
