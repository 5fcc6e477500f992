/*
 * Wraps its children in a header element, which gets the "lined" class unless the caller asks for
 * it to be borderless.
 */
import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";

interface HeaderBarProps {
  children: ReactNode;
  className?: string;
  borderless?: boolean;
}

/** The head of a chat or a page. */
export function HeaderBar({ children, className, borderless = false }: HeaderBarProps) {
  return (
    <header className={classNames("bar", !borderless && "lined", className)} data-testid="panel-header">
      {children}
    </header>
  );
}
