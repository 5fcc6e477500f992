import type { HTMLInputAutoCompleteAttribute, HTMLInputTypeAttribute } from "react";

interface LabeledInputProps {
  id: string;
  label: string;
  value: string;
  onChange: (text: string) => void;
  type?: HTMLInputTypeAttribute;
  placeholder?: string;
  maxLength?: number;
  autoComplete?: HTMLInputAutoCompleteAttribute;
  testId?: string;
  autoFocus?: boolean;
}

export function LabeledInput({ id, label, onChange, type = "text", testId, ...input }: LabeledInputProps) {
  return (
    <div className="field settings-field">
      <label htmlFor={id}>{label}</label>
      <span className="box">
        <input {...input} id={id} type={type} onChange={(event) => onChange(event.target.value)} data-testid={testId} />
      </span>
    </div>
  );
}
