import type { ReactNode } from "react";

interface PeoplePickerRowProps {
  picture: ReactNode;
  name: string;
  /** Marks after the name. */
  beside?: ReactNode;
  handle: string;
  note?: string;
  disabled?: boolean;
  /** This one is chosen already. */
  on?: boolean;
  onPick(): void;
  testId: string;
  /** Shown at the end of the chosen row. */
  check?: ReactNode;
}

export function PeoplePickerRow({
  picture,
  name,
  beside,
  handle,
  note,
  disabled = false,
  on = false,
  onPick,
  testId,
  check,
}: PeoplePickerRowProps) {
  return (
    <button
      type="button"
      className="person-row"
      disabled={disabled}
      aria-pressed={on}
      onClick={onPick}
      data-testid={testId}
    >
      {picture}
      <span className="lines">
        <span className="flex min-w-0 items-center gap-1.5">
          <b className="cut">{name}</b>
          {beside}
        </span>
        {/* A note says why the row can't be picked, so the handle gives way first. */}
        <small className="flex min-w-0">
          <span className="cut">{handle}</span>
          {note && <span className="cut max-w-2/3 shrink-0 whitespace-pre"> · {note}</span>}
        </small>
      </span>
      {on && check}
    </button>
  );
}
