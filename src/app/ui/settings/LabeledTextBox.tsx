interface LabeledTextBoxProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
  maxLength: number;
  placeholder?: string;
  autoFocus?: boolean;
  testId: string;
}

/** One line in a sheet. The text area of the same look is `LabeledTextArea`. */
export function LabeledTextBox({ label, onChange, testId, ...field }: LabeledTextBoxProps) {
  return (
    <label className="labelled">
      {label}
      <input {...field} className="text-box" onChange={(event) => onChange(event.target.value)} data-testid={testId} />
    </label>
  );
}
