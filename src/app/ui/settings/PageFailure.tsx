/*
 * Shows an error text, announced as an alert, above a button that calls onRetry; loading again and
 * removing this view are up to the caller.
 */
import { translate } from "../../../text/translate.ts";
import { AlertText } from "./AlertText.tsx";
import { SettingsButton } from "./SettingsButton.tsx";

/** Stands for a page that could not be loaded. */
export function PageFailure({ text, onRetry }: { text: string; onRetry(): void }) {
  return (
    <div className="page page-stack">
      <AlertText>{text}</AlertText>
      <SettingsButton tone="secondary" onClick={onRetry}>
        {translate("settings.tryAgain")}
      </SettingsButton>
    </div>
  );
}
