/*
 * Offers the row for leaving a room and asks before doing it. Once the user confirms, it leaves
 * through the client for this room, tells the parent and goes to the chat list. A failure is
 * logged and shown in an alert.
 */
import type { Room } from "matrix-js-sdk";
import { useState } from "react";
import { useNavigate } from "react-router";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { CardGroup, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { translate } from "../../text/translate.ts";
import { leaveChat } from "../deleteChat.ts";
import { ConfirmParting } from "./ConfirmParting.tsx";

export function LeaveRoom({ room, isGroup, onLeft }: { room: Room; isGroup: boolean; onLeft(): void }) {
  const navigate = useNavigate();
  const [asking, setAsking] = useState(false);

  // Handles its own errors, as ConfirmParting expects of its callback, which has no catch there.
  async function leave(): Promise<void> {
    try {
      await leaveChat(await clientFor(room.roomId), room.roomId);
      onLeft();
      void navigate("/chats");
    } catch (error) {
      console.error("[RoomSettings] Failed to leave room:", error);
      alert(translate("chats.roomSettings.leaveFailed"));
    }
    // Reached after success and failure alike: the question closes either way, and another try
    // starts from the row.
    setAsking(false);
  }

  return (
    <CardGroup className="mt-2">
      <SettingsRow
        tone="danger"
        chevron={false}
        label={translate(isGroup ? "chats.roomSettings.leaveRoom" : "chats.roomSettings.leaveChat")}
        onClick={() => setAsking(true)}
      />
      {asking && (
        <ConfirmParting
          title={translate("chats.roomSettings.leaveTitle", {
            name: room.name || translate("chats.roomSettings.thisRoom"),
          })}
          body={translate("chats.roomSettings.leaveBody")}
          label={translate("chats.roomSettings.leave")}
          onConfirm={leave}
          onClose={() => setAsking(false)}
        />
      )}
    </CardGroup>
  );
}
