/*
 * Lets the user pick messages of a room and save them to a goal. Three tabs offer candidates,
 * while the picks from all of them gather in one form draft under the goal's root, so changing
 * tabs loses nothing. Adding sends one goal change per pick, in turn, and takes each one that went
 * through out of the draft. The sheet closes itself once no pick is left; otherwise it stays open,
 * says how many failed and keeps those picked for another go. What the goal already holds is
 * filtered out of both the offers and the picks.
 */
import { useMemo, useState } from "react";
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { DiscardDialog } from "../../../app/ui/DiscardDialog.tsx";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { SearchField } from "../../../app/ui/SearchField.tsx";
import { buildGoalSavedContent } from "../../../model/goals/buildGoalContent.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { type LoadOlder, useOlderMessages } from "../../../model/messages/useOlderMessages.ts";
import { createFormDrafts } from "../../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../../text/translate.ts";
import { sendGoalChange } from "../sendGoalChange.ts";
import { type GoalCandidate, savedEventIdsOfGoal } from "./goalCandidate.ts";
import { GoalCandidateRow } from "./GoalCandidateRow.tsx";
import { useGoalSuggestions, useRoomFileCandidates, useSearchCandidates } from "./useCandidates.ts";

/**
 * The tabs stand in this order. Each name also ends a translation key and a test ID, so a new tab
 * needs its text under "goals.add." and a case in useOffered.
 */
const ADD_TO_GOAL_TABS = ["suggested", "files", "search"] as const;
type AddToGoalTab = (typeof ADD_TO_GOAL_TABS)[number];

interface Additions {
  /** By the message's event ID. */
  picked: ReadonlyMap<string, GoalCandidate>;
  /**
   * Handed to sendGoalChange with each pick. It lies in the draft beside the picks, so a second
   * press after a failure passes on what the first one used.
   */
  tries: EarlierTries;
}

/** By the goal's root. */
const additions = createFormDrafts<Additions>("additions");

interface AddToGoalSheetProps {
  roomId: string;
  goal: GoalRecord;
  loadOlder: LoadOlder | undefined;
  onClose: () => void;
}

export function AddToGoalSheet({ roomId, goal, loadOlder, onClose }: AddToGoalSheetProps) {
  const [tab, setTab] = useState<AddToGoalTab>("suggested");
  const [query, setQuery] = useState("");
  const saved = useMemo(() => savedEventIdsOfGoal(goal), [goal]);
  // The last function looks at the picks alone: tries by themselves don't make it true.
  const { form, change, discard } = useFormDraft(
    additions,
    goal.rootId,
    () => ({ picked: new Map(), tries: new Map() }),
    ({ picked }) => picked.size > 0,
  );
  const { tries } = form;
  // Some may have got there since they were picked.
  const picked = new Map([...form.picked].filter(([eventId]) => !saved.has(eventId)));
  // While this is true, the rows are disabled and close() does nothing, so the picks can't be
  // changed by hand under the running loop.
  const [adding, setAdding] = useState(false);
  const [leaving, setLeaving] = useState(false);
  // How many picks the last run left unsent, and 0 again as soon as a new run starts. close()
  // reads it too: after a failure it no longer asks before discarding.
  const [failures, setFailures] = useState(0);
  const { candidates, emptyText } = useOffered({ roomId, goal, loadOlder }, saved, tab, query);
  const title = translate("goals.add.title");

  function toggle(candidate: GoalCandidate): void {
    // A copy, since the draft's map is read-only. Map.delete answers whether the entry was there,
    // so one call both unpicks and tells when to pick instead. The copy starts from the filtered
    // picks, so whatever the goal has got meanwhile leaves the draft here too.
    const rest = new Map(picked);
    if (!rest.delete(candidate.eventId)) rest.set(candidate.eventId, candidate);
    change({ picked: rest });
  }

  // Sends the picks as they stood when the button was pressed. With three picks of which the
  // second fails, left goes from 3 to 2, stays at 2, then drops to 1: failures becomes 1, and the
  // sheet stays open with that one still picked.
  async function add(): Promise<void> {
    setAdding(true);
    setFailures(0);
    const left = new Map(picked);
    // One at a time: the next change goes out only after the one before has succeeded or failed.
    for (const { eventId, file, text } of picked.values()) {
      try {
        // A file is saved under its name, anything else under its text.
        const content = buildGoalSavedContent(eventId, file?.name ?? text);
        await sendGoalChange(roomId, goal.rootId, content, tries);
        left.delete(eventId);
        // Stored after each success and not at the end, so that a later failure can't bring back a
        // pick that has gone out. The draft gets its own copy because left goes on shrinking.
        change({ picked: new Map(left) });
      } catch (error) {
        // Caught inside the loop, so one failure doesn't keep the remaining picks from being
        // tried.
        console.error("[goals] Failed to save a message:", error);
      }
    }
    setAdding(false);
    setFailures(left.size);
    // Not close(): that function still sees the picks of the render in which the button was
    // pressed, and could ask whether to discard what has just been sent.
    if (left.size === 0) leave();
  }

  // Drops the draft along with the sheet. Both a finished run and a confirmed discard end here.
  function leave(): void {
    discard();
    onClose();
  }
  function close(): void {
    // Closing in the middle of a run would discard the draft while changes are still going out.
    if (adding) return;
    // Whoever has read that it can't go now gets out.
    if (picked.size > 0 && failures === 0) setLeaving(true);
    else leave();
  }

  // The count and the primary button cover the picks of all tabs, including those that the open
  // tab doesn't list.
  return (
    <Overlay open onClose={close} title={title} visibleTitle>
      <div className="goal-sheet" data-testid="add-to-goal-sheet">
        <OverlayTitle>{title}</OverlayTitle>
        <div className="segments" role="tablist" aria-label={translate("goals.add.tabsLabel")}>
          {ADD_TO_GOAL_TABS.map((each) => (
            <button
              key={each}
              type="button"
              role="tab"
              aria-selected={each === tab}
              onClick={() => setTab(each)}
              data-testid={`add-tab-${each}`}
            >
              {translate(`goals.add.${each}`)}
            </button>
          ))}
        </div>
        {tab === "search" && (
          <SearchField
            autoFocus
            placeholder={translate("goals.add.searchPlaceholder")}
            value={query}
            onChange={setQuery}
            onClear={() => setQuery("")}
            data-testid="input-add-search"
          />
        )}
        <div className="choices steady">
          {candidates.length === 0 && <p className="none">{emptyText}</p>}
          {candidates.map((candidate) => (
            <GoalCandidateRow
              key={candidate.eventId}
              roomId={roomId}
              candidate={candidate}
              picked={picked.has(candidate.eventId)}
              disabled={adding}
              onToggle={toggle}
            />
          ))}
        </div>
        {failures > 0 && (
          <p className="alert" role="alert">
            {translate("goals.add.notSent", { count: failures })}
          </p>
        )}
        <DialogActions>
          <span className="selected">{translate("goals.add.selected", { count: picked.size })}</span>
          <ActionButton disabled={adding} onClick={close}>
            {translate("goals.cancel")}
          </ActionButton>
          <ActionButton
            tone="primary"
            busy={adding}
            disabled={picked.size === 0}
            onClick={() => void add()}
            data-testid="button-add-to-goal"
          >
            {picked.size > 0 ? translate("goals.add.addCount", { count: picked.size }) : translate("goals.add.add")}
          </ActionButton>
        </DialogActions>
      </div>
      <DiscardDialog
        open={leaving}
        title={translate("shared.ui.discardChosen")}
        what="additions"
        onKeep={() => setLeaving(false)}
        onDiscard={leave}
      />
    </Overlay>
  );
}

