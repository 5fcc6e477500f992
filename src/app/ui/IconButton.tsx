import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { classNames } from "./classNames.ts";

interface IconButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  /** Says what the button does: it has no text of its own. */
  label: string;
}

/** A square button that holds an icon, and perhaps a mark on it, which then is read out after the label. */
export function IconButton({ icon: Icon, label, type = "button", className, children, ...rest }: IconButtonProps) {
  return (
    <button
      {...rest}
      type={type}
      aria-label={children ? undefined : label}
      className={classNames("icon-button", className)}
    >
      <Icon className="icon" aria-hidden />
      {children && <span className="sr-only">{label}</span>}
      {children}
    </button>
  );
}
