import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useIsMobileLayout } from "../useIsMobileLayout.ts";

interface SettingsPageShellProps {
  title?: string;
  subtitle?: string;
  /** Where the way back leads. */
  back?: string;
  onBack?: () => void;
  /** For the column of a phone, whose page has a head of its own. */
  phoneClassName?: string;
  children?: ReactNode;
}

/** The inside of a page that stands beside the navigation, in a column that is easy to read. */
export function SettingsPageShell({ title, subtitle, back, onBack, phoneClassName, children }: SettingsPageShellProps) {
  const phone = useIsMobileLayout();
  // The children stay in their place: what is being written there outlives a window that is made narrow.
  return (
    <div className={phone ? phoneClassName : "page-shell"}>
      {!phone && onBack && (
        <button type="button" className="back-link" onClick={onBack} data-testid="button-settings-back">
          <ArrowLeft className="icon s16" aria-hidden />
          {back}
        </button>
      )}
      {!phone && title && <h1>{title}</h1>}
      {!phone && subtitle && <p className="subtitle">{subtitle}</p>}
      <div className={phone ? "contents" : "column"}>{children}</div>
    </div>
  );
}
