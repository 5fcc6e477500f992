/*
 * Computes the state of a goal from the events of its thread. foldGoal() reads title and
 * description from the root, sorts the replies, and hands them one by one to a GoalInMaking, which
 * checks each sender's right and updates its private state. Order matters, because a right depends
 * on what came before: a Brief counts only from whoever is keeper at that point. When all replies
 * are in, toRecord() turns the state into the finished record.
 */
import { isRecord } from "../../app/values/isRecord.ts";
import { REQUEST_RESPONSE_CONTENT_KEY } from "../cards/agentRequest.ts";
import { compareThreadEvents } from "../threads/compareThreadEvents.ts";
import { NOTES_CLEARED_BODY } from "./buildGoalContent.ts";
import {
  GOAL_BRIEF_CONTENT_KEY,
  GOAL_CONTENT_KEY,
  GOAL_DESCRIPTION_CONTENT_KEY,
  GOAL_KEEPER_CONTENT_KEY,
  GOAL_NOTES_CONTENT_KEY,
  GOAL_SAVED_CONTENT_KEY,
  GOAL_STATUS_CONTENT_KEY,
  GOAL_UNSAVED_CONTENT_KEY,
  type GoalStatus,
  isGoalStatus,
  isGoalUpdateContent,
} from "./goalContent.ts";
import type { GoalBrief, GoalNote, GoalRecord } from "./goalRecord.ts";
import {
  clipGoalLine,
  clipGoalText,
  GOAL_BRIEF_MAX_CHARS,
  GOAL_DESCRIPTION_MAX_CHARS,
  GOAL_NOTES_MAX_CHARS,
  GOAL_TITLE_MAX_CHARS,
} from "./goalText.ts";
import { SavedItems } from "./savedItems.ts";

/** One event of the goal's thread. */
export interface GoalEventInput {
  /** As it reads now, with the goal's marks that it was first sent with. */
  content: Readonly<Record<string, unknown>>;
  sender: string;
  ts: number;
  /**
   * Without it a refused reply is still refused, but can't be listed among the ignored ones.
   */
  id?: string;
}

/** Gives the owner of an agent, and nothing for anybody else. */
type OwnerOf = (userId: string) => string | null | undefined;

/** Who sets a goal's status: for an agent's goal its owner, else whoever started it. */
export function goalDecider(creator: string, ownerOf: OwnerOf): string {
  // An empty owner counts as none, which is why this isn't "??".
  return ownerOf(creator) || creator;
}

/**
 * Makes the goal out of its thread: the same events give everyone the same goal, whatever order they came in.
 * Nothing when the root starts no goal.
 */
export function foldGoal(
  rootId: string,
  root: GoalEventInput | undefined,
  replies: readonly GoalEventInput[],
  { ownerOf }: { ownerOf: OwnerOf },
): GoalRecord | null {
  const start = root?.content[GOAL_CONTENT_KEY];
  // Gives false for a root without the goal's record and nothing for a blank title. Both end in
  // null below.
  const title = isRecord(start) && clipGoalLine(start.title, GOAL_TITLE_MAX_CHARS);
  if (!root || !isRecord(start) || !title) return null;

  const goal = new GoalInMaking(root, readDescription(start), goalDecider(root.sender, ownerOf));
  // Sorting makes the result independent of arrival, with IDs deciding between equal times. The
  // position in this order goes along, because times alone can't tell two saves of the same moment
  // apart.
  for (const [position, reply] of replies.toSorted(compareThreadEvents).entries()) goal.add(reply, position);
  return { rootId, title, ...goal.toRecord() };
}

type Update = Readonly<Record<string, unknown>>;

/** A change counts, or its sender had no right to it, or it isn't one and the reply's next mark decides. */
type Verdict = "taken" | "refused" | "no change";

/**
 * Holds the goal while the replies are applied. They must be added in thread order, since each is
 * judged by the keeper and the Brief that stand at that moment.
 */
class GoalInMaking {
  readonly #creator: string;
  readonly #decider: string;
  readonly #at: number;
  /**
   * When the last counted change other than a Brief was made. toRecord() compares it with the
   * Brief's own time and takes the later: with a Brief from 3 and a new keeper at 4 the result is
   * 4.
   */
  #changedAt: number;
  #description: string;
  #status: GoalStatus = "working";
  /**
   * Unset until somebody with the right names one, and the goal counts as finished from then on.
   */
  #keeper: string | undefined;
  #brief: GoalBrief | undefined;
  #messages = 0;
  readonly #saved = new SavedItems();
  /**
   * By sender. A map takes any ID as a key, even "__proto__".
   */
  readonly #notes = new Map<string, GoalNote>();
  readonly #ignored: string[] = [];

  constructor({ sender, ts }: GoalEventInput, description: string, decider: string) {
    this.#creator = sender;
    this.#decider = decider;
    this.#at = ts;
    this.#changedAt = ts;
    this.#description = description;
  }

