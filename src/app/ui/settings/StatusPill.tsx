import type { ReactNode } from "react";
import { classNames } from "../classNames.ts";

interface StatusPillProps {
  tone?: string;
  children?: ReactNode;
  testId?: string;
}

/** "ok" is settled; every other tone wants a look. */
export function StatusPill({ tone, children, testId }: StatusPillProps) {
  return (
    <span className={classNames("pill", tone === "ok" && "ok")} data-testid={testId}>
      {children}
    </span>
  );
}
