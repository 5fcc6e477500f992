/*
 * Shows the settings row that leads to a chat's media, with a strip of recent items made from the
 * message rows this hook returns for the room.
 */
import { Images } from "lucide-react";
import { SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { RecentMediaStrip } from "../../media/gallery/RecentMediaStrip.tsx";
import { useVisibleRows } from "../../model/messages/useVisibleRows.ts";
import { translate } from "../../text/translate.ts";

export function MediaRow({ roomId, onClick }: { roomId: string; onClick(): void }) {
  const rows = useVisibleRows(roomId);
  return (
    <SettingsRow
      icon={Images}
      label={translate("chats.roomSettings.media")}
      trailing={<RecentMediaStrip events={rows} />}
      onClick={onClick}
    />
  );
}
