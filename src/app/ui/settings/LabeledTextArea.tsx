import type { ReactNode } from "react";
import { isTooLong } from "../../values/isTooLong.ts";
import { AutoGrowTextarea } from "../AutoGrowTextarea.tsx";
import { TooLongNote } from "../TooLongNote.tsx";

interface LabeledTextAreaProps {
  label: ReactNode;
  value: string;
  onChange: (text: string) => void;
  /** Says so when the text is longer. The form must not send it then. */
  max?: number;
  placeholder?: string;
  autoFocus?: boolean;
  disabled?: boolean;
  readOnly?: boolean;
  testId?: string;
}

/** Three lines, and more as they are written. */
export function LabeledTextArea({ label, value, onChange, max = Infinity, testId, ...field }: LabeledTextAreaProps) {
  return (
    <label className="labelled">
      {label}
      <AutoGrowTextarea
        {...field}
        className="min-h-[calc(3lh+22px)]"
        value={value}
        aria-invalid={isTooLong(value, max)}
        onChange={(event) => onChange(event.target.value)}
        data-testid={testId}
      />
      <TooLongNote text={value} max={max} />
    </label>
  );
}
