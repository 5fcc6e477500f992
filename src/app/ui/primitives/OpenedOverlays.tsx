import { useState } from "react";
import { ActionButton } from "../ActionButton.tsx";
import { ConfirmDialog } from "../ConfirmDialog.tsx";
import { Overlay, type OverlayVariant } from "../Overlay.tsx";
import { Tooltip } from "../Tooltip.tsx";

const VARIANTS: OverlayVariant[] = ["dialog", "context", "page", "drawer", "settings", "lightbox", "lifted"];

/** Opens the real overlays: for a look at their places, and at what keys and the focus do. */
export function OpenedOverlays() {
  const [open, setOpen] = useState<OverlayVariant>();
  const [asking, setAsking] = useState(false);
  const [anchor, setAnchor] = useState<HTMLButtonElement | null>(null);
  const close = () => setOpen(undefined);
  const closeQuestion = () => setAsking(false);
  return (
    <div className="flow">
      {VARIANTS.map((variant) => (
        <ActionButton
          key={variant}
          ref={variant === "context" ? setAnchor : undefined}
          onClick={() => setOpen(variant)}
          data-testid={`open-${variant}`}
        >
          {variant}
        </ActionButton>
      ))}
      <ActionButton onClick={() => setAsking(true)} data-testid="open-confirm">
        confirm
      </ActionButton>
      <Tooltip text="Opens after a moment">
        <ActionButton onClick={() => setAsking(true)} data-testid="with-tooltip">
          tooltip
        </ActionButton>
      </Tooltip>

      {VARIANTS.map((variant) => (
        <Overlay
          key={variant}
          open={open === variant}
          onClose={close}
          title={variant}
          variant={variant}
          anchor={anchor}
        >
          {variant === "context" ? (
            ["First", "Second", "Third"].map((label) => (
              <button key={label} type="button" className="menu-entry" onClick={close}>
                {label}
              </button>
            ))
          ) : (
            <div className="dialog">
              <h2>{variant}</h2>
              <p className="words">Escape, a press outside and the button close it.</p>
              <div className="dialog-actions">
                <ActionButton onClick={() => setAsking(true)} data-testid="ask">
                  Ask
                </ActionButton>
                <ActionButton tone="primary" onClick={close}>
                  Close
                </ActionButton>
              </div>
            </div>
          )}
        </Overlay>
      ))}
      <ConfirmDialog
        open={asking}
        onClose={closeQuestion}
        title="Delete conversation?"
        testId="question"
        actions={
          <>
            <ActionButton onClick={closeQuestion}>Cancel</ActionButton>
            <ActionButton tone="danger" onClick={closeQuestion}>
              Leave and delete
            </ActionButton>
          </>
        }
      >
        You will leave <b>Design crit</b> and remove it from your chat list.
      </ConfirmDialog>
    </div>
  );
}
