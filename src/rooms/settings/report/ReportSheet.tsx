import { useState } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { translate } from "../../../text/translate.ts";
import { REPORT_REASONS } from "./reports.ts";

interface ReportSheetProps {
  title: string;
  /** Offers to block the person as well. */
  blockLabel?: string;
  onClose(): void;
  /** Closes the sheet when it went well. */
  onReport(reason: string, block: boolean): Promise<void>;
}

export function ReportSheet({ title, blockLabel, onClose, onReport }: ReportSheetProps) {
  const [chosen, setChosen] = useState<string>(REPORT_REASONS[0].reason);
  const [block, setBlock] = useState(Boolean(blockLabel));
  const { busy, error, attempt } = useAttempt("[Report] Failed:");
  return (
    <Overlay open onClose={() => busy || onClose()} title={title} visibleTitle>
      <div className="dialog stacked">
        <OverlayTitle>{title}</OverlayTitle>
        <div className="card-group" role="radiogroup" aria-label={translate("safety.reason")}>
          {REPORT_REASONS.map(({ code, reason }) => (
            <label key={code} className="settings-row cursor-pointer">
              <input
                type="radio"
                name="reason"
                className="tick"
                checked={reason === chosen}
                onChange={() => setChosen(reason)}
              />
              {translate(`safety.reasons.${code}`)}
            </label>
          ))}
        </div>
        {blockLabel && (
          <label className="tick-label">
            <input
              type="checkbox"
              className="tick"
              checked={block}
              onChange={(event) => setBlock(event.target.checked)}
            />
            {blockLabel}
          </label>
        )}
        {error && <AlertText>{error}</AlertText>}
        <DialogActions>
          <ActionButton disabled={busy} onClick={onClose}>
            {translate("safety.cancel")}
          </ActionButton>
          <ActionButton
            tone="primary"
            busy={busy}
            onClick={() => void attempt(() => onReport(chosen, block), translate("safety.failed"))}
          >
            {translate("safety.report")}
          </ActionButton>
        </DialogActions>
      </div>
    </Overlay>
  );
}
