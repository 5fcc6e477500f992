/*
 * Provides the rows of settings pages and the card, caption and footnote around them. SettingsRow
 * builds its content once and then picks the element that holds it: a link, a button or a plain
 * div.
 */
import { ChevronRight, type LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { classNames } from "../classNames.ts";

interface SettingsRowProps {
  icon?: LucideIcon;
  label: ReactNode;
  sub?: ReactNode;
  value?: ReactNode;
  onClick?: () => void;
  /** Opens in a tab of its own. */
  href?: string;
  /**
   * Follows from onClick or href unless given; lone actions pass false to hide it.
   */
  chevron?: boolean;
  /** For a lone action: its label stands in the middle. */
  tone?: "danger" | "accent";
  disabled?: boolean;
  testId?: string;
  trailing?: ReactNode;
  /**
   * Adds a class, and on a button also aria-current "page".
   */
  selected?: boolean;
}

export function SettingsRow({
  icon: Icon,
  label,
  sub,
  value,
  onClick,
  href,
  chevron = Boolean(onClick || href),
  tone,
  disabled = false,
  testId,
  trailing,
  selected = false,
}: SettingsRowProps) {
  // The same classes go on whichever element is chosen below.
  const className = classNames("settings-row", tone, disabled && "disabled", selected && "selected");
  // value is compared with undefined and null rather than tested for truth, so a count of 0 still
  // appears.
  const inside = (
    <>
      {Icon && <Icon className="icon" aria-hidden />}
      <span className="words">
        {label}
        {sub && <small>{sub}</small>}
      </span>
      {value !== undefined && value !== null && <span className="worth">{value}</span>}
      {trailing}
      {chevron && <ChevronRight className="icon s16 chevron" aria-hidden />}
    </>
  );
  // Checked before onClick: a row given both becomes a link and its onClick is not used.
  if (href) {
    return (
      <a className={className} href={href} target="_blank" rel="noopener noreferrer" data-testid={testId}>
        {inside}
      </a>
    );
  }
  if (onClick) {
    return (
      <button
        type="button"
        className={className}
        onClick={onClick}
        disabled={disabled}
        aria-current={selected ? "page" : undefined}
        data-testid={testId}
      >
        {inside}
      </button>
    );
  }
  // With neither action the row is no button, so a trailing control such as a ToggleSwitch isn't
  // nested in one.
  return (
    <div className={className} data-testid={testId}>
      {inside}
    </div>
  );
}

interface CardGroupProps {
  children?: ReactNode;
  className?: string;
  testId?: string;
}

/** A card of rows with a line between each two. */
export function CardGroup({ children, className, testId }: CardGroupProps) {
  return (
    <div className={classNames("card-group", className)} data-testid={testId}>
      {children}
    </div>
  );
}

interface SectionCaptionProps {
  children?: ReactNode;
  className?: string;
}

export function SectionCaption({ children, className }: SectionCaptionProps) {
  return <p className={classNames("caption section-caption", className)}>{children}</p>;
}

export function SettingsFootnote({ children }: { children?: ReactNode }) {
  return <p className="footnote">{children}</p>;
}
