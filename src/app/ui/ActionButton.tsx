import { LoaderCircle } from "lucide-react";
import type { ComponentProps } from "react";
import { classNames } from "./classNames.ts";

interface ActionButtonProps extends ComponentProps<"button"> {
  tone?: "primary" | "secondary" | "danger" | "danger-quiet";
  /** Work is under way: the button shows it and can't be pressed again. */
  busy?: boolean;
}

/** The compact button of dialogs and toolbars. */
export function ActionButton({
  tone = "secondary",
  busy = false,
  disabled = false,
  type = "button",
  className,
  children,
  ...rest
}: ActionButtonProps) {
  return (
    <button {...rest} type={type} disabled={disabled || busy} className={classNames("action", tone, className)}>
      {busy && <LoaderCircle className="icon s14 spin" aria-hidden />}
      {children}
    </button>
  );
}
