/*
 * Lists the invitations the user can answer, with those accepted during this visit still among
 * them, and below them the ones the user has sent. The waiting ones come from the invites store,
 * while the accepted ones live in this component's state and are gone when the page is left.
 * Accepting moves an entry from the store to that state, and the row becomes one that opens the
 * chat. Declining just takes it out. The rows report their presses through the two handlers, and a
 * failure of either ends in one message under the lists.
 */
import { Clock, Inbox } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { CardGroup, SectionCaption, SettingsFootnote } from "../../app/ui/settings/SettingsRow.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { useSteadyOrder } from "../../app/ui/useSteadyOrder.ts";
import { type Person, readPerson } from "../../model/people/person.ts";
import { PersonFace, PersonLine } from "../../model/people/PersonLine.tsx";
import { type IncomingInvite, type OutgoingInvite, useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { acceptInvite, clearDeadInvite, isNotFoundError } from "../direct/acceptInvite.ts";
import { IncomingInviteRow } from "./IncomingInviteRow.tsx";
import { inviterOf } from "./useInviteWords.ts";

/** Accepted during this visit of the page. */
interface JoinedInvite {
  /**
   * The room of the invitation itself. It stays the entry's identity even where the chat to open
   * is another room.
   */
  invitedTo: string;
  /** The chat to open, which may be an older one with the inviter. */
  roomId: string;
  /**
   * Name and inviter are copied here because the invitation they came from is removed from the
   * store.
   */
  roomName: string;
  inviter: Person;
}

/**
 * Gives an entry the same ID before and after it is accepted, so that its place in the steady
 * order can outlast the change. An invitation to !a that ends in the older chat !b answers "!a"
 * both times.
 */
const invitationId = (invite: IncomingInvite | JoinedInvite) =>
  "invitedTo" in invite ? invite.invitedTo : invite.roomId;

/** The invitations that wait for the user, and those that the user waits on. */
export function InvitationsPage() {
  const { incomingInvites, outgoingInvites, removeIncomingInvite } = useInvitesStore();
  // Until the rooms have been built, an empty store doesn't yet mean that nobody has invited the
  // user, so the empty state waits for this.
  const known = useRoomsStore((state) => state.built);
  const [joined, setJoined] = useState<readonly JoinedInvite[]>([]);
  // One message for the whole page: the next answer clears it, whichever row that comes from.
  const [error, setError] = useState("");
  const navigate = useNavigate();
  const goBack = useIsMobileLayout() ? () => void navigate("/contacts") : undefined;
  // The list's builder puts an invitation back until the sync tells of the answer.
  const incoming = Object.values(incomingInvites).filter(
    ({ roomId }) => !joined.some(({ invitedTo }) => invitedTo === roomId),
  );
  // While one is being accepted, the user goes on to the next.
  const forUser = useSteadyOrder<IncomingInvite | JoinedInvite>([...joined, ...incoming], invitationId);
  const outgoing = Object.values(outgoingInvites);

  // The joined entry is added before the invitation leaves the store, so there is no moment in
  // which the row is in neither list. When joining fails because the room isn't found, the dead
  // invitation is cleared and removed as well. After another failure it stays, to be tried again.
  async function accept(invite: IncomingInvite, roomName: string): Promise<void> {
    setError("");
    try {
      const roomId = await acceptInvite(await clientFor(invite.roomId), invite.roomId);
      // Several invitations can be accepted at once, so this adds to the latest list and not to
      // the one from when the button was pressed.
      setJoined((earlier) => [...earlier, { invitedTo: invite.roomId, roomId, roomName, inviter: inviterOf(invite) }]);
    } catch (reason) {
      console.error("[InvitationsPanel] Failed to accept invite:", reason);
      const gone = isNotFoundError(reason);
      setError(translate(gone ? "invitations.gone" : "invitations.acceptFailed"));
      // A failure that may pass leaves here, before the removal at the end.
      if (!gone) return;
      await clearDeadInvite(await clientFor(invite.roomId), invite.roomId);
    }
    removeIncomingInvite(invite.roomId);
  }

  // The invitation is removed only once the server has taken the leave, so a failed attempt keeps
  // its row. Being told to slow down is left to the retry and doesn't count as a failure at once.
  async function decline({ roomId }: IncomingInvite): Promise<void> {
    setError("");
    try {
      const client = await clientFor(roomId);
      await withRateLimitRetry(() => client.leave(roomId));
      removeIncomingInvite(roomId);
    } catch (reason) {
      console.error("[InvitationsPanel] Failed to reject invite:", reason);
      setError(translate("invitations.declineFailed"));
    }
  }

  // Joined rows count here too: after the only invitation is accepted, the section stays with its
  // button to the chat, though the caption counts just those still waiting.
  const hasIncoming = forUser.length > 0;
  return (
    <main className="settings-pages invitations">
      <PanelHeader title={translate("invitations.title")} onBack={goBack} />
      <div className="page">
        {known && !hasIncoming && outgoing.length === 0 && (
          <EmptyState
            icon={Inbox}
            title={translate("invitations.emptyTitle")}
            description={translate("invitations.emptyBody")}
          />
        )}
        {hasIncoming && (
          <>
            <SectionCaption>{translate("invitations.forYou", { count: incoming.length })}</SectionCaption>
            <CardGroup>
              {forUser.map((invite) =>
                "invitedTo" in invite ? (
                  <JoinedRow key={invite.invitedTo} invite={invite} />
                ) : (
                  <IncomingInviteRow key={invite.roomId} invite={invite} onAccept={accept} onDecline={decline} />
                ),
              )}
            </CardGroup>
          </>
        )}
        {outgoing.length > 0 && <SentInvites invites={outgoing} />}
        {error && <AlertText belowList>{error}</AlertText>}
      </div>
    </main>
  );
}

/**
 * Opens the room that accepting gave back, which needn't be the one in the row's key.
 */
function JoinedRow({ invite }: { invite: JoinedInvite }) {
  const navigate = useNavigate();
  return (
    <div className="person-row">
      <PersonFace person={invite.inviter} />
      <span className="lines">
        <b className="cut">{invite.roomName}</b>
        <small className="text-success">{translate("invitations.joined")}</small>
      </span>
      <ActionButton onClick={() => void navigate(chatPath(invite.roomId))}>
        {translate("invitations.openChat")}
      </ActionButton>
    </div>
  );
}

/**
 * The user ID can serve as key because the store keeps outgoing invitations by person, one for
 * each.
 */
function SentInvites({ invites }: { invites: readonly OutgoingInvite[] }) {
  return (
    <>
      <SectionCaption>{translate("invitations.sent", { count: invites.length })}</SectionCaption>
      <CardGroup>
        {invites.map(({ userId, displayName, avatarUrl }) => (
          <div key={userId} className="person-row">
            <PersonLine person={readPerson(userId, displayName, avatarUrl)} />
            <small className="flex flex-none items-center gap-1">
              <Clock className="icon s14" aria-hidden />
              {translate("invitations.waiting")}
            </small>
          </div>
        ))}
      </CardGroup>
      <SettingsFootnote>{translate("invitations.sentHint")}</SettingsFootnote>
    </>
  );
}
