import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { contentWithRelation } from "../../../model/messages/content/eventContent.ts";
import { getMessagePreviewText } from "../../../model/messages/content/getMessagePreviewText.ts";
import { mergeThreadLists } from "../../../model/threads/mergeThreads.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import type { ThreadMessagePreview, ThreadSummary } from "../../../model/threads/threadSummary.ts";
import { translate } from "../../../text/translate.ts";
import type { OpenChat } from "../../room/openChat.ts";

const countedReplies = (root: MatrixEvent): unknown => root.getServerAggregatedRelation("m.thread");

/** What the server tells of a thread along with its first message. */
export async function threadFromRoot(
  client: MatrixClient,
  roomId: string,
  root: MatrixEvent,
  counted = countedReplies(root),
): Promise<ThreadSummary> {
  const { count, latest_event: latest } = isRecord(counted) ? counted : {};
  const rootMessage = previewOfEvent(root, translate("shared.previews.thread"));
  const lastReply = isRecord(latest) ? previewOfEvent(await toClearEvent(client, roomId, latest)) : undefined;
  return {
    rootEventId: root.getId() ?? "",
    roomId,
    rootMessage,
    replyCount: Number(count) || 0,
    lastReply,
    participants: [...new Set([rootMessage.sender, lastReply?.sender ?? ""].filter(Boolean))],
  };
}

/** For a message from outside of what is loaded: nothing else would say that it has been answered in a thread. */
export async function learnThread({ client, roomId, listThreadsSoon }: OpenChat, root: MatrixEvent): Promise<void> {
  if (!countedReplies(root)) return;
  const thread = await threadFromRoot(client, roomId, root);
  const { getThread, getThreads, replaceThreads } = useThreadsStore.getState();
  const known = getThread(roomId, thread.rootEventId)?.replyCount ?? 0;
  replaceThreads(roomId, mergeThreadLists(getThreads(roomId), [thread]));
  // The message may be from before the deletion of a reply. The list is sure.
  if (thread.replyCount > known) listThreadsSoon();
}

function previewOfEvent(event: MatrixEvent, fallback?: string): ThreadMessagePreview {
  const body = getMessagePreviewText(contentWithRelation(event), fallback);
  return { eventId: event.getId(), sender: event.getSender() ?? "", body, timestamp: event.getTs() };
}
