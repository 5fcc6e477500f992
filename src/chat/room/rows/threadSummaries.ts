import type { MatrixEvent } from "matrix-js-sdk";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { previewOfRow } from "../../../model/threads/threadFixUps.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import {
  isPlaceholderThreadMessage,
  type ThreadMessagePreview,
  type ThreadSummary,
  UNKNOWN_SENDER,
} from "../../../model/threads/threadSummary.ts";
import { translate } from "../../../text/translate.ts";
import { learnThread } from "../../threads/loading/threadFromRoot.ts";
import type { OpenChat } from "../openChat.ts";
import { messageRow } from "./eventRows.ts";

/** What can't be read has no text: the client's words about the failure are nobody's message. */
export function readablePreview(row: TimelineEvent, fallback = ""): ThreadMessagePreview {
  const preview = previewOfRow(row, fallback);
  return row.decryptionError ? { ...preview, body: fallback } : preview;
}

export const rootPreview = (root: TimelineEvent): ThreadMessagePreview =>
  readablePreview(root, translate("shared.previews.thread"));

export function summarizeThread(
  roomId: string,
  rootEventId: string,
  replies: readonly TimelineEvent[],
  root: TimelineEvent | undefined,
): ThreadSummary {
  const last = replies.at(-1);
  const unknownRoot = {
    sender: UNKNOWN_SENDER,
    body: translate("shared.previews.threadLoading"),
    timestamp: replies[0]?.timestamp ?? 0,
  };
  return {
    rootEventId,
    roomId,
    rootMessage: root ? rootPreview(root) : unknownRoot,
    replyCount: replies.length,
    lastReply: last && readablePreview(last),
    participants: [...new Set(replies.map(({ sender }) => sender))],
  };
}

/** Gives a summary whose root isn't known yet its first message, from the server if need be. */
export async function resolveThreadRoot(chat: OpenChat, rootId: string): Promise<void> {
  const { room, roomId, lookedUp } = chat;
  const { getThread, updateThread } = useThreadsStore.getState();
  const waitingRoot = () => {
    const shown = getThread(roomId, rootId)?.rootMessage;
    return shown && isPlaceholderThreadMessage(shown) ? shown : undefined;
  };
  if (!waitingRoot() || lookedUp.threadRoots.has(rootId)) return;
  lookedUp.threadRoots.add(rootId);
  try {
    const root = room.findEventById(rootId) ?? (await fetchRoot(chat, rootId));
    const row = messageRow(root, roomId);
    // A deleted root keeps its sender and time, and the plain word for a thread.
    const rootMessage = rootPreview(root.isRedacted() ? { ...row, content: {} } : row);
    if (waitingRoot()) updateThread(roomId, rootId, { rootMessage });
  } catch (error) {
    console.warn(`Failed to fetch thread root ${rootId}:`, error);
    const shown = waitingRoot();
    const body = translate("shared.previews.threadUnavailable");
    if (shown) updateThread(roomId, rootId, { rootMessage: { ...shown, body } });
  }
}

/** With the count of its replies, most of which may be older than what is loaded. */
async function fetchRoot(chat: OpenChat, rootId: string): Promise<MatrixEvent> {
  const { client, roomId } = chat;
  const root = await toClearEvent(client, roomId, await client.fetchRoomEvent(roomId, rootId));
  void learnThread(chat, root);
  return root;
}
