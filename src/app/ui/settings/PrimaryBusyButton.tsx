/*
 * A button that shows a spinner beside its label while busy.
 */
import { LoaderCircle } from "lucide-react";

interface PrimaryBusyButtonProps {
  label: string;
  onClick?: () => void;
  disabled?: boolean;
  /**
   * Also disables the button, so a second press can't start the work twice.
   */
  busy?: boolean;
  testId?: string;
  /**
   * Defaults to "button", so that it doesn't submit a surrounding form unasked.
   */
  type?: "button" | "submit";
}

/** The one filled button of a page in a wide window. */
export function PrimaryBusyButton({
  label,
  onClick,
  disabled = false,
  busy = false,
  testId,
  type = "button",
}: PrimaryBusyButtonProps) {
  return (
    <button
      type={type}
      className="action primary h-10 px-4"
      onClick={onClick}
      disabled={disabled || busy}
      data-testid={testId}
    >
      {busy && <LoaderCircle className="icon s16 spin" aria-hidden />}
      {label}
    </button>
  );
}
