import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";

interface DialogActionsProps {
  children: ReactNode;
  className?: string;
}

/** The buttons at the foot of a dialog. */
export function DialogActions({ children, className }: DialogActionsProps) {
  return <div className={classNames("dialog-actions", className)}>{children}</div>;
}
