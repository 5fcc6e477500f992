/*
 * Offers a voice and a video call in the chat that the user has with somebody. Without such a
 * chat, or for an agent, it shows nothing. A press first tells the caller that the user is leaving
 * and then places the call.
 */
import { Phone, Video } from "lucide-react";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { useIsAgent } from "../../../model/agents/useIsAgent.ts";
import type { ContactEntry } from "../../../model/people/contactEntry.ts";
import { placeCall } from "../../../notifications/calls/callManager.ts";
import { useChatIdWith } from "../../../rooms/direct/chatWith.ts";
import { translate } from "../../../text/translate.ts";

interface CallContactProps {
  profile: ContactEntry;
  /**
   * Holds for both buttons; the profile sets it while a chat is being started.
   */
  disabled: boolean;
  onLeave?(): void;
}

/** Only people whom the user has a chat with can be called. */
export function CallContact({ profile: { userId, displayName }, disabled, onLeave }: CallContactProps) {
  const roomId = useChatIdWith(userId);
  const isAgent = useIsAgent(userId, displayName);
  if (!roomId || isAgent) return null;

  function call(type: "voice" | "video"): void {
    // The return above does not narrow `roomId` inside a hoisted function, so the check is
    // repeated for the type.
    if (!roomId) return;
    onLeave?.();
    // A call that fails is logged here and not shown; onLeave has run by then.
    placeCall(roomId, type).catch((error: unknown) => console.error("Failed to place call:", error));
  }
  return (
    <>
      <SettingsButton tone="secondary" disabled={disabled} onClick={() => call("voice")}>
        <Phone className="icon s16" aria-hidden />
        {translate("contacts.detail.call")}
      </SettingsButton>
      <SettingsButton tone="secondary" disabled={disabled} onClick={() => call("video")}>
        <Video className="icon s16" aria-hidden />
        {translate("contacts.detail.video")}
      </SettingsButton>
    </>
  );
}
