/*
 * Draws an error with a button to try again, or nothing when the error is empty, so callers can
 * place it without a condition.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";

interface SearchFailureProps {
  error: string;
  retry(): void;
  retryLabel: string;
}

export function SearchFailure({ error, retry, retryLabel }: SearchFailureProps) {
  if (!error) return null;
  return (
    <>
      <AlertText>{error}</AlertText>
      <ActionButton className="w-full" onClick={retry}>
        {retryLabel}
      </ActionButton>
    </>
  );
}
