interface CountBadgeProps {
  count: number;
  testId?: string;
}

/** The number on a button's corner. The button's label says it to those who can't see it. */
export function CountBadge({ count, testId }: CountBadgeProps) {
  if (count <= 0) return null;
  return (
    <span className="count" aria-hidden data-testid={testId}>
      {count > 99 ? "99+" : count}
    </span>
  );
}
