/*
 * Renders a form in an Overlay that is open for as long as it is mounted, so it goes only when the
 * caller stops rendering it. Every way of closing, by the cancel button or by the overlay, runs
 * through one function that ignores the wish, asks in a DiscardDialog or calls onClose. Submitting
 * goes straight to onSubmit.
 */
import { type ReactNode, useState } from "react";
import { ActionButton } from "./ActionButton.tsx";
import { DialogActions } from "./DialogActions.tsx";
import { DiscardDialog } from "./DiscardDialog.tsx";
import { Overlay, OverlayTitle } from "./Overlay.tsx";
import { AlertText } from "./settings/AlertText.tsx";

interface FormSheetProps {
  title: string;
  children: ReactNode;
  /** Keeps the sheet open: what is on its way can't be taken back. */
  busy: boolean;
  /** Something was typed: it asks before it closes. */
  filled?: boolean;
  error?: string;
  cancel: string;
  submit: { label: string; disabled?: boolean; testId?: string };
  onSubmit: () => void;
  onClose: () => void;
  testId?: string;
}

/** A few fields over the page, with the buttons that send or drop them. */
export function FormSheet(props: FormSheetProps) {
  const { title, children, busy, filled = false, error, cancel, submit, onSubmit, onClose, testId } = props;
  // Whether the discard question is showing. Only keeping sets it back; after a discard it goes
  // with the sheet.
  const [leaving, setLeaving] = useState(false);

  function close(): void {
    // Comes first, so a filled sheet that is busy doesn't ask either.
    if (busy) return;
    if (filled) setLeaving(true);
    else onClose();
  }

  return (
    <Overlay open onClose={close} title={title} visibleTitle>
      <form
        className="dialog stacked"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load a page.
          event.preventDefault();
          onSubmit();
        }}
        data-testid={testId}
      >
        <OverlayTitle>{title}</OverlayTitle>
        {children}
        {error && <AlertText>{error}</AlertText>}
        <DialogActions>
          <ActionButton disabled={busy} onClick={close}>
            {cancel}
          </ActionButton>
          <ActionButton type="submit" tone="primary" busy={busy} disabled={submit.disabled} data-testid={submit.testId}>
            {submit.label}
          </ActionButton>
        </DialogActions>
      </form>
      <DiscardDialog open={leaving} what="form" onKeep={() => setLeaving(false)} onDiscard={onClose} />
    </Overlay>
  );
}
