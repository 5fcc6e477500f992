/*
 * Shows the user's own face and the link that adds them, with two ways to hand it on. Pressing the
 * link copies it; the share button goes through shareUserId, which may end in a copy too. Both
 * ways lead to the same copied state, so the tick and the text appear whichever button was
 * pressed.
 */
import { Check, Copy } from "lucide-react";
import { addContactLink } from "../../app/links/links.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { useCopy } from "../../app/ui/useCopy.ts";
import { translate } from "../../text/translate.ts";
import { shareUserId } from "../profile/shareUserId.ts";
import { ContactFace } from "./ContactLine.tsx";
import { useOwnEntry } from "./useOwnEntry.ts";

/** The link by which others add the user. */
export function MyLinkSheet({ open, onClose }: { open: boolean; onClose(): void }) {
  const me = useOwnEntry();
  // showCopied is for the copy that shareUserId makes, since that one does not pass through
  // `copy`.
  const { copied, copy, showCopied } = useCopy();
  const link = addContactLink(me.userId);
  const title = translate("contacts.myId.title");
  const Mark = copied ? Check : Copy;

  // The button does not wait for this, so a rejection is turned into undefined here and cannot go
  // unhandled.
  async function share(): Promise<void> {
    // Where even the clipboard refuses, the link still stands on the screen.
    const outcome = await shareUserId(link, translate("contacts.myId.shareTitle")).catch(() => undefined);
    // Any other outcome, the undefined of a failure included, leaves the sheet as it was.
    if (outcome === "copied") showCopied();
  }

  return (
    <Overlay open={open} onClose={onClose} title={title} visibleTitle>
      <div className="dialog my-link">
        <ContactFace entry={me} size={64} />
        <OverlayTitle>{title}</OverlayTitle>
        <p className="words">{translate("contacts.myId.body")}</p>
        <button type="button" title={translate("contacts.myId.copy")} onClick={() => void copy(link)}>
          <span aria-live="polite">
            {copied ? translate("contacts.myId.copied") : link.replace(/^https?:\/\//, "")}
          </span>
          <Mark className="icon s16" aria-hidden />
        </button>
        <DialogActions>
          <ActionButton onClick={onClose}>{translate("contacts.myId.done")}</ActionButton>
          <ActionButton tone="primary" onClick={() => void share()}>
            {translate("contacts.myId.share")}
          </ActionButton>
        </DialogActions>
      </div>
    </Overlay>
  );
}
