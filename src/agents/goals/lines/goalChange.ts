import { isRecord } from "../../../app/values/isRecord.ts";
import { NOTES_CLEARED_BODY, SOME_MESSAGE } from "../../../model/goals/buildGoalContent.ts";
import {
  GOAL_BRIEF_CONTENT_KEY,
  GOAL_DESCRIPTION_CONTENT_KEY,
  GOAL_KEEPER_CONTENT_KEY,
  GOAL_NOTES_CONTENT_KEY,
  GOAL_SAVED_CONTENT_KEY,
  GOAL_STATUS_CONTENT_KEY,
  GOAL_UNSAVED_CONTENT_KEY,
  type GoalStatus,
  isGoalStatus,
} from "../../../model/goals/goalContent.ts";
import { clipGoalLine } from "../../../model/goals/goalText.ts";
import { translate } from "../../../text/translate.ts";

type Content = Readonly<Record<string, unknown>>;

export interface GoalChange {
  /** What the sender did, as the sentence goes on after the name. */
  what: string;
  status?: GoalStatus;
  /** Quoted under the line. */
  text?: string;
}

/** The changes of which several in a row are one line. */
export type GoalChangeKind = "brief" | "notes" | "saved" | "unsaved";

const KINDS: readonly [key: string, kind: GoalChangeKind][] = [
  [GOAL_BRIEF_CONTENT_KEY, "brief"],
  [GOAL_NOTES_CONTENT_KEY, "notes"],
  [GOAL_SAVED_CONTENT_KEY, "saved"],
  [GOAL_UNSAVED_CONTENT_KEY, "unsaved"],
];

export function goalChangeKind(content: Content): GoalChangeKind | undefined {
  return KINDS.find(([key]) => isRecord(content[key]))?.[1];
}

const LABEL_MAX_CHARS = 80;

/** The message that was saved or taken off, as the body of the change names it after its first colon. */
export function goalChangeItem({ body }: Content): string {
  const label = clipGoalLine(typeof body === "string" ? body.replace(/^[^:]*:/, "") : "", LABEL_MAX_CHARS);
  const isNamed = label && label !== SOME_MESSAGE;
  return isNamed ? translate("widgets.goals.quoted", { label }) : translate("widgets.goals.aMessage");
}

/** Several changes of one kind in a sentence that goes on after the sender's name. */
export function describeGoalChanges(kind: GoalChangeKind, changes: readonly Content[], mine: boolean): string {
  const count = changes.length;
  switch (kind) {
    case "brief":
      return translate("widgets.goals.updatedBrief");
    case "saved":
      return translate("widgets.goals.savedCount", { count });
    case "unsaved":
      return translate("widgets.goals.tookCountOff", { count });
    case "notes": {
      const body = changes[0]?.body;
      const cleared = count === 1 && (!body || body === NOTES_CLEARED_BODY);
      if (cleared) return translate(mine ? "widgets.goals.clearedYourNotes" : "widgets.goals.clearedTheirNotes");
      return translate(mine ? "widgets.goals.updatedYourNotes" : "widgets.goals.updatedTheirNotes");
    }
  }
}

/** A change that has a line of its own. The Brief and notes only say that they were written: they are read on the goal's page. */
export function readGoalChange(
  content: Content,
  nameOf: (userId: string) => string,
  sender: string,
): GoalChange | undefined {
  const change = (key: string) => (isRecord(content[key]) ? content[key] : undefined);

  const saved = change(GOAL_SAVED_CONTENT_KEY);
  if (saved) {
    const item = goalChangeItem(content);
    return { what: translate(saved.replaces ? "widgets.goals.savedNewer" : "widgets.goals.saved", { item }) };
  }
  if (change(GOAL_UNSAVED_CONTENT_KEY)) {
    return { what: translate("widgets.goals.tookOff", { item: goalChangeItem(content) }) };
  }
  const keeper = change(GOAL_KEEPER_CONTENT_KEY)?.user_id;
  if (typeof keeper === "string") {
    if (keeper === sender) return { what: translate("widgets.goals.becameKeeper") };
    return { what: translate("widgets.goals.madeKeeper", { name: nameOf(keeper) }) };
  }
  const { status, note } = change(GOAL_STATUS_CONTENT_KEY) ?? {};
  if (isGoalStatus(status)) return { what: translate("widgets.goals.setIt"), status, text: textOf(note) };
  const description = change(GOAL_DESCRIPTION_CONTENT_KEY);
  return description && { what: translate("widgets.goals.changedDescription"), text: textOf(description.description) };
}

const textOf = (value: unknown): string | undefined => (typeof value === "string" && value.trim() ? value : undefined);
