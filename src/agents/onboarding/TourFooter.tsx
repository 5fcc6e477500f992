/*
 * Draws the row of buttons under a tour text or tip, with dots for the position in the tour where
 * `dots` is given.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";

interface TourFooterProps {
  /** Which of the tour's three stops this is. */
  dots?: 0 | 1 | 2;
  action: string;
  onAction(): void;
  actionTestId: string;
  next?: { label: string; onClick(): void; testId: string };
}

/**
 * With `next`, that button is the primary one and `action` steps back to secondary. Without it,
 * `action` is primary. The dots are checked against undefined because 0 is a valid stop.
 */
export function TourFooter({ dots, action, onAction, actionTestId, next }: TourFooterProps) {
  return (
    <footer>
      {dots !== undefined && (
        <span className="stops" aria-hidden>
          {[0, 1, 2].map((stop) => (
            <i key={stop} data-current={stop === dots} />
          ))}
        </span>
      )}
      <ActionButton
        tone={next ? "secondary" : "primary"}
        className="push"
        onClick={onAction}
        data-testid={actionTestId}
      >
        {action}
      </ActionButton>
      {next && (
        <ActionButton tone="primary" onClick={next.onClick} data-testid={next.testId}>
          {next.label}
        </ActionButton>
      )}
    </footer>
  );
}
