import type { ReactNode } from "react";

interface ChoiceCardsProps<Value extends string> {
  name: string;
  label: string;
  values: readonly Value[];
  chosen: Value;
  onChoose: (value: Value) => void;
  renderChoice: (value: Value) => ReactNode;
  /** Each choice's test ID is this and its value. */
  testId?: string;
}

/** One of a few, each on a row of its own. */
export function ChoiceCards<Value extends string>(props: ChoiceCardsProps<Value>) {
  const { name, label, values, chosen, onChoose, renderChoice, testId } = props;
  return (
    <div className="card-group" role="radiogroup" aria-label={label}>
      {values.map((value) => (
        <label key={value} className="settings-row cursor-pointer" data-testid={testId && `${testId}-${value}`}>
          <input
            type="radio"
            name={name}
            className="tick"
            checked={value === chosen}
            onChange={() => onChoose(value)}
          />
          {renderChoice(value)}
        </label>
      ))}
    </div>
  );
}
