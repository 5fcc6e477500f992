/*
 * A button with four tones and a busy state, in which a spinner joins the label and presses are
 * blocked.
 */
import { LoaderCircle } from "lucide-react";
import type { ReactNode } from "react";
import { classNames } from "../classNames.ts";

interface SettingsButtonProps {
  children?: ReactNode;
  onClick?: () => void;
  disabled?: boolean;
  busy?: boolean;
  /**
   * "submit" has to be asked for; the default leaves a surrounding form alone.
   */
  type?: "button" | "submit";
  testId?: string;
  className?: string;
  /**
   * Used directly as a class name, so each tone relies on a matching style rule.
   */
  tone?: "primary" | "secondary" | "danger" | "danger-soft";
}

/** A button across the full width of a page. */
export function SettingsButton({
  children,
  onClick,
  disabled = false,
  busy = false,
  type = "button",
  testId,
  className,
  tone = "primary",
}: SettingsButtonProps) {
  return (
    <button
      type={type}
      className={classNames("wide-button compact", tone, className)}
      onClick={onClick}
      disabled={disabled || busy}
      data-testid={testId}
    >
      {busy && <LoaderCircle className="icon s16 spin" aria-hidden />}
      {children}
    </button>
  );
}
