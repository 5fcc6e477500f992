/*
 * Builds the message contents that start a goal and change it later. Each pairs a readable body
 * with a record under one of the goal's keys, and foldGoal() later reads these records back out of
 * the thread. The root is a text message, while the changes go through notice(). Input is trimmed
 * or clipped first, and what can't make a valid record throws before any content exists.
 */
import { cutText } from "../../app/values/cutText.ts";
import {
  GOAL_CONTENT_KEY,
  GOAL_DESCRIPTION_CONTENT_KEY,
  GOAL_KEEPER_CONTENT_KEY,
  GOAL_NOTES_CONTENT_KEY,
  GOAL_SAVED_CONTENT_KEY,
  GOAL_STATUS_CONTENT_KEY,
  GOAL_UNSAVED_CONTENT_KEY,
  type GoalStatus,
  isGoalStatus,
} from "./goalContent.ts";
import {
  clipGoalLine,
  clipGoalText,
  GOAL_DESCRIPTION_MAX_CHARS,
  GOAL_NOTES_MAX_CHARS,
  GOAL_STATUS_NOTE_MAX_CHARS,
  GOAL_TITLE_MAX_CHARS,
} from "./goalText.ts";

// The bodies are what other Matrix clients show, so they are English for everyone.

export type GoalMessageContent = Record<string, unknown> & { msgtype: "m.text" | "m.notice"; body: string };

const GOAL_STATUS_LABELS: Readonly<Record<GoalStatus, string>> = {
  working: "In progress",
  done: "Done",
  dropped: "Dropped",
};

/**
 * foldGoal() compares bodies with these words to recognise cleared notes. With other words here,
 * clearings that were sent before would turn up as notes.
 */
export const NOTES_CLEARED_BODY = "(notes cleared)";
export const SAVED_BODY_START = "Saved to the goal: ";
export const UNSAVED_BODY_START = "Taken off the goal: ";
/** For a message without a name. */
export const SOME_MESSAGE = "a message";

const EXCERPT_MAX_CHARS = 80;

/** The message that a goal begins with. */
export function buildGoalRootContent(title: string, description?: string): GoalMessageContent {
  const shownTitle = clipGoalLine(title, GOAL_TITLE_MAX_CHARS);
  // foldGoal() finds no goal in a root without a title, so a blank one is refused here.
  if (!shownTitle) throw new Error("A goal needs a title.");
  const text = clipGoalText(description, GOAL_DESCRIPTION_MAX_CHARS) ?? "";
  return {
    msgtype: "m.text",
    body: text ? `Goal: ${shownTitle}\n\n${text}` : `Goal: ${shownTitle}`,
    [GOAL_CONTENT_KEY]: { title: shownTitle, description: text },
  };
}

export function buildGoalKeeperContent(userId: string, name: string = userId): GoalMessageContent {
  const keeper = userId.trim();
  if (!/^@[^:\s]+:\S+$/.test(keeper)) throw new Error("Name the agent by its ID.");
  return notice(`Brief kept by ${name}`, GOAL_KEEPER_CONTENT_KEY, { user_id: keeper });
}

export function buildGoalStatusContent(status: GoalStatus, note = ""): GoalMessageContent {
  // The type is gone at run time, so a value from untyped input is caught here.
  if (!isGoalStatus(status)) throw new Error("Unknown status.");
  const said = cutText(note.trim(), GOAL_STATUS_NOTE_MAX_CHARS);
  const set = `Set ${GOAL_STATUS_LABELS[status]}`;
  // A blank note leaves no field behind: the record is then just the status, and the body ends
  // after the label.
  return notice(said ? `${set}: ${said}` : set, GOAL_STATUS_CONTENT_KEY, said ? { status, note: said } : { status });
}

/** The label says what message it is: the name of its file or its first words. */
export function buildGoalSavedContent(eventId: string, label: string): GoalMessageContent {
  // The fold takes no other IDs for events, so a save under a local one such as "~txn" would have
  // no effect.
  if (!eventId.startsWith("$")) throw new Error("Save a message by its ID.");
  return notice(SAVED_BODY_START + excerpt(label), GOAL_SAVED_CONTENT_KEY, { event_id: eventId });
}

export function buildGoalUnsavedContent(eventId: string, label: string): GoalMessageContent {
  if (!eventId.startsWith("$")) throw new Error("Name the message by its ID.");
  return notice(UNSAVED_BODY_START + excerpt(label), GOAL_UNSAVED_CONTENT_KEY, { event_id: eventId });
}

export function buildGoalDescriptionContent(text: string): GoalMessageContent {
  // An empty text is a valid change: it clears the description, and the record says so with "".
  const description = clipGoalText(text, GOAL_DESCRIPTION_MAX_CHARS) ?? "";
  const body = description ? `Description: ${description}` : "Description cleared";
  return notice(body, GOAL_DESCRIPTION_CONTENT_KEY, { description });
}

export function buildGoalNotesContent(text: string): GoalMessageContent {
  // The record stays empty because the notes are the body itself. Its key alone marks the message
  // as notes.
  return notice(clipGoalText(text, GOAL_NOTES_MAX_CHARS) ?? NOTES_CLEARED_BODY, GOAL_NOTES_CONTENT_KEY, {});
}

function notice(body: string, key: string, change: Record<string, string>): GoalMessageContent {
  return { msgtype: "m.notice", body, [key]: change };
}

function excerpt(label: string): string {
  // A label with nothing to show gives "a message", so the body never ends after its colon.
  return clipGoalLine(label, EXCERPT_MAX_CHARS) ?? SOME_MESSAGE;
}
