/*
 * Lays out one profile, from the face and the ID down to the chats in common. ProfileBlock owns
 * the way into a chat and gives it to the buttons as well as to the list of chats, so onLeave runs
 * before either of them navigates. WaysToTalk weighs contacts, sent invitations and joined chats
 * to decide whether somebody can be added, is already invited or can simply be written to.
 */
import { Check, Copy, MessageCircle, UserRoundPlus } from "lucide-react";
import { useNavigate } from "react-router";
import { getClient } from "../../../app/client/clientState.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { useCopy } from "../../../app/ui/useCopy.ts";
import { getAgentAbout, useFromAgentMarks } from "../../../model/agents/agentMarks.ts";
import { IdentityBadge } from "../../../model/agents/IdentityBadge.tsx";
import { useAgentOwnerLabel } from "../../../model/agents/useAgentOwnerLabel.ts";
import { useIsAgent } from "../../../model/agents/useIsAgent.ts";
import type { ContactEntry } from "../../../model/people/contactEntry.ts";
import { useContactsStore } from "../../../model/people/contactsStore.ts";
import { displayNameOrShortId, isGeneratedUserId, shortUserId } from "../../../model/people/shortUserId.ts";
import { findJoinedDMWith } from "../../../model/rooms/findDirectChats.ts";
import { useInvitesStore } from "../../../model/rooms/invitesStore.ts";
import { translate } from "../../../text/translate.ts";
import { ContactFace } from "../ContactLine.tsx";
import { useChatWith } from "../useChatWith.ts";
import { CallContact } from "./CallContact.tsx";
import { CommonChats } from "./CommonChats.tsx";

interface ProfileBlockProps {
  profile: ContactEntry;
  /**
   * Leaves out the ways to talk, since the user can't add or call themselves; the rest of the
   * profile stays.
   */
  isMe: boolean;
  onLeave?(): void;
}

export function ProfileBlock({ profile, isMe, onLeave }: ProfileBlockProps) {
  const { userId, displayName } = profile;
  const navigate = useNavigate();
  // Takes any room's ID, so a direct chat and a shared group open the same way.
  function openChat(roomId: string): void {
    onLeave?.();
    void navigate(chatPath(roomId));
  }
  return (
    <div className="page" data-testid="contact-detail">
      <div className="contact-profile">
        <ContactFace entry={profile} size={84} presence presenceTestId={() => "contact-presence"} />
        <h2>
          <span className="cut">{displayNameOrShortId(displayName, userId)}</span>
          <IdentityBadge userId={userId} displayName={displayName} />
        </h2>
        {!isGeneratedUserId(userId) && <CopyId text={shortUserId(userId)} />}
        <AgentFacts userId={userId} />
        {!isMe && <WaysToTalk profile={profile} onOpen={openChat} onLeave={onLeave} />}
        <CommonChats userId={userId} onOpen={openChat} />
      </div>
    </div>
  );
}

/** Whose agent somebody is, and what it does. */
function AgentFacts({ userId }: { userId: string }) {
  const ownerLabel = useAgentOwnerLabel(userId);
  const about = useFromAgentMarks(() => getAgentAbout(userId));
  // Without an owner's label nothing is shown, not even a description that exists. The return
  // stands below both hooks, whose calls may not vary between renders.
  if (!ownerLabel) return null;
  return (
    <>
      <p className="max-w-full text-center type-label font-normal wrap-anywhere text-dimmed">{ownerLabel}</p>
      {about && <p className="mt-2 max-w-full text-center wrap-anywhere whitespace-pre-line">{about}</p>}
    </>
  );
}

/**
 * Gets the ID in its short form and copies exactly the text it shows.
 */
function CopyId({ text }: { text: string }) {
  const { copied, copy } = useCopy();
  const label = translate("contacts.detail.copyId");
  // Only the icon tells that the copy worked; the label and the ID stay as they are.
  const Mark = copied ? Check : Copy;
  return (
    <button type="button" className="short-id" title={label} onClick={() => void copy(text)}>
      <span>{text}</span>
      <Mark className="icon s14" role="img" aria-label={label} />
    </button>
  );
}

interface WaysToTalkProps {
  profile: ContactEntry;
  onOpen(roomId: string): void;
  /**
   * Goes on to CallContact, which places calls without onOpen and so has to tell the caller by
   * itself.
   */
  onLeave?(): void;
}

function WaysToTalk({ profile, onOpen, onLeave }: WaysToTalkProps) {
  const { userId, displayName } = profile;
  const isContact = useContactsStore((state) => state.contacts.has(userId));
  // Looks for the key alone, so an entry counts whatever it holds.
  const unanswered = useInvitesStore((state) => userId in state.outgoingInvites);
  const { busy, start } = useChatWith(profile, "Failed to start chat:");
  // Only an existing chat takes the user elsewhere. There is no callback for a sent invitation, so
  // the profile stays open and shows it through `invited`. For a stranger, the buttons for adding
  // and for messaging both run this.
  const messageContact = () => start({ onExisting: onOpen });

  // An agent is no stranger even when it isn't among the contacts, so it gets the message button
  // and no note about being added.
  const isStranger = !useIsAgent(userId, displayName) && !isContact;
  // While a start is running this stays false, so the busy button keeps its place even if the
  // invitation is listed before the start has ended. Once busy is over, a stranger with an open
  // invitation gets one disabled button with a tick in place of both others. The client is
  // searched for a joined chat only when no invitation is listed.
  const invited = isStranger && !busy && (unanswered || hasJustAccepted(userId));
  const name = displayNameOrShortId(displayName, userId);
  // Shown only while nothing is running, so it doesn't stand beside the busy state.
  const Icon = isStranger ? UserRoundPlus : MessageCircle;
  return (
    <>
      <div className="talk-buttons">
        {invited ? (
          <SettingsButton disabled>
            <Check className="icon s16" aria-hidden />
            {translate("contacts.detail.invited")}
          </SettingsButton>
        ) : (
          <SettingsButton busy={busy} onClick={messageContact}>
            {!busy && <Icon className="icon s16" aria-hidden />}
            {translate(isStranger ? "contacts.detail.addContact" : "contacts.detail.message")}
          </SettingsButton>
        )}
        {isStranger && !invited && (
          <SettingsButton tone="secondary" disabled={busy} onClick={messageContact}>
            <MessageCircle className="icon s16" aria-hidden />
            {translate("contacts.detail.message")}
          </SettingsButton>
        )}
        <CallContact profile={profile} disabled={busy} onLeave={onLeave} />
      </div>
      {isStranger && (
        <p className="footnote">
          {translate(invited ? "contacts.detail.invitedNote" : "contacts.detail.notAdded", { name })}
        </p>
      )}
    </>
  );
}

/** They are in the chat a moment before the account lists it, and must not look like a stranger in between. */
function hasJustAccepted(userId: string): boolean {
  // Asks the client itself and not a store, and answers false while there is no client. It is a
  // plain function and no hook, which is why WaysToTalk may call it behind a condition.
  const client = getClient();
  return Boolean(client && findJoinedDMWith(client, userId));
}
