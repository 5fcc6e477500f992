/*
 * Lets the user accept or decline an invitation and goes on to where the answer leads. Both
 * answers take a client and a room ID and give a path, so one function can run either and look
 * after progress, errors and navigation. While one runs, both buttons are disabled and the label
 * of the chosen one changes.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { useNavigate } from "react-router";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { acceptInvite, clearDeadInvite, isNotFoundError } from "../../../rooms/direct/acceptInvite.ts";
import { translate } from "../../../text/translate.ts";

/** Each answer gives the path to go on to. */
const ANSWERS = {
  async accept(client: MatrixClient, roomId: string): Promise<string> {
    try {
      const joinedId = await acceptInvite(client, roomId);
      // The joined room can differ from the one invited to. Invited to !a and joined to !a leads
      // to the list; joined to !b leads to that chat.
      return joinedId === roomId ? "/chats" : chatPath(joinedId);
    } catch (error) {
      // Only "not found" marks the invitation as dead. It is then cleared and the user goes to the
      // list without an error; other failures go up to the caller, which reports them.
      if (!isNotFoundError(error)) throw error;
      await clearDeadInvite(client, roomId);
      return "/chats";
    }
  },
  async reject(client: MatrixClient, roomId: string): Promise<string> {
    // In Matrix an invitation is declined by leaving the room.
    await withRateLimitRetry(() => client.leave(roomId));
    return "/chats";
  },
};

/** In place of the composer, until the user has answered the invitation. */
export function InvitationBar({ roomId, showError }: { roomId: string; showError(text: string): void }) {
  const navigate = useNavigate();
  // Keeps which answer is under way, not merely that one is, because the labels depend on it.
  const [running, setRunning] = useState<keyof typeof ANSWERS>();

  async function answer(kind: keyof typeof ANSWERS): Promise<void> {
    setRunning(kind);
    showError("");
    try {
      // Gets the client, gives the answer and then navigates, in that order. All three stand
      // within the try, so a failure in any of them shows the error and frees the buttons.
      await navigate(await ANSWERS[kind](await clientFor(roomId), roomId));
    } catch (error) {
      console.error(`[ChatView] Failed to ${kind} invite:`, error);
      showError(translate(kind === "accept" ? "invitations.acceptFailed" : "invitations.declineFailed"));
    } finally {
      setRunning(undefined);
    }
  }

  const disabled = running !== undefined;
  return (
    <div className="chat-foot">
      <p>{translate("chats.view.invited")}</p>
      <div className="flex gap-2">
        <ActionButton disabled={disabled} onClick={() => void answer("reject")} data-testid="button-reject-invite">
          {translate(running === "reject" ? "chats.view.declining" : "chats.view.decline")}
        </ActionButton>
        <ActionButton
          tone="primary"
          disabled={disabled}
          onClick={() => void answer("accept")}
          data-testid="button-accept-invite"
        >
          {translate(running === "accept" ? "chats.view.accepting" : "chats.view.accept")}
        </ActionButton>
      </div>
    </div>
  );
}
