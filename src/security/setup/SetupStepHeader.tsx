/*
 * Draws the icon, title and optional subtitle at the head of a set-up step. The icon comes as a
 * component, not as a finished element, so its size and aria-hidden are set here alike for each
 * step.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

interface SetupStepHeaderProps {
  icon: LucideIcon;
  title: string;
  subtitle?: ReactNode;
}

export function SetupStepHeader({ icon: Icon, title, subtitle }: SetupStepHeaderProps) {
  return (
    <header className="entry-title">
      <span className="step-tile">
        <Icon className="icon s24" aria-hidden />
      </span>
      <h2>{title}</h2>
      {subtitle && <p className="wrap-anywhere">{subtitle}</p>}
    </header>
  );
}
