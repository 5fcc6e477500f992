import { useEffect, useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { useOpenSheetsStore, useSheetOpenMark } from "../../app/ui/overlay/openSheets.ts";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { translate } from "../../text/translate.ts";
import { snoozeBackupOffer } from "../code/backupCode.ts";
import { useCodeKeeping } from "./useCodeKeeping.ts";
import { watchForOffer } from "./watchForOffer.ts";
import { KeepCodeButton, WaysToKeepCode } from "./WaysToKeepCode.tsx";

const PUT_OFF_DAYS = 3;

interface BackupCodeOfferSheetProps {
  /** The chat list is on the screen, where the offer may open. */
  visible: boolean;
}

/** Offers to keep the backup code that the app has made on its own. Shows itself when it is time. */
export function BackupCodeOfferSheet({ visible }: BackupCodeOfferSheetProps) {
  const userId = useSessionStore((state) => state.userId);
  // The start has more urgent things to ask the server.
  const started = useSessionStore((state) => state.cryptoReady && !state.syncUpdating);
  const [code, setCode] = useState<string | null>(null);
  const watching = visible && started && !code;
  useEffect(() => (userId && watching ? watchForOffer(userId, setCode) : undefined), [userId, watching]);
  useSheetOpenMark("backup-offer", Boolean(code));
  if (!userId || !code) return null;
  return <OpenOffer userId={userId} code={code} onClose={() => setCode(null)} />;
}

interface OpenOfferProps {
  userId: string;
  code: string;
  onClose: () => void;
}

function OpenOffer({ userId, code, onClose }: OpenOfferProps) {
  const keeping = useCodeKeeping(code);
  // Whoever waits on another device comes first; the offer is back afterwards.
  const interrupted = useOpenSheetsStore(({ open }) => open.includes("device-approval"));

  function close(): void {
    if (!keeping.note) snoozeBackupOffer(userId, PUT_OFF_DAYS);
    onClose();
  }

  const title = translate("chats.backup.title");
  return (
    <Overlay open={!interrupted} onClose={close} title={title} visibleTitle>
      <div className="dialog" data-testid="backup-offer">
        <OverlayTitle>{title}</OverlayTitle>
        <div className="words">
          <WaysToKeepCode keeping={keeping} done={Boolean(keeping.note)} />
        </div>
        <DialogActions>
          {keeping.note ? (
            <ActionButton tone="primary" onClick={close} data-testid="button-backup-offer-done">
              {translate("chats.done")}
            </ActionButton>
          ) : (
            <>
              <ActionButton onClick={close} data-testid="button-backup-offer-later">
                {translate("chats.backup.later")}
              </ActionButton>
              <KeepCodeButton keeping={keeping} />
            </>
          )}
        </DialogActions>
      </div>
    </Overlay>
  );
}
