/*
 * Forwards one message to the rooms that the user picks. Toggles collect room IDs in selected;
 * sending goes through them one by one, adds each success to forwarded and leaves just the
 * failures selected, so the same button then tries those again. The sheet closes by itself once a
 * round ends without a failure.
 */
import { X } from "lucide-react";
import { useState } from "react";
import { DiscardDialog } from "../../app/ui/DiscardDialog.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { excerptOf } from "../../model/messages/content/shownText.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { translate } from "../../text/translate.ts";
import { forwardCopy } from "./forwardCopy.ts";
import { ForwardDestinations } from "./ForwardDestinations.tsx";
import { forwardedContent } from "./forwardedContent.ts";

interface ForwardSheetProps {
  event: TimelineEvent;
  onClose: () => void;
}

export function ForwardSheet({ event, onClose }: ForwardSheetProps) {
  const [selected, setSelected] = useState<readonly string[]>([]);
  // Grows during a round and outlasts it, so that a second try can't reach a room that was served
  // in the first.
  const [forwarded, setForwarded] = useState<readonly string[]>([]);
  const [failures, setFailures] = useState(0);
  const [busy, setBusy] = useState(false);
  const [leaving, setLeaving] = useState(false);
  const title = translate("chats.forward.title");

  const toggle = (roomId: string) =>
    setSelected((ids) => (ids.includes(roomId) ? ids.filter((id) => id !== roomId) : [...ids, roomId]));

  // Works on the selection of the render whose button was clicked; the destinations are disabled
  // meanwhile, so it can't change under the loop. If the second of three rooms fails, forwarded
  // gains the first and third, selected keeps the second, failures is 1 and the sheet stays open.
  async function forward(): Promise<void> {
    setBusy(true);
    // Takes away the alert of the round before, whose count no longer holds.
    setFailures(0);
    const failed: string[] = [];
    for (const roomId of selected) {
      if (await forwardCopy(roomId, forwardedContent(event))) setForwarded((ids) => [...ids, roomId]);
      else failed.push(roomId);
    }
    setBusy(false);
    setSelected(failed);
    setFailures(failed.length);
    if (failed.length === 0) onClose();
  }

  function close(): void {
    // Closing wouldn't stop the loop, and the user would miss which copies failed.
    if (busy) return;
    // One chat alone is picked again as quickly as a question is answered. What couldn't go has been read about.
    if (selected.length > 1 && failures === 0) setLeaving(true);
    else onClose();
  }

  return (
    <Overlay open onClose={close} title={title} visibleTitle className="forward">
      <header>
        <OverlayTitle>{title}</OverlayTitle>
        <IconButton icon={X} label={translate("chats.forward.close")} disabled={busy} onClick={close} />
      </header>
      <blockquote>{excerptOf(event)}</blockquote>
      <ForwardDestinations selected={selected} forwarded={forwarded} disabled={busy} onToggle={toggle}>
        {failures > 0 && (
          <p className="alert" role="alert">
            {translate("chats.forward.failed", { count: failures })}
          </p>
        )}
      </ForwardDestinations>
      <button
        type="button"
        className="wide-button"
        disabled={busy || selected.length === 0}
        onClick={() => void forward()}
      >
        {forwardLabel(busy, selected.length)}
      </button>
      <DiscardDialog
        open={leaving}
        title={translate("shared.ui.discardChosen")}
        what="forward"
        onKeep={() => setLeaving(false)}
        onDiscard={onClose}
      />
    </Overlay>
  );
}

/**
 * With nothing selected the label names no count; the button is disabled then anyway.
 */
function forwardLabel(busy: boolean, count: number): string {
  if (busy) return translate("chats.forward.forwarding");
  return count > 0 ? translate("chats.forward.sendCount", { count }) : translate("chats.forward.send");
}
