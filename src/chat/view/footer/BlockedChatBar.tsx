/*
 * Says that the other person is blocked and offers to undo it. Success isn't handled here: the bar
 * stays until the chat around it no longer counts as blocked.
 */
import { useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { displayNameOrLocalpart } from "../../../model/people/shortUserId.ts";
import { setUserIgnored } from "../../../people/blocked/setUserIgnored.ts";
import { translate } from "../../../text/translate.ts";

/** In place of the composer, in a direct chat with somebody whom the user has blocked. */
export function BlockedChatBar({ userId, showError }: { userId: string; showError(text: string): void }) {
  const [busy, setBusy] = useState(false);
  // Without a client, or a user known to it, only the ID is left to make a name from.
  const name = displayNameOrLocalpart(userId, getClient()?.getUser(userId)?.displayName);

  function unblock(): void {
    // Busy lasts until the call has settled, whether it worked or not, so a failed attempt can be
    // repeated.
    setBusy(true);
    showError("");
    setUserIgnored(userId, false)
      .catch(() => showError(translate("settings.blocked.unblockFailed")))
      .finally(() => setBusy(false));
  }

  return (
    <div className="chat-foot" data-testid="blocked-chat-bar">
      <p>{translate("chats.view.blocked", { name })}</p>
      <ActionButton busy={busy} onClick={unblock} data-testid="button-unblock-chat">
        {translate("chats.view.unblock")}
      </ActionButton>
    </div>
  );
}
