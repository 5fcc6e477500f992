interface LabeledTextAreaProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
  maxLength: number;
  placeholder?: string;
  testId?: string;
}

/** Three lines, and more as they are written. */
export function LabeledTextArea({ label, onChange, testId, ...field }: LabeledTextAreaProps) {
  return (
    <label className="labelled">
      {label}
      <textarea
        {...field}
        className="text-box field-sizing-content min-h-[calc(3lh+22px)]"
        rows={3}
        onChange={(event) => onChange(event.target.value)}
        data-testid={testId}
      />
    </label>
  );
}
