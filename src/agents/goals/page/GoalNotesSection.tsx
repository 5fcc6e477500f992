/*
 * Shows the user's own notes on a goal, which they can edit, and below them the notes of the other
 * members, which they can only read. Whether the form or the saved note appears depends on the
 * unsaved text from `useUnsavedText`. A `cite` request from the host ends in that same text: an
 * open editor puts the link at its caret, and a closed one is opened with the link added to the
 * saved note. `NotesForm` saves through its own `useGoalChange`.
 */
import { type Ref, useEffect, useEffectEvent, useRef } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { TooLongNote } from "../../../app/ui/TooLongNote.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { buildGoalNotesContent } from "../../../model/goals/buildGoalContent.ts";
import type { GoalNote, GoalRecord } from "../../../model/goals/goalRecord.ts";
import { GOAL_NOTES_MAX_CHARS } from "../../../model/goals/goalText.ts";
import { useMember } from "../../../model/people/roomMembers.ts";
import { SavedMeanwhile } from "../../../model/unsent/SavedMeanwhile.tsx";
import { type UnsavedText, useUnsavedText } from "../../../model/unsent/useUnsavedText.ts";
import { translate } from "../../../text/translate.ts";
import { messagePermalink } from "../messages/messagePermalink.ts";
import { GoalNotesEditor } from "../notes/GoalNotesEditor.tsx";
import { GoalNoteText } from "../notes/GoalNoteText.tsx";
import type { NotesBox } from "../notes/notesBox.ts";
import { GoalSection } from "./GoalSection.tsx";
import { useGoalChange } from "./useGoalChange.ts";

/** A message for the user's notes. The same one can be asked for again, with the next number. */
export interface CiteRequest {
  eventId: string;
  /**
   * Counts the requests: citing the same message twice gives 1 and then 2.
   */
  n: number;
}

/**
 * The section needs just this part of the box through the ref. Closing the box is left to the
 * editor.
 */
type Citing = Pick<NotesBox, "cite">;

interface GoalNotesSectionProps {
  roomId: string;
  goal: GoalRecord;
  cite?: CiteRequest;
  onOpen: (eventId: string) => void;
}

/** What the members think of the work: the user's own notes, then everybody else's. */
export function GoalNotesSection({ roomId, goal, cite, onOpen }: GoalNotesSectionProps) {
  const me = useSessionStore((state) => state.userId) ?? "";
  // Notes are kept by user id, so a member has at most one. It is undefined until the user has
  // saved one.
  const own = goal.notes[me];
  const others = Object.values(goal.notes).filter((note) => note.by !== me);

  // The key must stay the one that `UnsavedTexts` uses for "notes", or a draft is no longer found
  // after the goal is deleted.
  const draft = useUnsavedText(own?.text ?? "", `${goal.rootId} notes`);
  const { writing, write } = draft;
  // Null while the form isn't mounted, which is how `follow` tells whether there is a caret to
  // cite at.
  const editor = useRef<Citing>(null);
  // As an effect event it sees the latest `own` and `write` without being a dependency. Otherwise
  // each change of the notes could run the effect again and cite the message once more.
  const follow = useEffectEvent(({ eventId }: CiteRequest) => {
    const permalink = messagePermalink(roomId, eventId);
    // A saved "Plan \n" becomes "Plan", then a blank, the link and a blank. With no note, or one
    // of blanks only, the draft is just the link and a blank.
    const text = own?.text.trimEnd();
    if (editor.current) editor.current.cite(permalink);
    else write(`${text ? `${text} ` : ""}${permalink} `);
  });
  // Once the menu that asked for it has let go of the focus.
  useEffect(() => {
    // Runs once for each request object. The host makes a new object each time, so asking again
    // for the same message cites it again, while a render with the same request does nothing.
    if (cite) follow(cite);
  }, [cite]);

  return (
    <div className="goal-notes" data-testid="goal-notes">
      {!writing ? (
        <GoalSection
          title={translate("goals.notes.yours")}
          action={
            <button type="button" onClick={() => write(own?.text ?? "")} data-testid="button-edit-notes">
              {translate("goals.edit")}
            </button>
          }
        >
          <div className="box" data-testid="my-notes">
            {own ? (
              <GoalNoteText roomId={roomId} text={own.text} onOpen={onOpen} />
            ) : (
              <p className="faint">{translate("goals.notes.none")}</p>
            )}
          </div>
        </GoalSection>
      ) : (
        <GoalSection title={translate("goals.notes.yours")} note={translate("goals.notes.onlyYou")}>
          <NotesForm ref={editor} roomId={roomId} rootId={goal.rootId} {...writing} draft={draft} onOpen={onOpen} />
        </GoalSection>
      )}
      {others.map((note) => (
        <OthersNotes key={note.by} roomId={roomId} note={note} onOpen={onOpen} />
      ))}
    </div>
  );
}

