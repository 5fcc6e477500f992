/*
 * Draws a back button that leaves the meaning of "back" to its caller through onClick. A given
 * label replaces the visible word for screen readers; without one, the visible word is what they
 * read.
 */
import { ArrowLeft } from "lucide-react";
import { translate } from "../../text/translate.ts";

interface SetupBackButtonProps {
  onClick: () => void;
  /** Says more than "Back" to those who can't see the screen. */
  label?: string;
  testId?: string;
}

export function SetupBackButton({ onClick, label, testId }: SetupBackButtonProps) {
  return (
    <button
      type="button"
      className="text-button -ml-3.5 flex items-center gap-1.5 justify-self-start"
      aria-label={label}
      onClick={onClick}
      data-testid={testId}
    >
      <ArrowLeft className="icon s16" aria-hidden />
      {translate("auth.setup.back")}
    </button>
  );
}
