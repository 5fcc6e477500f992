/*
 * Ties an input to its label, its note and an optional reveal button. The note's tone picks its
 * icon and class, and an error also marks the input as invalid. Other input props pass through,
 * but the ones set here win over them.
 */
import { Check, CircleExclamationPoint, Eye, EyeOff } from "lucide-react";
import { type ComponentProps, type ReactNode, useState } from "react";
import { translate } from "../../../text/translate.ts";
import { IconButton } from "../IconButton.tsx";

/** What a field says about its text: an error, that it's fine, or what is expected. */
export interface FieldNote {
  tone: "error" | "ok" | "hint";
  text: ReactNode;
}

interface AuthFieldProps extends ComponentProps<"input"> {
  /**
   * Has to be unique on the page: the label points to it, and the note's ID is made from it, so
   * "email" gives "email-note".
   */
  id: string;
  label?: ReactNode;
  note?: FieldNote;
  noteTestId?: string;
  /** For passwords: a button shows what was typed. */
  revealable?: boolean;
}

/**
 * The type is taken out of the rest because revealing swaps it for "text" and hiding brings it
 * back.
 */
export function AuthField({ id, label, note, noteTestId, revealable, type = "text", ...input }: AuthFieldProps) {
  // Starts hidden on each mount. Revealing changes only the type, so the input keeps its text.
  const [revealed, setRevealed] = useState(false);
  const noteId = `${id}-note`;
  return (
    <div className="field">
      {label && <label htmlFor={id}>{label}</label>}
      <div className="box">
        <input
          {...input}
          id={id}
          type={revealed ? "text" : type}
          aria-invalid={note?.tone === "error"}
          aria-describedby={note && noteId}
        />
        {revealable && (
          <IconButton
            icon={revealed ? EyeOff : Eye}
            label={translate(revealed ? "auth.field.hidePassword" : "auth.field.showPassword")}
            aria-pressed={revealed}
            disabled={input.disabled}
            onClick={() => setRevealed(!revealed)}
          />
        )}
      </div>
      {note && (
        <p id={noteId} className={`note ${note.tone}`} data-testid={noteTestId}>
          {note.tone === "error" && <CircleExclamationPoint className="icon s14" aria-hidden />}
          {note.tone === "ok" && <Check className="icon s14" aria-hidden />}
          <span>{note.text}</span>
        </p>
      )}
    </div>
  );
}
