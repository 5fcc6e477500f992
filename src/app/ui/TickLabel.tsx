interface TickLabelProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  testId?: string;
}

/** A yes or no that goes with a form, or has to be said before it can be sent. */
export function TickLabel({ label, checked, onChange, testId }: TickLabelProps) {
  return (
    <label className="tick-label">
      <input
        type="checkbox"
        className="tick"
        checked={checked}
        onChange={(event) => onChange(event.target.checked)}
        data-testid={testId}
      />
      {label}
    </label>
  );
}
