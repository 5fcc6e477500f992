import type { ReactNode } from "react";
import { BrandPanel } from "./BrandPanel.tsx";
import { useWideLayout } from "./useWideLayout.ts";

interface AuthLayoutProps {
  children: ReactNode;
  footer?: ReactNode;
  testId?: string;
}

/** The page of every signed-out screen: always dark, with the brand panel where there is room. */
export function AuthLayout({ children, footer, testId }: AuthLayoutProps) {
  const wide = useWideLayout();
  return (
    <main className={wide ? "entry dark" : "entry phone dark"} data-testid={testId}>
      {wide && <BrandPanel />}
      <div className="door">
        <div className="form">{children}</div>
        {footer && <p className="foot">{footer}</p>}
      </div>
    </main>
  );
}
