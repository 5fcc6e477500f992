import { isTooLong } from "../../values/isTooLong.ts";
import { TooLongNote } from "../TooLongNote.tsx";

interface LabeledTextBoxProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** Says so when the text is longer. The form must not send it then. */
  max: number;
  placeholder?: string;
  autoFocus?: boolean;
  disabled?: boolean;
  testId?: string;
}

/** One line in a sheet. The text area of the same look is `LabeledTextArea`. */
export function LabeledTextBox({ label, value, onChange, max, testId, ...field }: LabeledTextBoxProps) {
  return (
    <label className="labelled">
      {label}
      <input
        {...field}
        className="text-box"
        value={value}
        aria-invalid={isTooLong(value, max)}
        onChange={(event) => onChange(event.target.value)}
        data-testid={testId}
      />
      <TooLongNote text={value} max={max} />
    </label>
  );
}
