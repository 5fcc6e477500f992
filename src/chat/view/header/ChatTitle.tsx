/*
 * Shows the face and name of a chat, then badges and a member count where they apply, and below
 * that either the tabs or a line for the help chat. Nearly everything is derived from the facts in
 * each drawing; the user's id, the layout and an agent's status come from hooks. The tab and its
 * callback are passed through to ChatTabs untouched.
 */
import { UserRound } from "lucide-react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { TeamBadge } from "../../../app/ui/TeamBadge.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { IdentityBadge } from "../../../model/agents/IdentityBadge.tsx";
import { useAgentStatusLine } from "../../../model/agents/status/useAgentStatusLine.ts";
import { useSoleAgent } from "../../../model/agents/useSoleAgent.ts";
import { RoomAvatar } from "../../../model/rooms/RoomAvatar.tsx";
import { selfDisplayName } from "../../../model/rooms/selfDisplayName.ts";
import { getServiceAccountId } from "../../../model/rooms/serviceAccount.ts";
import { translate } from "../../../text/translate.ts";
import type { ChatFacts } from "../useChatFacts.ts";
import type { ChatTab } from "../useCovers.ts";
import { ChatTabs } from "./ChatTabs.tsx";

interface ChatTitleProps {
  roomId: string;
  facts: ChatFacts;
  tab: ChatTab;
  onTab: (tab: ChatTab) => void;
}

/** The picture and the name of a chat, with what kind of chat it is. */
export function ChatTitle({ roomId, facts, ...tabs }: ChatTitleProps) {
  // The avatar's colour seed depends on the kind of chat: the user's own id in the self chat, the
  // partner's id in a direct chat, and the room id otherwise. A person thus has the same seed
  // wherever their id is used as one.
  const { name, avatarUrl, isDirect, isSelf, isTeam, partnerId, partnerName, memberCount, invited } = facts;
  const phone = useIsMobileLayout();
  const myUserId = useSessionStore((state) => state.userId) ?? "";
  // A group has no partnerId, and the first check keeps it from ever counting as the help chat.
  const isHelpChat = partnerId !== undefined && partnerId === getServiceAccountId(myUserId);
  const isOffline = useAgentStatusLine(useSoleAgent(roomId), roomId)?.kind === "offline";
  // Since this excludes the help chat, the tabs and the help line never appear together, and the
  // test id they share stays unique. The self chat and invitations get neither tabs nor, unless
  // the partner is the service account, a line.
  const hasTabs = !isSelf && !isHelpChat && !invited;
  const members = translate("chats.view.members", { count: memberCount });
  return (
    <>
      <span className="chat-face" data-asleep={isOffline} data-testid="chat-avatar">
        <RoomAvatar
          src={avatarUrl}
          alt=""
          size={32}
          fallbackText={isSelf ? selfDisplayName(getClient()) : name}
          colorSeed={isSelf ? myUserId : (partnerId ?? roomId)}
          isDirect={isDirect}
          otherUserId={partnerId}
        />
      </span>
      <div className={hasTabs ? "titled" : "chat-heading"}>
        <div className="title">
          <h2 className="chat-name cut" data-testid="chat-title">
            {name}
          </h2>
          {partnerId && <IdentityBadge userId={partnerId} displayName={partnerName} />}
          {isTeam && <TeamBadge />}
          {!phone && !isDirect && !isSelf && memberCount > 0 && (
            <span className="members" role="img" aria-label={members} title={members} data-testid="chat-member-count">
              <UserRound className="icon s12" aria-hidden />
              {memberCount}
            </span>
          )}
        </div>
        {isHelpChat && <p data-testid="chat-subtitle">{translate("chats.view.helpChat")}</p>}
        {hasTabs && <ChatTabs {...tabs} />}
      </div>
    </>
  );
}
