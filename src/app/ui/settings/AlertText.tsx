import type { ReactNode } from "react";

/** An error inside a form. */
export function AlertText({ children }: { children?: ReactNode }) {
  return (
    <p role="alert" className="alert">
      {children}
    </p>
  );
}