  add(reply: GoalEventInput, position: number): void {
    if (!isGoalUpdateContent(reply.content)) {
      // An answer to a card shows in the card.
      if (!(REQUEST_RESPONSE_CONTENT_KEY in reply.content)) this.#messages += 1;
      return;
    }
    // Only a refusal is recorded. A mark that makes no change passes silently.
    if (this.#judge(reply, position) === "refused" && reply.id) this.#ignored.push(reply.id);
  }

  toRecord(): Omit<GoalRecord, "rootId" | "title"> {
    const brief = this.#brief;
    return {
      description: this.#description,
      creator: this.#creator,
      at: this.#at,
      status: this.#status,
      saved: this.#saved.list(),
      notes: Object.fromEntries(this.#notes),
      ignored: this.#ignored,
      messages: this.#messages,
      finished: this.#keeper !== undefined,
      changedAt: Math.max(this.#changedAt, brief?.at ?? this.#changedAt),
      ...(this.#keeper && { keeper: this.#keeper }),
      ...(brief && { brief }),
    };
  }

  /** A reply makes one change, however many marks it carries. */
  #judge(reply: GoalEventInput, position: number): Verdict {
    const { content } = reply;
    // A mark whose value is no record counts as absent, so the next one gets its turn.
    const update = (key: string): Update | undefined => {
      const value = content[key];
      return isRecord(value) ? value : undefined;
    };
    // The order of these checks is the order in which marks win. A refusal ends the search as
    // well: a reply with a forbidden status and a valid save changes nothing.
    const keeper = update(GOAL_KEEPER_CONTENT_KEY);
    if (keeper) return this.#setKeeper(keeper, reply);
    if (update(GOAL_BRIEF_CONTENT_KEY)) return this.#setBrief(reply);
    const status = update(GOAL_STATUS_CONTENT_KEY);
    if (status) return this.#setStatus(status, reply);
    const saved = update(GOAL_SAVED_CONTENT_KEY);
    const unsaved = update(GOAL_UNSAVED_CONTENT_KEY);
    // A save without a valid event ID falls through to the description and the notes, unlike the
    // other marks, which settle the reply once they are there.
    if ((saved || unsaved) && this.#setSaved(saved, unsaved, reply, position) === "taken") return "taken";
    const description = update(GOAL_DESCRIPTION_CONTENT_KEY);
    if (description) return this.#setDescription(description, reply);
    return update(GOAL_NOTES_CONTENT_KEY) ? this.#setNotes(reply) : "no change";
  }

  #setKeeper({ user_id: userId }: Update, { sender, ts }: GoalEventInput): Verdict {
    if (typeof userId !== "string" || !userId) return "refused";
    // For an agent's goal these are two users, the agent and its owner. For others they are the
    // same.
    if (sender !== this.#creator && sender !== this.#decider) return "refused";
    this.#keeper = userId;
    // The old Brief stays readable until the new keeper writes one, which replaces the object and
    // so drops the flag.
    if (this.#brief) this.#brief = { ...this.#brief, fromEarlierKeeper: true };
    this.#changedAt = ts;
    return "taken";
  }

  #setBrief({ content, sender, ts, id }: GoalEventInput): Verdict {
    const text = clipGoalText(content.body, GOAL_BRIEF_MAX_CHARS);
    // Before a keeper is named this refuses everybody, as no sender equals undefined.
    if (!text || sender !== this.#keeper) return "refused";
    this.#brief = { text, by: sender, at: ts, ...(id && { id }) };
    return "taken";
  }

  #setStatus({ status }: Update, { sender, ts }: GoalEventInput): Verdict {
    // The creator isn't asked here: an agent can't set the status of its own goal if it has an
    // owner.
    if (sender !== this.#decider || !isGoalStatus(status)) return "refused";
    this.#status = status;
    this.#changedAt = ts;
    return "taken";
  }

  #setSaved(saved: Update | undefined, unsaved: Update | undefined, reply: GoalEventInput, position: number): Verdict {
    const target = saved?.event_id ?? unsaved?.event_id;
    if (!isEventId(target)) return "no change";
    const older = saved?.replaces;
    // A message can't replace itself. An older ID that isn't valid is passed over, and the save
    // counts as a plain one.
    if (isEventId(older) && older !== target) this.#saved.replace(target, older, position);
    this.#saved.change(target, { saved: saved !== undefined, by: reply.sender, at: reply.ts }, position);
    this.#changedAt = reply.ts;
    return "taken";
  }

  #setDescription(update: Update, { sender, ts }: GoalEventInput): Verdict {
    // The owner of an agent may decide the status, but not rewrite what the agent described.
    if (sender !== this.#creator) return "refused";
    this.#description = readDescription(update);
    this.#changedAt = ts;
    return "taken";
  }

  /** Everyone has notes of their own, so nobody needs a right to them. */
  #setNotes({ content, sender, ts, id }: GoalEventInput): Verdict {
    const text = clipGoalText(content.body, GOAL_NOTES_MAX_CHARS);
    // Blank notes and the words for cleared ones both remove the sender's entry. The time of the
    // last change stays as it is either way.
    if (text && text !== NOTES_CLEARED_BODY) this.#notes.set(sender, { text, by: sender, at: ts, ...(id && { id }) });
    else this.#notes.delete(sender);
    return "taken";
  }
}

function readDescription({ description }: Update): string {
  // What is no text reads as "", so a change with the description 7 clears it.
  return clipGoalText(description, GOAL_DESCRIPTION_MAX_CHARS) ?? "";
}

function isEventId(value: unknown): value is string {
  return typeof value === "string" && value.startsWith("$");
}
