import { fetchMessage } from "../../../model/messages/followMessage.ts";
import { threadKey } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { threadRootOf } from "../../../model/threads/threadReplies.ts";
import { ensureThreadLoaded } from "../../threads/loading/ensureThreadLoaded.ts";
import type { OpenChat } from "../openChat.ts";
import { hasRow, loadAround } from "./loadAround.ts";

/** Settles when a message has its row, in the chat or in the given thread. Fails for one that is gone. */
export async function loadJumpTarget(chat: OpenChat, eventId: string, rootId?: string): Promise<void> {
  if (rootId) await loadThreadUpTo(chat, rootId, eventId);
  else if (!(await loadAround(chat, eventId))) throw new Error("Message is unavailable");
}

/** A long thread comes in pages, and the reply is often on the first. */
async function loadThreadUpTo(chat: OpenChat, rootId: string, eventId: string): Promise<void> {
  const isThere = () => hasRow(threadKey(chat.roomId, rootId), eventId);
  let stopWatching: (() => void) | undefined;
  const appeared = new Promise<void>((resolve) => {
    if (isThere()) resolve();
    stopWatching = useTimelineStore.subscribe(() => isThere() && resolve());
  });
  try {
    await Promise.race([appeared, Promise.all([loadAround(chat, rootId), ensureThreadLoaded(chat.roomId, rootId)])]);
  } finally {
    stopWatching?.();
  }
}

/** Nothing for a message of the chat itself, and for one that can't be had: the jump then says so. */
export async function findThreadRootId({ roomId }: OpenChat, eventId: string): Promise<string | undefined> {
  const message = await fetchMessage(roomId, eventId).catch(() => undefined);
  return message && threadRootOf(message);
}
