/*
 * A labelled input whose text lives with the caller: each change goes out through onChange and
 * returns as value.
 */
import type { HTMLInputAutoCompleteAttribute, HTMLInputTypeAttribute } from "react";
import { isTooLong } from "../../values/isTooLong.ts";
import { TooLongNote } from "../TooLongNote.tsx";

interface LabeledInputProps {
  /**
   * Ties the label to the input, so it must be unique on the page.
   */
  id: string;
  label: string;
  value: string;
  onChange: (text: string) => void;
  type?: HTMLInputTypeAttribute;
  placeholder?: string;
  /** Says so when the text is longer. The form must not send it then. */
  max?: number;
  autoComplete?: HTMLInputAutoCompleteAttribute;
  testId?: string;
  autoFocus?: boolean;
}

/**
 * What is left in input is placeholder, autoComplete and autoFocus. It is spread first, so the
 * attributes written after it win. Without max the limit is Infinity.
 */
export function LabeledInput({
  id,
  label,
  value,
  onChange,
  type = "text",
  max = Infinity,
  testId,
  ...input
}: LabeledInputProps) {
  return (
    <div className="field settings-field">
      <label htmlFor={id}>{label}</label>
      <span className="box">
        <input
          {...input}
          id={id}
          type={type}
          value={value}
          aria-invalid={isTooLong(value, max)}
          onChange={(event) => onChange(event.target.value)}
          data-testid={testId}
        />
      </span>
      <TooLongNote text={value} max={max} />
    </div>
  );
}
