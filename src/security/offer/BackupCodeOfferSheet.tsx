/*
 * Waits for the moment to offer the backup code, then shows the offer until it is closed. The
 * outer component runs the watch and holds the offer it hands over; the inner one shows it and
 * lets useCodeKeeping store the code. An offer without a code leads to the setup page instead.
 * Closing clears the offer, which starts the watch again, so the snooze has to be written before
 * that.
 */
import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { useOpenSheetsStore, useSheetOpenMark } from "../../app/ui/overlay/openSheets.ts";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { translate } from "../../text/translate.ts";
import { snoozeBackupOffer } from "../code/backupCode.ts";
import { useCodeKeeping } from "./useCodeKeeping.ts";
import { type BackupOffer, watchForOffer } from "./watchForOffer.ts";
import { KeepCodeButton, WaysToKeepCode } from "./WaysToKeepCode.tsx";

/**
 * Holds for an offer that is closed without keeping the code; useCodeKeeping puts a kept one off
 * for 30 days.
 */
const PUT_OFF_DAYS = 3;

interface BackupCodeOfferSheetProps {
  /** The chat list is on the screen, where the offer may open. */
  visible: boolean;
}

/**
 * Offers to keep the backup code that the app has made on its own, or to set a backup up where it couldn't make one. Shows
 * itself when it is time.
 */
export function BackupCodeOfferSheet({ visible }: BackupCodeOfferSheetProps) {
  const userId = useSessionStore((state) => state.userId);
  // The start has more urgent things to ask the server.
  const started = useSessionStore((state) => state.cryptoReady && !state.syncUpdating);
  const [offer, setOffer] = useState<BackupOffer | null>(null);
  // Turns false as soon as there is an offer, which ends the watch, and true again after closing.
  // An offer that is already open stays when the chat list goes out of view.
  const watching = visible && started && !offer;
  // watchForOffer returns the function that ends it, which React runs as the cleanup when the user
  // or the watching state changes, and on unmount.
  useEffect(() => (userId && watching ? watchForOffer(userId, setOffer) : undefined), [userId, watching]);
  // Stands before the early return because hooks must run in the same order on each render.
  useSheetOpenMark("backup-offer", Boolean(offer));
  if (!userId || !offer) return null;
  return <OpenOffer userId={userId} code={offer.code} onClose={() => setOffer(null)} />;
}

interface OpenOfferProps extends BackupOffer {
  userId: string;
  onClose: () => void;
}

function OpenOffer({ userId, code, onClose }: OpenOfferProps) {
  const navigate = useNavigate();
  // With a null code, keep does nothing, so no note ever appears and the sheet stays in its setup
  // form.
  const keeping = useCodeKeeping(code);
  // Whoever waits on another device comes first; the offer is back afterwards.
  const interrupted = useOpenSheetsStore(({ open }) => open.includes("device-approval"));

  // Snoozes first: onClose restarts the watch, which considers an offer at once and could open the
  // same sheet again. A note means that keep has already snoozed the offer for longer.
  function close(): void {
    if (!keeping.note) snoozeBackupOffer(userId, PUT_OFF_DAYS);
    onClose();
  }

  // Goes through close, so somebody who leaves the setup unfinished isn't asked again for three
  // days.
  function setUp(): void {
    close();
    void navigate("/login/setup?mode=restore");
  }

  const title = translate(code ? "chats.backup.title" : "settings.chatHistory.noBackup.title");
  // An interruption only shuts the overlay. This component stays mounted, so the note or failure
  // of the last try is still there when it opens again.
  return (
    <Overlay open={!interrupted} onClose={close} title={title} visibleTitle>
      <div className="dialog" data-testid="backup-offer">
        <OverlayTitle>{title}</OverlayTitle>
        <div className="words">
          {code ? (
            <WaysToKeepCode keeping={keeping} done={Boolean(keeping.note)} />
          ) : (
            <p>{translate("settings.chatHistory.noBackup.body")}</p>
          )}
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
              {code ? (
                <KeepCodeButton keeping={keeping} />
              ) : (
                <ActionButton tone="primary" onClick={setUp} data-testid="button-backup-offer-set-up">
                  {translate("settings.chatHistory.noBackup.setUp")}
                </ActionButton>
              )}
            </>
          )}
        </DialogActions>
      </div>
    </Overlay>
  );
}
