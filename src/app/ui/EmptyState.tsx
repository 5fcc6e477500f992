/*
 * Stacks a circled icon, a heading and, where given, a line of text and one primary button.
 */
import type { LucideIcon } from "lucide-react";
import { ActionButton } from "./ActionButton.tsx";

interface EmptyStateProps {
  icon: LucideIcon;
  title: string;
  /**
   * An empty string counts as absent, so no blank paragraph is drawn.
   */
  description?: string;
  action?: { label: string; onClick: () => void; testId?: string };
}

/** What a list or a page shows when it has nothing to show. */
export function EmptyState({ icon: Icon, title, description, action }: EmptyStateProps) {
  return (
    <div className="empty" data-testid="messaging-empty-state">
      <span className="circle">
        <Icon className="icon s24" aria-hidden />
      </span>
      <h3>{title}</h3>
      {description && <p>{description}</p>}
      {action && (
        <ActionButton tone="primary" onClick={action.onClick} data-testid={action.testId}>
          {action.label}
        </ActionButton>
      )}
    </div>
  );
}
