/*
 * Runs the settings panel of a chat: it looks up the room, works out what kind of chat it is, and
 * shows either the main page, one subpage or a member's profile. Which of them shows is local
 * state, not a route. The functions that change it also tell the parent whether the user is on a
 * subpage. The kind decides which groups of rows appear: a chat with oneself has no members or way
 * to leave, and admin, invitations and reports are for groups.
 */
import type { Room } from "matrix-js-sdk";
import { Search, ShieldUser, X } from "lucide-react";
import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { CardGroup, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { useIsDirectChat } from "../../model/rooms/isDirectChat.ts";
import { useChatListRoom } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { AdminSettingsPage } from "./admin/AdminSettingsPage.tsx";
import { ChatNotificationsPage, NotificationsRow } from "./ChatNotificationsPage.tsx";
import { EditRoomPage } from "./EditRoomPage.tsx";
import { LeaveRoom } from "./LeaveRoom.tsx";
import { MediaRow } from "./MediaRow.tsx";
import { InvitePeoplePage } from "./members/InvitePeoplePage.tsx";
import { MemberPage, type ProfileView } from "./members/MemberPage.tsx";
import { MembersSection } from "./members/MembersSection.tsx";
import { ReportGroup } from "./report/ReportGroup.tsx";
import { RoomIdentity, RoomIdRow } from "./RoomIdentity.tsx";
import { useRoomDetails } from "./roomState.ts";

/** "name" and "topic" are the edit page, with the focus in that field. */
type Page = "settings" | "name" | "topic" | "notifications" | "admin" | "invite";

interface RoomSettingsPanelProps {
  roomId: string;
  /** Whose profile opens at once. */
  member?: string;
  onClose(): void;
  onSearch(): void;
  onMedia(): void;
  /** Told whether anything but the main page shows. */
  onSubpageChange(onSubpage: boolean): void;
  Profile: ProfileView;
}

/**
 * Without a client, or with a room the client doesn't know, nothing is drawn. The split lets Pages
 * call its hooks with a room that surely exists.
 */
export function RoomSettingsPanel({ roomId, ...props }: RoomSettingsPanelProps) {
  const room = getClient()?.getRoom(roomId);
  return room ? <Pages room={room} {...props} /> : null;
}

function Pages({
  room,
  member,
  onClose,
  onSearch,
  onMedia,
  onSubpageChange,
  Profile,
}: Omit<RoomSettingsPanelProps, "roomId"> & { room: Room }) {
  const phone = useIsMobileLayout();
  const row = useChatListRoom(room.roomId);
  const isDirect = useIsDirectChat(room.roomId, room);
  // The chat with oneself is tested first, so it stays "self" even if it would also count as
  // direct.
  const kind = row?.isSelf ? "self" : isDirect ? "direct" : "group";
  const details = useRoomDetails(room, kind);
  const [page, setPage] = useState<Page>("settings");
  // React reads this initial value on the first render only: a different member passed later does
  // not open by itself.
  const [profile, setProfile] = useState(member);

  // Sets the page and tells the parent in one step. Calling setPage alone would leave the parent
  // with an outdated idea of where the user is.
  function open(next: Page): void {
    setPage(next);
    onSubpageChange(next !== "settings");
  }
  // Undefined closes the profile, and the parent then hears that the main page shows again.
  function showProfile(userId: string | undefined): void {
    setProfile(userId);
    onSubpageChange(userId !== undefined);
  }
  // For search and media, which open outside this panel: it closes first, then the other view is
  // asked for.
  function leaveFor(show: () => void): void {
    onClose();
    show();
  }
  const isGroup = kind === "group";
  // A profile goes before any page. The page state is left alone meanwhile, so closing the profile
  // brings back what was there.
  if (profile) {
    // A profile that the panel was opened for has no main page behind it from the user's view, so
    // going back closes the whole panel. One opened from the member list returns to that list.
    const onBack = member ? onClose : () => showProfile(undefined);
    // Only a group passes its room on; for other kinds the profile gets no room id.
    const group = isGroup ? room.roomId : undefined;
    return <MemberPage Profile={Profile} userId={profile} roomId={group} onBack={onBack} onLeave={onClose} />;
  }
  const subpage = { room, onBack: () => open("settings") };
  // The page's name doubles as the field to focus, so both values lead to the same form.
  if (page === "name" || page === "topic") return <EditRoomPage {...subpage} details={details} focus={page} />;
  if (page === "notifications") return <ChatNotificationsPage {...subpage} />;
  if (page === "admin") return <AdminSettingsPage {...subpage} />;
  if (page === "invite") return <InvitePeoplePage {...subpage} />;

  return (
    <>
      {phone && <div className="drag-handle" />}
      <header className="panel-head">
        <h2 className="pl-2">{translate("chats.roomSettings.title")}</h2>
        <IconButton icon={X} label={translate("chats.roomSettings.close")} onClick={onClose} />
      </header>
      <div className="page stacked">
        <RoomIdentity room={room} details={details} isGroup={isGroup} onEdit={open} />
        <CardGroup>
          <SettingsRow
            icon={Search}
            label={translate("chats.roomSettings.search")}
            onClick={() => leaveFor(onSearch)}
          />
          <MediaRow roomId={room.roomId} onClick={() => leaveFor(onMedia)} />
        </CardGroup>
        <CardGroup>
          <RoomIdRow roomId={room.roomId} />
          <NotificationsRow room={room} onClick={() => open("notifications")} />
        </CardGroup>
        {isGroup && (
          <CardGroup>
            <SettingsRow icon={ShieldUser} label={translate("chats.admin.title")} onClick={() => open("admin")} />
          </CardGroup>
        )}
        {kind !== "self" && (
          <>
            <MembersSection room={room} onProfile={showProfile} onInvite={isGroup ? () => open("invite") : undefined} />
            <LeaveRoom room={room} isGroup={isGroup} onLeft={onClose} />
          </>
        )}
        {isGroup && <ReportGroup room={room} />}
      </div>
    </>
  );
}
