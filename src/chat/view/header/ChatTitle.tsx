import { UserRound } from "lucide-react";
import { guessIdentity } from "../../../agents/identity/guessIdentity.ts";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { AgentBadge } from "../../../app/ui/AgentBadge.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { RoomAvatar } from "../../../rooms/RoomAvatar.tsx";
import { selfDisplayName } from "../../../rooms/selfDisplayName.ts";
import { getServiceAccountId } from "../../../rooms/direct/serviceAccount.ts";
import { translate } from "../../../text/translate.ts";
import type { ChatFacts } from "../useChatFacts.ts";

/** The picture and the name of a chat, with what kind of chat it is. */
export function ChatTitle({ roomId, facts }: { roomId: string; facts: ChatFacts }) {
  const { name, avatarUrl, isDirect, isSelf, partnerId, partnerName, memberCount } = facts;
  const phone = useIsMobileLayout();
  const myUserId = useSessionStore((state) => state.userId) ?? "";
  const isHelpChat = partnerId !== undefined && partnerId === getServiceAccountId(myUserId);
  const members = translate("chats.view.members", { count: memberCount });
  return (
    <>
      <RoomAvatar
        src={avatarUrl}
        alt=""
        size={32}
        fallbackText={isSelf ? selfDisplayName(getClient()) : name}
        colorSeed={isSelf ? myUserId : (partnerId ?? roomId)}
        isDirect={isDirect}
        otherUserId={partnerId}
      />
      <div className="chat-heading">
        <div>
          <h2 className="chat-name cut" data-testid="chat-title">
            {name}
          </h2>
          {partnerId && <AgentBadge agent={guessIdentity(partnerId, partnerName).kind === "agent"} />}
          {!phone && !isDirect && !isSelf && memberCount > 0 && (
            <span className="members" role="img" aria-label={members} title={members} data-testid="chat-member-count">
              <UserRound className="icon s12" aria-hidden />
              {memberCount}
            </span>
          )}
        </div>
        {isHelpChat && <p data-testid="chat-subtitle">{translate("chats.view.helpChat")}</p>}
      </div>
    </>
  );
}
