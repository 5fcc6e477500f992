import type { ReactNode } from "react";
import { ActionButton } from "./ActionButton.tsx";
import { DialogActions } from "./DialogActions.tsx";
import { Overlay, OverlayTitle } from "./Overlay.tsx";
import { AlertText } from "./settings/AlertText.tsx";

interface FormSheetProps {
  title: string;
  children: ReactNode;
  /** Keeps the sheet open: what is on its way can't be taken back. */
  busy: boolean;
  error?: string;
  cancel: string;
  submit: { label: string; disabled?: boolean; testId?: string };
  onSubmit: () => void;
  onClose: () => void;
  testId?: string;
}

/** A few fields over the page, with the buttons that send or drop them. */
export function FormSheet({ title, children, busy, error, cancel, submit, onSubmit, onClose, testId }: FormSheetProps) {
  return (
    <Overlay open onClose={() => busy || onClose()} title={title} visibleTitle>
      <form
        className="dialog stacked"
        onSubmit={(event) => {
          event.preventDefault();
          onSubmit();
        }}
        data-testid={testId}
      >
        <OverlayTitle>{title}</OverlayTitle>
        {children}
        {error && <AlertText>{error}</AlertText>}
        <DialogActions>
          <ActionButton disabled={busy} onClick={onClose}>
            {cancel}
          </ActionButton>
          <ActionButton type="submit" tone="primary" busy={busy} disabled={submit.disabled} data-testid={submit.testId}>
            {submit.label}
          </ActionButton>
        </DialogActions>
      </form>
    </Overlay>
  );
}
