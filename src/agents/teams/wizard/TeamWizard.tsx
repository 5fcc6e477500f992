/*
 * Holds the plan for a new team in a form draft and moves it through five screens. While there is
 * no team, the draft's step picks the goal, members or rules screen. makeTeam turns the plan into
 * a MadeTeam, and from then on that local state decides: first connecting, then the warm-ups,
 * whose start opens the team's chat. A continued team enters at the connecting screen. One busy
 * flag and one error text serve both the making and the start.
 */
import { useRef, useState } from "react";
import { useNavigate } from "react-router";
import { getClient } from "../../../app/client/clientState.ts";
import { nextClient } from "../../../app/client/sending/clientFor.ts";
import { serverErrorText } from "../../../app/errors/serverErrorText.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { useCloseOnBack } from "../../../app/native/useCloseOnBack.ts";
import { DiscardDialog } from "../../../app/ui/DiscardDialog.tsx";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { createFormDrafts } from "../../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../../text/translate.ts";
import { type MadeAgents, membersOf } from "../cards/makeTeamAgent.ts";
import { evaluateRoleCards, type MemberCard } from "../cards/memberCards.ts";
import { ConnectStep } from "./ConnectStep.tsx";
import { createTeam, type MadeTeam } from "./createTeam.ts";
import { GoalStep } from "./GoalStep.tsx";
import { MembersStep } from "./MembersStep.tsx";
import { RulesStep } from "./RulesStep.tsx";
import { startNewTeam } from "./startNewTeam.ts";
import type { Warmup } from "./warmupContent.ts";
import { WarmUpStep } from "./WarmUpStep.tsx";

/**
 * isFilled compares with this very array, so an untouched plan must keep the reference and not a
 * copy.
 */
const FIRST_CARDS: readonly MemberCard[] = [
  { id: "build", role: "build", mode: "create" },
  { id: "qa", role: "qa", mode: "create" },
];

interface TeamPlan {
  step: 1 | 2 | 3;
  goal: string;
  name: string;
  cards: readonly MemberCard[];
  /**
   * Counts the cards ever added, not those present, and is not lowered when one is removed.
   */
  addedCards: number;
  /**
   * Agents that earlier tries have made, handed to createTeam so that a retry can take them up.
   */
  madeAgents: MadeAgents;
}

const teamPlans = createFormDrafts<TeamPlan>("new team");

/**
 * A function, so that each fresh plan gets a Map of its own and agents of one plan can't turn up
 * in another.
 */
const startPlan = (): TeamPlan => ({
  step: 1,
  goal: "",
  name: "",
  cards: FIRST_CARDS,
  addedCards: 0,
  madeAgents: new Map(),
});

/**
 * The cards count as filled once their array has been replaced, even if its contents equal the
 * first ones again. Spaces alone in goal or name don't count.
 */
const isFilled = ({ goal, name, cards }: TeamPlan) => Boolean(goal.trim() || name.trim()) || cards !== FIRST_CARDS;

interface TeamWizardProps {
  /** A team made earlier: only its set-up is left. */
  continued?: MadeTeam;
  /** Where the way back leads from the first step, and once there is a team. */
  exit: string;
}

