/*
 * A button that opens the report sheet for a whole chat and thanks the user with a toast once the
 * report is sent. The reason chosen in the sheet comes back through report, which sends it with
 * the room's client.
 */
import type { Room } from "matrix-js-sdk";
import { useState } from "react";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { SettingsToast } from "../../../app/ui/settings/SettingsToast.tsx";
import { translate } from "../../../text/translate.ts";
import { reportRoom } from "./reports.ts";
import { ReportSheet } from "./ReportSheet.tsx";

export function ReportGroup({ room }: { room: Room }) {
  const [open, setOpen] = useState(false);
  const [toast, setToast] = useState("");
  const title = translate("chats.roomSettings.report");

  async function report(reason: string): Promise<void> {
    // Nothing is caught here on purpose of the sheet: a rejection reaches its attempt, which shows
    // the error while the sheet stays open. Closing and the toast therefore come after the await.
    await reportRoom(await clientFor(room.roomId), room.roomId, reason);
    setOpen(false);
    setToast(translate("chats.roomSettings.reported"));
  }

  return (
    <>
      <ActionButton className="justify-self-center type-note" onClick={() => setOpen(true)}>
        {title}
      </ActionButton>
      {open && <ReportSheet title={title} about="chat" onClose={() => setOpen(false)} onReport={report} />}
      <SettingsToast message={toast} onClose={() => setToast("")} />
    </>
  );
}
