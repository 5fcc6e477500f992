import { Bell, BellOff, CircleAlert, LoaderCircle } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { UnconnectedAgentLine } from "../../../agents/connect/UnconnectedAgentLine.tsx";
import { getClient } from "../../../app/client/clientState.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { FileDropOverlay } from "../../../media/composer/attach/FileDropOverlay.tsx";
import { useReturnToWriting, wasUsedLast } from "../../../media/composer/lastUsed.ts";
import { MessageComposer } from "../../../media/composer/MessageComposer.tsx";
import { useFileDrop } from "../../../media/composer/useFileDrop.ts";
import { submitMessage, submitVoice } from "../../../media/sending/submitMessage.ts";
import { threadKey } from "../../../model/messages/timelineEvent.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import type { AttachHandIn } from "../../../model/unsent/composed.ts";
import { translate } from "../../../text/translate.ts";
import { ErrorLine } from "../../view/ErrorLine.tsx";
import { ClosedChatBar } from "../../view/footer/ClosedChatBar.tsx";
import { useChatFacts } from "../../view/useChatFacts.ts";
import { useClosed } from "../../view/useClosed.ts";
import { useComposerTarget } from "../../view/useComposerTarget.ts";
import { useRowActions } from "../../view/useRowActions.ts";
import { ThreadMessages } from "./ThreadMessages.tsx";
import { ThreadTitle } from "./ThreadTitle.tsx";
import { useFollowing } from "./useFollowing.ts";
import { retryThread, useThreadLoading } from "./useThreadLoading.ts";
import { useThreadRows } from "./useThreadRows.ts";

interface OpenThreadProps {
  roomId: string;
  /**
   * The event id of the thread's first message. With the room id it makes the thread's key.
   */
  rootId: string;
  /** Puts the pane's own buttons around the thread's title. */
  head: (title: ReactNode) => ReactNode;
}

/** One thread with its composer. Made anew for each thread. */
export function OpenThread({ roomId, rootId, head }: OpenThreadProps) {
  const rows = useThreadRows(roomId, rootId);
  // The status matters here only while there are no replies: as soon as one row is there, the
  // messages are shown, even if the load failed.
  const status = useThreadLoading(roomId, rootId);
  const follow = useFollowing(roomId, rootId, rows);
  // An empty string means that there is no error; closing the line sets it back to that.
  const [actionError, setActionError] = useState("");
  const actions = useRowActions(roomId, setActionError);
  // The same key under which the thread's rows are stored, so a draft here stays apart from the
  // one of the room and of other threads.
  const draftId = threadKey(roomId, rootId);
  const target = useComposerTarget(draftId);
  // The composer gets this ref as `attachRef`, and files dropped anywhere on the pane are handed
  // in through it. Until it is filled, a drop does nothing.
  const attach = useRef<AttachHandIn>(null);
  const facts = useChatFacts(roomId, getClient()?.getRoom(roomId) ?? undefined);
  const closed = useClosed(facts);
  useReturnToWriting(roomId, true);
  // Without a handler no files are taken: an edit changes a message that exists, and a closed chat
  // has no composer to hand them to.
  const drop = useFileDrop(target.editing || closed ? undefined : (files) => attach.current?.(files));
  // Text and voice messages both go out with this place, which puts them into the thread and not
  // into the room's main timeline.
  const place = { roomId, threadId: rootId };
  // Worked out once, when the pane is made. Later changes of the store or of the last used
  // composer don't alter it, which holds only as long as each thread gets a new pane.
  const [quiet] = useState(() => useThreadsStore.getState().threadCameBack && !wasUsedLast(roomId, draftId));

  return (
    <section className="side threads" aria-label={translate("widgets.topics.thread")} {...drop.handlers}>
      {head(
        <>
          <ThreadTitle roomId={roomId} rootId={rootId} root={rows.root} writable={!closed} />
          {follow.offered && (
            <IconButton
              icon={follow.following ? Bell : BellOff}
              className={follow.following ? "accent" : undefined}
              label={translate(follow.following ? "chats.threads.following" : "chats.threads.notFollowing")}
              aria-pressed={follow.following}
              onClick={follow.toggle}
              data-testid="button-thread-follow"
            />
          )}
        </>,
      )}
      {follow.justUnfollowed && (
        <p className="thread-note" role="status" data-testid="thread-unfollowed-note">
          {translate("chats.threads.unfollowedNote")}
        </p>
      )}
      {rows.replies.length > 0 || status === "loaded" ? (
        <ThreadMessages
          roomId={roomId}
          rootId={rootId}
          rows={rows}
          {...actions}
          onReact={facts.takesReactions ? actions.onReact : undefined}
          onReply={closed ? undefined : target.reply}
          onEdit={closed ? undefined : target.edit}
        />
      ) : (
        <NothingYet failed={status === "error"} onRetry={() => retryThread(roomId, rootId)} />
      )}
      <ErrorLine text={actionError} onClose={() => setActionError("")} testId="thread-action-error" />
      {!closed && <UnconnectedAgentLine roomId={roomId} />}
      {closed ? (
        <ClosedChatBar roomId={roomId} draftId={draftId} closed={closed} facts={facts} showError={setActionError} />
      ) : (
        <MessageComposer
          roomId={roomId}
          keepDraft
          draftId={draftId}
          quiet={quiet}
          placeholder={translate("chats.threads.replyPlaceholder")}
          attachRef={attach}
          focusRequest={target.focusRequest}
          replyTo={target.replyTo}
          onCancelReply={target.cancelReply}
          editingEvent={target.editing}
          onCancelEdit={target.cancelEdit}
          onSend={(composed) => {
            // A message without text, such as files alone, leaves the chosen reply in place for
            // the text that may follow. An edit ends with every send.
            submitMessage({ ...place, ...composed, replyTo: target.replyTo, editing: target.edited });
            if (composed.text) target.cancelReply();
            target.cancelEdit();
          }}
          onSendVoiceMessage={(recording) => submitVoice(place, recording)}
        />
      )}
      {drop.dragging && <FileDropOverlay label={translate("chats.threads.dropFile")} />}
    </section>
  );
}

/**
 * Stands in while there are no replies and the thread isn't "loaded", so "idle" and "latest" show
 * the spinner as well. `loadThread` keeps the status "error" during another try, so the message
 * and its button stay until a reply arrives or the load succeeds.
 */
function NothingYet({ failed, onRetry }: { failed: boolean; onRetry: () => void }) {
  return failed ? (
    <div className="empty min-h-0" role="alert" data-testid="thread-error">
      <CircleAlert className="icon s24 mb-2 text-danger" aria-hidden />
      <p>{translate("chats.threads.loadFailed")}</p>
      <ActionButton onClick={onRetry} data-testid="button-retry-thread">
        {translate("chats.retry")}
      </ActionButton>
    </div>
  ) : (
    <div className="empty min-h-0" role="status" data-testid="thread-loading">
      <LoaderCircle className="icon s24 spin mb-2 text-accent" aria-hidden />
      <p>{translate("chats.threads.loading")}</p>
    </div>
  );
}
