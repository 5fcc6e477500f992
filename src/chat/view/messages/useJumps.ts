import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { useSearchParams } from "react-router";
import { latestOf } from "../../../app/waiting/latest.ts";
import { useMessageFocusStore } from "../../../model/messages/messageFocusStore.ts";
import { translate } from "../../../text/translate.ts";
import { uncoverChat } from "../../page/sidePaneStore.ts";
import { findThreadRootId, loadJumpTarget } from "../../room/jump/loadJumpTarget.ts";
import type { OpenChat } from "../../room/openChat.ts";

/** The chat is not kept covered for longer than this by a jump that hangs. */
const OPENING_LIMIT_MS = 10_000;

interface JumpHost {
  /** Once its rows are there. */
  chat: OpenChat | undefined;
  openThread(rootId: string): void;
  /** Takes away what covers the messages. */
  showMessages(): void;
  showError(text: string): void;
}

export interface Jumps {
  jumpTo(eventId: string, threadId?: string): Promise<void>;
  /** For a message of which it isn't known whether it stands in a thread. */
  jumpToAnywhere(eventId: string): Promise<void>;
  /** The message that the address names, until it is on screen. */
  openingAt: string | undefined;
}

/** Brings single messages on screen: on request, and the one that the address names. */
export function useJumps({ chat, openThread, showMessages, showError }: JumpHost): Jumps {
  const [jumps] = useState(latestOf);

  const jumpTo = useCallback(
    async (eventId: string, threadId?: string) => {
      if (!chat || chat.closed.aborted) return;
      const isLatest = jumps.begin();
      showError("");
      if (threadId) {
        showMessages();
        openThread(threadId);
      }
      try {
        await loadJumpTarget(chat, eventId, threadId);
        if (!isLatest() || chat.closed.aborted) return;
        showMessages();
        if (!threadId) uncoverChat();
        useMessageFocusStore.getState().focus(chat.roomId, eventId);
      } catch {
        if (!isLatest()) return;
        uncoverChat();
        showError(translate("chats.view.jumpFailed"));
      }
    },
    [chat, jumps, openThread, showMessages, showError],
  );
  const jumpToAnywhere = useCallback(
    async (eventId: string) => chat && jumpTo(eventId, await findThreadRootId(chat, eventId)),
    [chat, jumpTo],
  );

  const [query, setQuery] = useSearchParams();
  const [pending, setPending] = useState<string>();
  const asked = query.get("event") || undefined;
  // The address changes a moment after it is told to, and the view may be drawn again in between.
  const followed = useRef<URLSearchParams>(undefined);
  useEffect(() => {
    if (!asked || !chat || followed.current === query) return;
    followed.current = query;
    setPending(asked);
    const threadId = query.get("thread");
    const end = () => setPending((current) => (current === asked ? undefined : current));
    setTimeout(end, OPENING_LIMIT_MS);
    void (threadId ? jumpTo(asked, threadId) : jumpToAnywhere(asked)).then(end);
    setQuery(
      [...query].filter(([name]) => name !== "event" && name !== "thread"),
      { replace: true },
    );
  }, [asked, chat, query, setQuery, jumpTo, jumpToAnywhere]);

  const openingAt = asked ?? pending;
  return useMemo(() => ({ jumpTo, jumpToAnywhere, openingAt }), [jumpTo, jumpToAnywhere, openingAt]);
}
