import type { ReactNode } from "react";
import { classNames } from "../classNames.ts";
import { BrandPanel } from "./BrandPanel.tsx";
import { useWideLayout } from "./useWideLayout.ts";

interface AuthLayoutProps {
  children: ReactNode;
  footer?: ReactNode;
  testId?: string;
  /** For a form that gets longer while it's filled in: it grows downwards only. */
  steady?: boolean;
}

/** The page of every signed-out screen: always dark, with the brand panel where there is room. */
export function AuthLayout({ children, footer, testId, steady = false }: AuthLayoutProps) {
  const wide = useWideLayout();
  return (
    <main className={wide ? "entry dark" : "entry phone dark"} data-testid={testId}>
      {wide && <BrandPanel />}
      <div className="door">
        <div className={classNames("form", steady && "steady")}>{children}</div>
        {footer && <p className="foot">{footer}</p>}
      </div>
    </main>
  );
}
