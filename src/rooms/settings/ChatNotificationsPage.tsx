/*
 * Shows how much a chat notifies, as a row in its settings and as a page of radio choices. Both
 * read the level through one hook, which listens to the client's account data, so a change made
 * elsewhere shows here too. A choice is kept in local state while it is being written; the page
 * goes back once the write succeeds, and stays open with an error when it fails.
 */
import { ClientEvent, type Room } from "matrix-js-sdk";
import { Bell } from "lucide-react";
import { useCallback, useState, useSyncExternalStore } from "react";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { SettingsFootnote, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { getRoomNotifyLevel, type RoomNotifyLevel } from "../../model/threads/unread/notifyLevel.ts";
import type { TextKey } from "../../text/catalogue.ts";
import { translate } from "../../text/translate.ts";
import { setRoomNotifyLevel } from "./setRoomNotifyLevel.ts";
import { Subpage } from "./Subpage.tsx";

/** Each with what it means in a group, and in a chat of two where that offers it. */
const ROOM_NOTIFICATION_OPTIONS: { id: RoomNotifyLevel; group: TextKey; direct?: TextKey }[] = [
  { id: "all", group: "chats.notifications.all.group", direct: "chats.notifications.all.direct" },
  { id: "needed", group: "chats.notifications.needed.group" },
  { id: "mute", group: "chats.notifications.mute.group", direct: "chats.notifications.mute.direct" },
];

/**
 * The level's id is part of the text key, so a new level needs a title under that same id.
 */
const roomNotificationTitle = (level: RoomNotifyLevel) => translate(`chats.notifications.${level}.title`);

/**
 * The snapshot is a plain level that React compares by value: account data about something else
 * runs the lookup again, but causes no new render while the level stays the same.
 */
function useNotifyLevel({ client, roomId }: Room): RoomNotifyLevel {
  // A new function on each render would make React unsubscribe and subscribe again each time.
  const subscribe = useCallback(
    (changed: () => void) => {
      client.on(ClientEvent.AccountData, changed);
      return () => client.off(ClientEvent.AccountData, changed);
    },
    [client],
  );
  return useSyncExternalStore(subscribe, () => getRoomNotifyLevel(client, roomId));
}

export function NotificationsRow({ room, onClick }: { room: Room; onClick(): void }) {
  const title = roomNotificationTitle(useNotifyLevel(room));
  return <SettingsRow icon={Bell} label={translate("chats.notifications.title")} value={title} onClick={onClick} />;
}

export function ChatNotificationsPage({ room, onBack }: { room: Room; onBack(): void }) {
  const level = useNotifyLevel(room);
  // Ticked only while the write runs. Afterwards the tick follows the account's level again, so a
  // failed choice falls back by itself.
  const [chosen, setChosen] = useState(level);
  const { busy, error, attempt } = useAttempt("[RoomSettings] Failed to change notifications:");
  const runs = useLatest();
  // With two joined members or fewer the texts for a chat of two are used, and an option without
  // one gets no row: at 2 members "needed" is left out, at 3 the options all show.
  const isDirect = room.getJoinedMemberCount() <= 2;
  const title = translate("chats.notifications.title");

  function choose(next: RoomNotifyLevel): void {
    setChosen(next);
    const isLatest = runs.begin();
    // Who has gone back by themselves may be writing on another page by now.
    const change = async () => {
      await setRoomNotifyLevel(await clientFor(room.roomId), room.roomId, next);
      if (isLatest()) onBack();
    };
    void attempt(change, translate("chats.notifications.changeFailed"));
  }

  return (
    <Subpage title={title} onBack={onBack}>
      <div className="card-group" role="radiogroup" aria-label={title}>
        {ROOM_NOTIFICATION_OPTIONS.map(({ id, group, direct }) => {
          const description = isDirect ? direct : group;
          return (
            description && (
              <label key={id} className="settings-row cursor-pointer py-3">
                <input
                  type="radio"
                  className="tick"
                  checked={id === (busy ? chosen : level)}
                  disabled={busy}
                  readOnly
                  onClick={() => choose(id)}
                />
                <span className="words">
                  {roomNotificationTitle(id)}
                  <small>{translate(description)}</small>
                </span>
              </label>
            )
          );
        })}
      </div>
      {error && <AlertText>{error}</AlertText>}
      <SettingsFootnote>
        {translate(isDirect ? "chats.notifications.directNote" : "chats.notifications.groupNote")}
      </SettingsFootnote>
    </Subpage>
  );
}