/**
 * What the open tab lists, with the line that stands in for an empty list. The line is worked out
 * even when there are candidates; the sheet then leaves it out.
 */
interface Offered {
  candidates: readonly GoalCandidate[];
  /** Why there are none. */
  emptyText: string;
}

type Place = Pick<AddToGoalSheetProps, "roomId" | "goal" | "loadOlder">;

/** What the goal doesn't have yet. */
function useOffered(
  { roomId, goal, loadOlder }: Place,
  saved: ReadonlySet<string>,
  tab: AddToGoalTab,
  query: string,
): Offered {
  // Applied to all three sources, so a message disappears from the offers as soon as the goal's
  // record lists it.
  const isNew = ({ eventId }: GoalCandidate) => !saved.has(eventId);
  // Stays undefined while the goal's messages are being read, which is how "still looking" is told
  // from "nothing found" below.
  const suggestions = useGoalSuggestions(roomId, goal)?.filter(isNew);
  const files = useRoomFileCandidates(roomId).filter(isNew);
  // Hooks have to run in the same order on each render, so all sources are called whatever the
  // tab. This one gets a loader only while the files are open, and the search below gets an empty
  // query unless its own tab is.
  const older = useOlderMessages(files.length, tab === "files" ? loadOlder : undefined);
  const found = useSearchCandidates(roomId, tab === "search" ? query : "");
  switch (tab) {
    case "suggested":
      return {
        candidates: suggestions ?? [],
        emptyText: translate(suggestions ? "goals.add.noSuggestions" : "goals.add.looking"),
      };
    case "files":
      return { candidates: files, emptyText: filesState(older.state) };
    case "search":
      return { candidates: found.candidates.filter(isNew), emptyText: searchState(query, found) };
  }
}

/**
 * A failure and the end of the history have their own texts; any other state reads as still
 * looking.
 */
function filesState(state: ReturnType<typeof useOlderMessages>["state"]): string {
  if (state === "failed") return translate("shared.errors.olderNotLoaded");
  return translate(state === "ended" ? "goals.add.noFiles" : "goals.add.looking");
}

/**
 * The order matters: a blank query, such as three spaces, gives the hint even if a search is
 * loading or has failed. After that, loading hides an error, and an error takes the place of "no
 * messages".
 */
function searchState(query: string, { loading, error }: { loading: boolean; error: string }): string {
  if (!query.trim()) return translate("goals.add.searchHint");
  if (loading) return translate("goals.add.searching");
  return error || translate("goals.add.noMessages");
}
