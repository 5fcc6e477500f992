/*
 * Offers up to two ways out of a replaced chat: joining its successor, and, if drafts are held
 * back, carrying those along to another chat. Both end by navigating to the chat they lead to.
 * Only the joining path reports failure through showError and marks its button as busy, since it
 * has to wait for a client and a join before there is a room to go to.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { requireClient } from "../../../app/client/requireClient.ts";
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { moveDrafts } from "../../../media/composer/moveDrafts.ts";
import { replacementOf } from "../../../model/rooms/deadEnd.ts";
import { touchRoom } from "../../../model/rooms/touchedRooms.ts";
import { chatHoldingBackDrafts } from "../../../rooms/direct/strandedMessages.ts";
import { joinContinuation } from "../../../rooms/joinContinuation.ts";
import { translate } from "../../../text/translate.ts";

/** In place of the composer, in a chat that was replaced by a new one. */
export function ReplacedChatBar({ roomId, showError }: { roomId: string; showError(text: string): void }) {
  const navigate = useNavigate();
  const [busy, setBusy] = useState(false);
  // The roomId in this result is where the drafts go: takeAlong hands it to moveDrafts as the
  // destination. Without a result, the second button is left out and the text is the plain one for
  // a replaced chat.
  const heldBackFrom = chatHoldingBackDrafts(roomId);

  async function goOn(): Promise<void> {
    // The room is read at the click, not while drawing. If it or its replacement can't be found,
    // nothing happens, and the button never turns busy.
    const room = requireClient().getRoom(roomId);
    const replacement = room && replacementOf(room);
    if (!replacement) return;
    setBusy(true);
    showError("");
    try {
      await navigate(chatPath(await joinContinuation(await clientFor(roomId), room)));
    } catch (error) {
      console.error("[ChatView] Failed to join the new chat:", error);
      showError(
        isRefusal(error)
          ? translate("chats.view.newChatClosed", { name: getRoomMemberName(roomId, replacement.by) })
          : translate("chats.view.newChatFailed"),
      );
    } finally {
      setBusy(false);
    }
  }

  // The drafts move before the navigation, so the new chat opens only once they are there. If the
  // move rejects, the user stays in this chat.
  async function takeAlong(nextId: string): Promise<void> {
    await moveDrafts(roomId, nextId);
    touchRoom(roomId);
    await navigate(chatPath(nextId));
  }

  return (
    <div className="chat-foot" data-testid="replaced-chat-bar">
      <p>{translate(heldBackFrom ? "chats.view.heldBack" : "chats.view.replaced")}</p>
      {heldBackFrom && (
        <ActionButton onClick={() => void takeAlong(heldBackFrom.roomId)} data-testid="button-take-along">
          {translate("chats.view.takeAlong")}
        </ActionButton>
      )}
      <ActionButton tone="primary" busy={busy} onClick={() => void goOn()} data-testid="button-open-replacement">
        {translate("chats.view.openNewChat")}
      </ActionButton>
    </div>
  );
}
