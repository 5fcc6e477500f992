/*
 * Draws one person found by the search, with a link to their page and the next step to take. A
 * result that could not be confirmed shows its ID and the reason, and offers no step. For the
 * others, the contacts and invites stores decide between messaging, adding and a note that the
 * invitation is out.
 */
import { Clock } from "lucide-react";
import { Link, useNavigate } from "react-router";
import { chatPath } from "../../../app/links/chatPath.ts";
import { contactPath } from "../../../app/links/contactPath.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { StatusPill } from "../../../app/ui/settings/StatusPill.tsx";
import { useContactsStore } from "../../../model/people/contactsStore.ts";
import { useInvitesStore } from "../../../model/rooms/invitesStore.ts";
import { translate } from "../../../text/translate.ts";
import { ContactLine } from "../ContactLine.tsx";
import { useChatWith } from "../useChatWith.ts";
import type { ContactSearchResult } from "./searchContacts.ts";

/**
 * The keys are the values of `unverifiedReason`, so a new reason there needs its texts here.
 */
const UNVERIFIED = {
  "404": { badge: "app.contacts.notFound", note: "app.contacts.noAccount" },
  "502": { badge: "app.contacts.unreachable", note: "app.contacts.serverUnreachable" },
} as const;

interface SearchResultRowProps {
  result: ContactSearchResult;
  onInvited(): void;
}

export function SearchResultRow({ result, onInvited }: SearchResultRowProps) {
  // Undefined for a confirmed result, which then gets the plain line and a button.
  const trouble = result.unverifiedReason && UNVERIFIED[result.unverifiedReason];
  return (
    <div className="result-row" data-testid={`result-${result.userId}`}>
      <Link to={contactPath(result.userId)} className="chat-row">
        {trouble ? (
          <ContactLine
            entry={result}
            name={result.userId}
            mark={<StatusPill>{translate(trouble.badge)}</StatusPill>}
            note={<span className="line-clamp-2">{translate(trouble.note)}</span>}
          />
        ) : (
          <ContactLine entry={result} />
        )}
      </Link>
      {!trouble && <NextStep result={result} onInvited={onInvited} />}
    </div>
  );
}

function NextStep({ result, onInvited }: SearchResultRowProps) {
  // Asks for this one person, so changes to other contacts don't render the row again.
  const isContact = useContactsStore((state) => state.contacts.has(result.userId));
  const invited = useInvitesStore((state) => result.userId in state.outgoingInvites);
  // The same call serves contacts and strangers; only the tag in the log tells the two apart.
  const { busy, start } = useChatWith(result, isContact ? "[StartChat] Failed to open chat:" : "[AddContact] Failed:");
  const navigate = useNavigate();
  const openChat = (roomId: string) => void navigate(chatPath(roomId));

  // A contact keeps the button even if an invitation to them is still open. While busy the button
  // stays too, as the store may list the invitation before the run has ended.
  if (invited && !isContact && !busy) {
    return (
      <small>
        <Clock className="icon s14" aria-hidden />
        {translate("app.contacts.invited")}
      </small>
    );
  }
  // A chat that exists is opened in either case. If a new one had to be made, a contact's is
  // opened as well, whereas for somebody new the caller's `onInvited` takes over.
  return (
    <ActionButton
      tone={isContact ? "secondary" : "primary"}
      busy={busy}
      onClick={() => start({ onExisting: openChat, onInvited: isContact ? openChat : onInvited })}
    >
      {translate(isContact ? "app.contacts.message" : "app.contacts.add")}
    </ActionButton>
  );
}
