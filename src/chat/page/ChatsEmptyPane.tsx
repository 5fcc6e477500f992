/*
 * Fills the chat's place with a spinner until the client is ready and the room list is known, then
 * with a hint. The hint is to choose a chat if there are rooms, or else that there are none yet.
 * On a phone the second one also has a button to the contacts.
 */
import { LoaderCircle, MessageCircle, UsersRound } from "lucide-react";
import { useLocation, useNavigate } from "react-router";
import { forcesEmptyChats } from "../../app/isDevOrPreviewHost.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { allRooms, useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";

/** In the place of a chat while none is chosen. */
export function ChatsEmptyPane() {
  const clientReady = useSessionStore((state) => state.clientReady);
  // Selects a boolean instead of the list, so a change within the rooms doesn't draw this again.
  const hasRooms = useRoomsStore((state) => allRooms(state).length > 0);
  // Before the list is built, an empty one says nothing.
  const known = useRoomsStore((state) => state.built) || hasRooms;
  // The address can ask for the look without chats even when there are rooms.
  const choosing = !forcesEmptyChats(useLocation().search) && hasRooms;
  const phone = useIsMobileLayout();
  const navigate = useNavigate();
  const findContacts = {
    label: translate("chats.empty.findContacts"),
    // Navigating may return a promise, which nothing here waits for.
    onClick: () => void navigate("/contacts"),
    testId: "button-find-contacts-empty",
  };
  return (
    <main className="chats-page">
      {clientReady && known ? (
        <EmptyState
          icon={choosing ? MessageCircle : UsersRound}
          title={translate(choosing ? "chats.empty.chooseTitle" : "chats.empty.noneTitle")}
          description={translate(choosing ? "chats.empty.chooseBody" : "chats.empty.noneBody")}
          action={phone && !choosing ? findContacts : undefined}
        />
      ) : (
        <div className="empty" role="status">
          <LoaderCircle className="icon s24 spin mb-4 text-accent" aria-hidden />
          <h3>{translate("chats.empty.syncingTitle")}</h3>
          <p>{translate("chats.empty.syncingBody")}</p>
        </div>
      )}
    </main>
  );
}
