/*
 * Draws one run of goal changes as a single timeline line. The first change of the run supplies
 * the sender, the goal's root and the kind, and these decide which of the three forms fills the
 * ChangeLine. An empty run, or a lone change that readGoalChange can't put into words, draws
 * nothing.
 */
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { nameInRoom } from "../../../model/people/nameInRoom.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { threadRootOfContent } from "../../../model/threads/threadReplies.ts";
import { translate } from "../../../text/translate.ts";
import { ChangeLine } from "../../changeLines/ChangeLine.tsx";
import { goalChangeKind, readGoalChange } from "./goalChange.ts";
import { SavedRun, SingleChange, WrittenChange } from "./goalChangeForms.tsx";
import type { GoalRun } from "./goalRuns.ts";

interface GoalChangeLineProps {
  roomId: string;
  /** One change, or several that are told together. */
  run: GoalRun;
  /** False for lines that go on after another one of the same sender. */
  showPicture: boolean;
}

/** Changes of a goal in the timeline, in place of bubbles. */
export function GoalChangeLine({ roomId, run, showPicture }: GoalChangeLineProps) {
  const [first] = run;
  const me = useSessionStore((state) => state.userId);
  // A room that the store doesn't hold counts as a group.
  const inGroup = useRoomsStore(({ rooms }) => rooms[roomId]?.isDirect !== true);
  const nameOf = (userId: string) => nameInRoom(roomId, userId);
  // The hooks run before the return for an empty run, so that their order is the same on every
  // render; hence the empty name here.
  const senderName = useFromMembers(() => (first ? nameOf(first.sender) : ""));
  if (!first) return null;

  const { content, sender } = first;
  const mine = sender === me;
  const by = mine ? translate("widgets.timeline.you") : senderName;
  const rootId = threadRootOfContent(content);
  // A change without a thread root gets no handler, and the forms then disable their buttons.
  const onOpenGoal = rootId ? () => useGoalsStore.getState().openGoal(roomId, rootId) : undefined;
  const kind = goalChangeKind(content);
  const change = readGoalChange(content, nameOf, sender);

  // The order matters: readGoalChange has no words for the Brief or notes, so these are taken
  // first, whatever the run's length. Three saved messages become a SavedRun, while one saved
  // message falls through to SingleChange.
  let line;
  if (kind === "brief" || kind === "notes") line = <WrittenChange {...{ kind, run, by, mine, onOpenGoal }} />;
  else if (kind && run.length > 1) line = <SavedRun {...{ kind, run, by, mine, onOpenGoal }} />;
  else if (change) line = <SingleChange by={by} change={change} at={first.timestamp} />;
  else return null;
  return (
    <ChangeLine
      {...{ roomId, sender, inGroup, showPicture }}
      data-testid="goal-change"
      data-count={run.length > 1 ? run.length : undefined}
    >
      {line}
    </ChangeLine>
  );
}
