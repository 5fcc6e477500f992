/*
 * Turns the localpart in the address into a user ID on the user's own server and offers to add
 * that person. The page sends away addresses that give no ID or the user's own; Offer then goes
 * through its cases in a fixed order: already listed, still loading, failed, ready to add. Adding
 * runs through useChatWith. The ways out replace the history entry, so going back does not land on
 * the link again.
 */
import { Link2Off } from "lucide-react";
import { useState } from "react";
import { Navigate, useNavigate, useParams } from "react-router";
import { chatPath } from "../../../app/links/chatPath.ts";
import { contactPath } from "../../../app/links/contactPath.ts";
import { ownServerName, userIdFromLocalpart } from "../../../app/links/links.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { PanelHeader } from "../../../app/ui/settings/PanelHeader.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { useContactsStore } from "../../../model/people/contactsStore.ts";
import { displayNameOrLocalpart } from "../../../model/people/shortUserId.ts";
import { translate } from "../../../text/translate.ts";
import { ContactFace } from "../ContactLine.tsx";
import { useContactProfile } from "../contactProfile.ts";
import { useChatWith } from "../useChatWith.ts";
import { useSharedGroups } from "../useSharedGroups.ts";
import { Waiting } from "../Waiting.tsx";

/** Somebody's link: shows who they are, and adds them when the user says so. */
export function AddByLinkPage() {
  const { localpart = "" } = useParams();
  const me = useSessionStore((state) => state.userId) ?? "";
  const phone = useIsMobileLayout();
  const navigate = useNavigate();
  const target = userIdFromLocalpart(localpart, ownServerName(me));
  // This has to stand after the hooks above, whose calls may not vary between renders.
  if (!target || target === me) return <Navigate to="/contacts" replace />;
  return (
    <main className="settings-pages h-full" data-testid="add-by-link">
      {phone && (
        <PanelHeader
          title={translate("contacts.addByLink.title")}
          onBack={() => void navigate("/contacts", { replace: true })}
        />
      )}
      <Offer key={target} userId={target} />
    </main>
  );
}

/**
 * The page keys this by user ID, so another link starts with attempt 0 and an unpressed button.
 */
function Offer({ userId }: { userId: string }) {
  // An empty list of chats counts the same as none: somebody is listed from their first direct
  // chat on.
  const isListed = useContactsStore((state) => Boolean(state.directChats.get(userId)?.length));
  const [attempt, setAttempt] = useState(0);
  const answer = useContactProfile(userId, attempt);
  const sharesGroup = useSharedGroups(userId).length > 0;
  // The hook has to run before there is an answer, so until then the ID stands in for the name.
  const adding = useChatWith(answer?.profile ?? { userId, displayName: userId }, "[AddByLink] Failed to add contact:");
  const navigate = useNavigate();
  // Adding somebody whose invitation waits lists them on the way to their chat.
  const [pressed, setPressed] = useState(false);

  // Somebody already listed is sent on to their own page. After a press this no longer holds, and
  // the callbacks in `add` decide where to go.
  if (isListed && !pressed) return <Navigate to={contactPath(userId)} replace />;
  if (!answer) return <Waiting testId="add-by-link-loading" />;
  if (answer.failure) {
    // A 404 reads as missing and gets no retry button. A 500, or an error without a status, reads
    // as failed; trying again raises the attempt from 0 to 1, and useContactProfile asks anew.
    const trouble = answer.failure.httpStatus === 404 ? "missing" : "failed";
    const retry = { label: translate("contacts.addByLink.tryAgain"), onClick: () => setAttempt(attempt + 1) };
    return (
      <EmptyState
        icon={Link2Off}
        title={translate(`contacts.addByLink.${trouble}.title`)}
        description={translate(`contacts.addByLink.${trouble}.body`)}
        action={trouble === "failed" ? retry : undefined}
      />
    );
  }

  const goTo = (path: string) => void navigate(path, { replace: true });
  function add(): void {
    // Set before the start, so that the redirect above is already off when the list of direct
    // chats changes.
    setPressed(true);
    adding.start(
      { onExisting: (roomId) => goTo(chatPath(roomId)), onInvited: () => goTo("/contacts") },
      translate("contacts.addByLink.addFailed"),
    );
  }
  const name = displayNameOrLocalpart(userId, answer.profile.displayName);
  // The sentence takes the name up to its first white space, so "Bo Hill" is spoken of as "Bo",
  // while the heading keeps the whole name.
  const sentence = sharesGroup ? "contacts.addByLink.invite" : "contacts.addByLink.inviteNoGroups";
  return (
    <div className="add-by-link">
      <ContactFace entry={answer.profile} size={64} />
      <h3 className="cut max-w-full type-title">{name}</h3>
      <p className="mb-2 text-dimmed">{translate(sentence, { name: name.replace(/\s.*/s, "") })}</p>
      {adding.error && <AlertText>{adding.error}</AlertText>}
      <SettingsButton busy={adding.busy} onClick={add}>
        {translate("contacts.addByLink.add")}
      </SettingsButton>
    </div>
  );
}
