/*
 * Stacks a circled icon, a heading and a description.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { classNames } from "../classNames.ts";

interface SettingsHeroProps {
  icon: LucideIcon;
  /**
   * Becomes a class on the circle only; the texts keep their look.
   */
  tone?: "ok" | "warn" | "accent";
  title?: ReactNode;
  description?: ReactNode;
  testId?: string;
}

/** What a page is about, at its top. */
export function SettingsHero({ icon: Icon, tone, title, description, testId }: SettingsHeroProps) {
  // Heading and paragraph are rendered even when their props are left out.
  return (
    <div className="hero" data-testid={testId}>
      <span className={classNames("circle", tone)}>
        <Icon className="icon s28" aria-hidden />
      </span>
      <h3>{title}</h3>
      <p>{description}</p>
    </div>
  );
}
