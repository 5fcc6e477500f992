import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import { DialogActions } from "./DialogActions.tsx";
import { Overlay, OverlayTitle } from "./Overlay.tsx";

interface ConfirmDialogProps {
  open: boolean;
  /** Asked by Escape and by a press outside; a caller whose work is running ignores it. */
  onClose: () => void;
  title: string;
  children?: ReactNode;
  /** The buttons: the way out first, the one filled button last. */
  actions: ReactNode;
  testId?: string;
  wide?: boolean;
  /** "dark" over the signed-out screens. */
  className?: string;
}

/** A question with its answers. */
export function ConfirmDialog({
  open,
  onClose,
  title,
  children,
  actions,
  testId,
  wide = false,
  className,
}: ConfirmDialogProps) {
  return (
    <Overlay
      open={open}
      onClose={onClose}
      title={title}
      variant="confirm"
      visibleTitle
      className={classNames(wide && "wide", className)}
    >
      <div className="dialog" data-testid={testId}>
        <OverlayTitle>{title}</OverlayTitle>
        {children && <div className="words">{children}</div>}
        <DialogActions>{actions}</DialogActions>
      </div>
    </Overlay>
  );
}
