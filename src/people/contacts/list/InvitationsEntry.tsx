/*
 * Links to the invitations page and sums up what waits there. Incoming invitations take
 * precedence: they tint the entry and show faces and names, while sent ones are mentioned only
 * when nothing has come in. Both come from the invites store, and the current path decides whether
 * the entry stays when there are none.
 */
import { ChevronRight, Inbox } from "lucide-react";
import { Link, useLocation } from "react-router";
import { INVITATIONS_PATH } from "../../../app/links/contactPath.ts";
import { classNames } from "../../../app/ui/classNames.ts";
import { type ContactEntry, readContactEntry } from "../../../model/people/contactEntry.ts";
import { displayNameOrLocalpart } from "../../../model/people/shortUserId.ts";
import { type IncomingInvite, useInvitesStore } from "../../../model/rooms/invitesStore.ts";
import { translate } from "../../../text/translate.ts";
import { ContactFace } from "../ContactLine.tsx";

/** The way to the invitations, while there are any or their page is open. */
export function InvitationsEntry() {
  // `Object.values` stands outside the selector because it builds a new array each time, which the
  // store would take for a change on every read.
  const incoming = Object.values(useInvitesStore((state) => state.incomingInvites));
  // Selecting the bare number spares a render when the sent invitations change but their count
  // doesn't.
  const sent = useInvitesStore((state) => Object.keys(state.outgoingInvites).length);
  const active = useLocation().pathname.startsWith(INVITATIONS_PATH);
  const waiting = incoming.length > 0;
  // The open page keeps its entry, so that it doesn't vanish from the column when the last
  // invitation is answered.
  if (!waiting && sent === 0 && !active) return null;

  const inviters = invitersOf(incoming);
  const names = inviters.map(({ userId, displayName }) => displayNameOrLocalpart(userId, displayName)).join(" · ");
  // Zero gets its own wording, seen when the page is open with nothing in either direction.
  const outgoing = sent
    ? translate("app.contacts.sentWaiting", { count: sent })
    : translate("app.contacts.nothingWaiting");
  return (
    <Link
      to={INVITATIONS_PATH}
      className={classNames("person-row invitations-entry", waiting && "tinted")}
      aria-current={active ? "page" : undefined}
      data-testid="invitations-entry"
    >
      <span className="inviters">
        {inviters.slice(0, 2).map((inviter) => (
          <ContactFace key={inviter.userId} entry={inviter} size={28} />
        ))}
        {!waiting && <Inbox className="icon" aria-hidden />}
      </span>
      <span className="lines">
        <b className="cut">
          {waiting
            ? translate("app.contacts.invitationsWaiting", { count: incoming.length })
            : translate("app.contacts.invitations")}
        </b>
        <small className="cut">{waiting ? names : outgoing}</small>
      </span>
      <ChevronRight className="icon s16" aria-hidden />
    </Link>
  );
}

function invitersOf(invites: readonly IncomingInvite[]): ContactEntry[] {
  // Keyed by user, so somebody who invites to several rooms appears once. Invitations from A, B
  // and A give the faces A and B, with A's name and picture from the later one, while the title
  // still counts 3.
  const distinct = new Map(invites.map((invite) => [invite.userId, invite]));
  return [...distinct.values()].map(({ userId, displayName, avatarUrl }) =>
    readContactEntry(userId, displayName, avatarUrl),
  );
}