/** Five steps from a goal to a running team. The first three make the plan, which outlives this screen. */
export function TeamWizard({ continued, exit }: TeamWizardProps) {
  const navigate = useNavigate();
  const { form, filled, change, discard, send } = useFormDraft(teamPlans, "new", startPlan, isFilled);
  const { step, goal, name, cards, addedCards, madeAgents } = form;
  // Once set, this outranks the plan's step. A failed making leaves it unset, so the rules step
  // stays up with the error.
  const [made, setMade] = useState(continued);
  const [connected, setConnected] = useState(false);
  const [leaving, setLeaving] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const starts = useLatest();
  // Kept over failed starts: if "hello" went out and "topic" failed, the next press has just
  // "topic" left to send. A ref will do, as nothing on screen depends on it.
  const sentWarmups = useRef(new Set<Warmup>());

  const agents = useMyAgentsStore((state) => state.agents);
  const evaluated = evaluateRoleCards(cards, name, agents);

  const leave = () => void navigate(exit);
  function back(): void {
    // With a team made, or with nothing filled in, there is nothing to lose, so no question is
    // asked.
    if (made || !filled) return leave();
    // Not while the team is being made: what is changed then would be missing in it.
    if (busy) return;
    // From the first step a filled plan asks before it is dropped; step 3 leads to 2, and 2 to 1.
    if (step === 1) setLeaving(true);
    else change({ step: step === 3 ? 2 : 1 });
  }
  useCloseOnBack(filled && !made, back);
  const frame = { error, onBack: back };

  function addCard(): void {
    // The ID comes from the running count: the first added card is "member-1", and if it is
    // removed the next is still "member-2". Taking the number from the list's length could give
    // two cards the same ID.
    const id = `member-${addedCards + 1}`;
    change({ addedCards: addedCards + 1, cards: [...cards, { id, role: "", mode: "create" }] });
  }

  async function makeTeam(): Promise<void> {
    // Guards against a second press while the first is under way, and against making another team
    // once there is one.
    if (made || busy) return;
    // A chosen agent can have been deleted elsewhere since.
    if (!evaluated.cardsReady) return change({ step: 2 });
    setBusy(true);
    setError("");
    try {
      const members = membersOf(cards, evaluated);
      // createTeam gets the plan's own madeAgents, so what a failed try made is there for the
      // next. setMade runs after everything has succeeded and swaps the rules for the connecting
      // screen.
      setMade(await send(async () => createTeam(await nextClient(), { name, goal, members }, madeAgents)));
      // Not awaited: the next step needn't wait until the list of agents is fresh.
      void useMyAgentsStore.getState().load();
    } catch (reason) {
      console.error("[Teams] Creating the team failed:", reason);
      setError(serverErrorText(reason, translate("agents.newTeam.createFailed")));
    }
    // Reached after success and failure alike, since the catch doesn't throw again. The warm-up
    // step shares this flag and would otherwise open with a busy button.
    setBusy(false);
  }

  async function start(team: MadeTeam, wanted: ReadonlySet<Warmup>): Promise<void> {
    const client = getClient();
    if (!client || busy) return;
    // Asked again after the waiting, so that a start which is no longer the current one doesn't
    // pull the user into the chat.
    const isShown = starts.begin();
    setBusy(true);
    setError("");
    const failure = await startNewTeam(client, team, wanted, sentWarmups.current);
    if (!failure) {
      // Replaces the wizard's history entry, so that going back from the chat doesn't reopen a
      // finished set-up. Busy stays on here, which keeps the button from starting again while the
      // page changes.
      if (isShown()) void navigate(chatPath(team.roomId), { replace: true });
      return;
    }
    setError(translate(failure));
    setBusy(false);
  }

  // Takes over the agents as the connecting step hands them back, because the warm-ups build their
  // mentions from made.agents.
  function goOnWith(team: MadeTeam): void {
    setMade(team);
    setConnected(true);
  }

  // Must come before the checks of step: the plan may still say 3 when the team already exists.
  if (made && !connected) {
    return <ConnectStep frame={frame} made={made} onNext={(agents) => goOnWith({ ...made, agents })} />;
  }
  if (made) return <WarmUpStep frame={frame} made={made} busy={busy} onStart={(wanted) => void start(made, wanted)} />;
  if (step === 1) {
    return (
      <>
        <GoalStep
          frame={frame}
          goal={goal}
          name={name}
          onGoal={(goal) => change({ goal })}
          onName={(name) => change({ name })}
          onNext={() => change({ step: 2 })}
        />
        <DiscardDialog
          open={leaving}
          what="new-team"
          onKeep={() => setLeaving(false)}
          onDiscard={() => {
            // Leaving alone would keep the plan, as it outlives the screen.
            discard();
            leave();
          }}
        />
      </>
    );
  }
  const plan = { frame, cards, evaluated };
  if (step === 2) {
    return (
      <MembersStep
        {...plan}
        onCards={(update) => change({ cards: update(cards) })}
        onAdd={addCard}
        onNext={() => change({ step: 3 })}
      />
    );
  }
  return <RulesStep {...plan} name={name} goal={goal} busy={busy} onNext={() => void makeTeam()} />;
}
