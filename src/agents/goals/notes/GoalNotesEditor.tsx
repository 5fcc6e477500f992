import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef } from "react";
import { translate } from "../../../text/translate.ts";
import { type NotesBox, openNotesBox } from "./notesBox.ts";

interface GoalNotesEditorProps {
  roomId: string;
  /** What it begins with; later changes are its own. */
  initial: string;
  /** Whether it takes the focus when it opens. */
  focused: boolean;
  onChange: (text: string) => void;
  placeholder: string;
  ref?: Ref<Pick<NotesBox, "cite">>;
}

/** Text in which messages of the room stand as chips. Key it by the goal. */
export function GoalNotesEditor({ roomId, initial, focused, onChange, placeholder, ref }: GoalNotesEditorProps) {
  const element = useRef<HTMLDivElement>(null);
  const box = useRef<NotesBox>(null);
  const change = useEffectEvent((text: string) => onChange(text));
  const open = useEffectEvent(
    () =>
      element.current &&
      openNotesBox(element.current, { roomId, text: initial, focused, onChange: (text) => change(text) }),
  );
  useEffect(() => {
    const opened = open();
    box.current = opened;
    return () => opened?.close();
  }, []);
  useImperativeHandle(ref, () => ({ cite: (permalink) => box.current?.cite(permalink) }), []);

  // The content is the box's own: React must never render children here.
  return (
    <div
      ref={element}
      className="text-box notes-box"
      contentEditable
      suppressContentEditableWarning
      role="textbox"
      aria-multiline
      aria-label={translate("goals.notes.yours")}
      data-placeholder={placeholder}
      data-testid="input-notes"
    />
  );
}
