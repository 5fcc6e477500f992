import { Check, CircleExclamationPoint, Eye, EyeOff, type LucideIcon, Search } from "lucide-react";
import { useState } from "react";
import { IconButton } from "../IconButton.tsx";
import { Specimen } from "./Specimen.tsx";

interface FieldSpecimen {
  label: string;
  value?: string;
  placeholder?: string;
  type?: string;
  state?: "is-focus" | "invalid" | "disabled";
  button?: { icon: LucideIcon; label: string };
  note?: { tone: "hint" | "ok" | "error"; text: string };
}

const FIELDS: FieldSpecimen[] = [
  { label: "Rest", placeholder: "name@example.com" },
  { label: "Focused", value: "mara@", state: "is-focus" },
  {
    label: "Filled, with a hint",
    value: "lavender42",
    type: "password",
    button: { icon: Eye, label: "Show password" },
    note: { tone: "hint", text: "At least 8 characters" },
  },
  {
    label: "Good",
    value: "correct horse",
    button: { icon: EyeOff, label: "Hide password" },
    note: { tone: "ok", text: "Passwords match" },
  },
  {
    label: "Wrong",
    value: "mara@example",
    state: "invalid",
    note: { tone: "error", text: "Enter a valid email address." },
  },
  { label: "Disabled", value: "mara@example.com", state: "disabled" },
];

const NOTE_ICONS = { hint: null, ok: Check, error: CircleExclamationPoint };

export function FieldSpecimens({ idPrefix }: { idPrefix: string }) {
  return (
    <>
      <Specimen caption="Fields">
        <div className="fields">
          {FIELDS.map((field) => (
            <Field key={field.label} id={`${idPrefix}-${field.label}`} {...field} />
          ))}
        </div>
      </Specimen>
      <Specimen caption="Search">
        <label className="search">
          <Search className="icon s16" aria-hidden />
          <input type="search" placeholder="Search" aria-label="Search" />
        </label>
      </Specimen>
    </>
  );
}

function Field({
  id,
  label,
  value = "",
  placeholder,
  type = "text",
  state,
  button,
  note,
}: FieldSpecimen & { id: string }) {
  const [text, setText] = useState(value);
  const NoteIcon = note && NOTE_ICONS[note.tone];
  return (
    <div className="field">
      <label htmlFor={id}>{label}</label>
      <span className="box">
        <input
          id={id}
          type={type}
          value={text}
          placeholder={placeholder}
          autoComplete="off"
          className={state === "is-focus" ? state : undefined}
          aria-invalid={state === "invalid"}
          disabled={state === "disabled"}
          onChange={(event) => setText(event.target.value)}
        />
        {button && <IconButton {...button} />}
      </span>
      {note && (
        <p className={`note ${note.tone}`}>
          {NoteIcon && <NoteIcon className="icon s14" aria-hidden />}
          {note.text}
        </p>
      )}
    </div>
  );
}
