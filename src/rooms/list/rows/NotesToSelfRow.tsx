/*
 * Draws a row that looks like a chat and, on a click, gets the notes room from
 * `ensureNotesToSelfRoom` and goes to it. While that runs, `busy` disables the button and changes
 * the second line. A failure is logged and reported to the parent through `onError`, and the row
 * can then be clicked again.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { getClient } from "../../../app/client/clientState.ts";
import { nextClient } from "../../../app/client/sending/clientFor.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { useProfileStore } from "../../../model/people/profileStore.ts";
import { selfDisplayName } from "../../../model/rooms/selfDisplayName.ts";
import { translate } from "../../../text/translate.ts";
import { ensureNotesToSelfRoom, notesToSelfTitle } from "../../notesToSelf.ts";

/** Offers the user's notes to self while they have none. */
export function NotesToSelfRow({ onError }: { onError: (text: string) => void }) {
  const [busy, setBusy] = useState(false);
  const navigate = useNavigate();
  // The client learns the user's name from their rooms, and a newcomer has none.
  const { displayName, avatarUrl } = useProfileStore();
  const client = getClient();
  // This return has to stay below the hooks, which React needs in the same order on every draw.
  if (!client) return null;

  async function open(): Promise<void> {
    setBusy(true);
    try {
      // The steps run from the inside out: wait for a client, then for the room's ID, then for the
      // navigation. If one fails, the later ones don't run.
      await navigate(chatPath(await ensureNotesToSelfRoom(await nextClient())));
    } catch (error) {
      console.error("[NotesToSelf] Failed to open:", error);
      onError(translate("chats.list.selfChatFailed"));
    }
    // Reached after success and failure alike, because the `catch` doesn't throw again.
    setBusy(false);
  }

  const me = client.getSafeUserId();
  return (
    <button
      type="button"
      className="chat-row"
      disabled={busy}
      onClick={() => void open()}
      data-testid="room-notes-to-self"
    >
      <Avatar
        src={avatarUrl ?? client.getUser(me)?.avatarUrl}
        alt=""
        fallbackText={displayName || selfDisplayName(client)}
        colorSeed={me}
      />
      <span className="lines">
        <span className="first">
          <span className="name cut">{notesToSelfTitle(client, displayName)}</span>
        </span>
        <span className="second">
          <span className="cut">{translate(busy ? "chats.newChat.opening" : "chats.list.selfChatHint")}</span>
        </span>
      </span>
    </button>
  );
}
