/*
 * Lays out a page's head in a fixed order: back, title, trailing content, close.
 */
import { ArrowLeft, X } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "../../../text/translate.ts";
import { IconButton } from "../IconButton.tsx";

interface PanelHeaderProps {
  title?: ReactNode;
  /**
   * Without it there is no back button, as on a page with nowhere to return to.
   */
  onBack?: () => void;
  /**
   * Likewise decides whether the close button exists.
   */
  onClose?: () => void;
  /**
   * Stands between the title and the close button.
   */
  trailing?: ReactNode;
}

/** The head of a settings page. */
export function PanelHeader({ title, onBack, onClose, trailing }: PanelHeaderProps) {
  return (
    <header className="panel-head">
      {onBack && (
        <IconButton
          icon={ArrowLeft}
          label={translate("settings.back")}
          onClick={onBack}
          data-testid="button-settings-back"
        />
      )}
      <h2>{title}</h2>
      {trailing}
      {onClose && (
        <IconButton
          icon={X}
          label={translate("settings.closeSettings")}
          onClick={onClose}
          data-testid="button-close-settings-dialog"
        />
      )}
    </header>
  );
}
