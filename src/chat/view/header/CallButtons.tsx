/*
 * Draws the voice and video buttons, or nothing where a call makes no sense. The facts about the
 * chat rule out groups, the user's own chat, invitations and closed chats; two further lookups
 * rule out agents and the service account. Both buttons go through the same call function and
 * differ only in the type they pass.
 */
import { Phone, Video } from "lucide-react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { useIsAgent } from "../../../model/agents/useIsAgent.ts";
import { getServiceAccountId } from "../../../model/rooms/serviceAccount.ts";
import { placeCall } from "../../../notifications/calls/callManager.ts";
import { translate } from "../../../text/translate.ts";
import type { ChatFacts } from "../useChatFacts.ts";

/** In a direct chat with a person. */
export function CallButtons({ roomId, facts }: { roomId: string; facts: ChatFacts }) {
  const { isDirect, isSelf, invited, closed, partnerId, partnerName } = facts;
  const isAgent = useIsAgent(partnerId, partnerName);
  const isHelpChat = useSessionStore(({ userId }) => partnerId === getServiceAccountId(userId ?? ""));
  // This return has to stay below the hooks above: React needs them to run in the same order in
  // each drawing, also when no buttons are shown.
  if (!isDirect || isSelf || invited || closed || !partnerId || isAgent || isHelpChat) return null;

  // A call that can't be placed is only logged; the header shows nothing of it.
  function call(type: "voice" | "video"): void {
    placeCall(roomId, type).catch((error: unknown) => console.error(`[ChatView] Failed to place ${type} call:`, error));
  }
  return (
    <>
      <IconButton
        className="places-call"
        icon={Phone}
        label={translate("chats.view.voiceCall")}
        onClick={() => call("voice")}
        data-testid="button-voice-call"
      />
      <IconButton
        className="places-call"
        icon={Video}
        label={translate("chats.view.videoCall")}
        onClick={() => call("video")}
        data-testid="button-video-call"
      />
    </>
  );
}
