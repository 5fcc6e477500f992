/*
 * The three looks of a goal change line: a button that leads to the goal, a button that unfolds a
 * list, and a plain paragraph with an optional quote. The first two take a whole run and share
 * describe for the sentence and spanOf for the time. The third takes a change already put into
 * words, with its own timestamp.
 */
import { ChevronDown, ChevronRight, ChevronUp } from "lucide-react";
import { useState } from "react";
import { MarkdownView } from "../../../app/markup/MarkdownView.tsx";
import { ChangeQuote } from "../../changeLines/ChangeQuote.tsx";
import { GoalStatusPill } from "../GoalStatusPill.tsx";
import { formatTimeOfDay } from "../goalTimes.ts";
import { formatTimeSpan } from "./formatTimeSpan.ts";
import { describeGoalChanges, type GoalChange, type GoalChangeKind, goalChangeItem } from "./goalChange.ts";
import type { GoalRun } from "./goalRuns.ts";

interface RunProps {
  kind: GoalChangeKind;
  run: GoalRun;
  /** The sender's name. */
  by: string;
  /**
   * Whether the sender is the user, which decides between "your notes" and "their notes".
   */
  mine: boolean;
  /**
   * Without it the buttons that would lead to the goal are disabled.
   */
  onOpenGoal?: () => void;
}

/** The Brief or notes were written: the goal's page has them. */
export function WrittenChange({ kind, run, by, mine, onOpenGoal }: RunProps) {
  return (
    <button
      type="button"
      className="change"
      disabled={!onOpenGoal}
      onClick={onOpenGoal}
      data-testid="button-goal-brief-line"
    >
      <span className="cut">
        <b>{by}</b> {describe(kind, run, mine)}
      </span>
      {run.length > 1 && <span className="badge">{run.length}×</span>}
      <i />
      {spanOf(run)}
      <ChevronRight className="icon s14" aria-hidden />
    </button>
  );
}

/** Several messages were saved, or taken off. */
export function SavedRun({ kind, run, by, mine, onOpenGoal }: RunProps) {
  // Each line keeps its own open state and starts folded, so the messages are listed only on
  // demand. Unfolding works even without onOpenGoal; only the entries are disabled then.
  const [open, setOpen] = useState(false);
  const Arrow = open ? ChevronUp : ChevronDown;
  return (
    <>
      <button
        type="button"
        className="change"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        data-testid="button-goal-run"
      >
        <span className="cut">
          <b>{by}</b> {describe(kind, run, mine)}
        </span>
        <i />
        {spanOf(run)}
        <Arrow className="icon s14" aria-hidden />
      </button>
      {open && (
        <ul className="change-list" data-testid="goal-run-list">
          {run.map(({ eventId, content }) => (
            <li key={eventId}>
              <button type="button" className="cut" disabled={!onOpenGoal} onClick={onOpenGoal}>
                {goalChangeItem(content)}
              </button>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

/**
 * Tells one change with its status and quoted text, where it has them. The text is also the key of
 * the quote, so a different text mounts a new ChangeQuote instead of passing on the state of the
 * old one.
 */
export function SingleChange({ by, change, at }: { by: string; change: GoalChange; at: number }) {
  const { what, status, text } = change;
  return (
    <>
      <p className="change">
        <span className="line-clamp-2">
          <b>{by}</b> {what}
        </span>
        {status && <GoalStatusPill status={status} />}
        {formatTimeOfDay(at)}
        <i />
      </p>
      {text && (
        <ChangeQuote key={text}>
          <MarkdownView text={text} />
        </ChangeQuote>
      )}
    </>
  );
}

/**
 * Hands over the contents of the whole run, because the sentence can depend on their number and,
 * for notes, on the first body.
 */
function describe(kind: GoalChangeKind, run: GoalRun, mine: boolean): string {
  const contents = run.map(({ content }) => content);
  return describeGoalChanges(kind, contents, mine);
}

/**
 * The time from the first change to the last. Changes at 14:05 and 14:20 give "14:05–20"; a run of
 * one has the same time at both ends and shows it once.
 */
function spanOf(run: GoalRun): string {
  return formatTimeSpan(formatTimeOfDay(run[0]?.timestamp ?? NaN), formatTimeOfDay(run.at(-1)?.timestamp ?? NaN));
}