interface NotesFormProps {
  roomId: string;
  rootId: string;
  /**
   * This and `found` come from spreading `writing`, so the form is mounted only while there is an
   * unsaved text.
   */
  text: string;
  /** Nobody has asked to write: the text was left over. */
  found: boolean;
  draft: UnsavedText;
  onOpen: (eventId: string) => void;
  ref: Ref<Citing>;
}

function NotesForm({ roomId, rootId, text, found, draft, onOpen, ref }: NotesFormProps) {
  const me = useSessionStore((state) => state.userId) ?? "";
  // Not the change that `GoalPage` hands to the other sections: the notes have their own words for
  // a failure, shown inside the form next to the text that wasn't saved.
  const { busy, error, change } = useGoalChange(roomId, rootId, translate("goals.notes.failed"));

  // The editor gets the text only as `initial`, and the box behind it writes its content just
  // once, when opened. A text taken from elsewhere therefore needs a new editor, which the key
  // `draft.takenOver` brings about whenever it changes. Typing must not change that key, or the
  // caret would be lost.
  return (
    <>
      <GoalNotesEditor
        key={draft.takenOver}
        ref={ref}
        roomId={roomId}
        initial={text}
        focused={!found}
        onChange={draft.write}
        placeholder={translate("goals.notes.placeholder")}
      />
      <TooLongNote text={text} max={GOAL_NOTES_MAX_CHARS} />
      <SavedMeanwhile draft={draft}>
        <GoalNoteText roomId={roomId} text={draft.other ?? ""} onOpen={onOpen} />
      </SavedMeanwhile>
      {error && (
        <p role="alert" className="type-label text-danger">
          {error}
        </p>
      )}
      <div className="buttons">
        <ActionButton disabled={busy} onClick={() => draft.write(undefined)}>
          {translate("goals.cancel")}
        </ActionButton>
        <ActionButton
          tone="primary"
          busy={busy}
          disabled={isTooLong(text, GOAL_NOTES_MAX_CHARS) || draft.other !== undefined}
          onClick={() =>
            change(buildGoalNotesContent(text), draft.beginSave(text), ({ notes }) =>
              draft.mayReplace(notes[me]?.text ?? ""),
            )
          }
          data-testid="button-save-notes"
        >
          {translate("goals.save")}
        </ActionButton>
      </div>
    </>
  );
}

/**
 * A component for each note, since `useMember` is a hook and can't be called inside the loop over
 * the notes.
 */
function OthersNotes({ roomId, note, onOpen }: { roomId: string; note: GoalNote; onOpen: (eventId: string) => void }) {
  const { name } = useMember(roomId, note.by);
  return (
    <GoalSection title={translate("goals.notes.theirs", { name })}>
      <div className="box" data-testid="others-notes">
        <GoalNoteText roomId={roomId} text={note.text} onOpen={onOpen} />
      </div>
    </GoalSection>
  );
}
