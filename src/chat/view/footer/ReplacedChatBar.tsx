import { useState } from "react";
import { useNavigate } from "react-router";
import { requireClient } from "../../../app/client/requireClient.ts";
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { continuationOf, replacementOf } from "../../../model/rooms/deadEnd.ts";
import { isJoined } from "../../../model/rooms/findDirectChats.ts";
import { acceptInvite } from "../../../rooms/direct/acceptInvite.ts";
import { translate } from "../../../text/translate.ts";

/** In place of the composer, in a chat that was replaced by a new one. */
export function ReplacedChatBar({ roomId, showError }: { roomId: string; showError(text: string): void }) {
  const navigate = useNavigate();
  const [busy, setBusy] = useState(false);

  async function goOn(): Promise<void> {
    const client = requireClient();
    const room = client.getRoom(roomId);
    const replacement = room && replacementOf(room);
    if (!replacement) return;
    setBusy(true);
    showError("");
    try {
      const next = continuationOf(room) ?? client.getRoom(replacement.roomId);
      const isThere = isJoined(next);
      const server = replacement.by.slice(replacement.by.indexOf(":") + 1);
      const nextId = next && isThere ? next.roomId : await acceptInvite(client, replacement.roomId, server);
      await navigate(chatPath(nextId));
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

  return (
    <div className="chat-foot" data-testid="replaced-chat-bar">
      <p>{translate("chats.view.replaced")}</p>
      <ActionButton tone="primary" busy={busy} onClick={() => void goOn()} data-testid="button-open-replacement">
        {translate("chats.view.openNewChat")}
      </ActionButton>
    </div>
  );
}
