import { useRef, useState } from "react";
import { useNavigate } from "react-router";
import { getClient } from "../../../app/client/clientState.ts";
import { serverErrorText } from "../../../app/errors/serverErrorText.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { useCloseOnBack } from "../../../app/native/useCloseOnBack.ts";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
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

const FIRST_CARDS: readonly MemberCard[] = [
  { id: "build", role: "build", mode: "create" },
  { id: "qa", role: "qa", mode: "create" },
];

interface TeamWizardProps {
  /** A team made earlier: only its set-up is left. */
  continued?: MadeTeam;
  /** Where the way back leads from the first step, and once there is a team. */
  exit: string;
}

/** Five steps from a goal to a running team. Until the team is made, all of it is only on this screen. */
export function TeamWizard({ continued, exit }: TeamWizardProps) {
  const navigate = useNavigate();
  const [step, setStep] = useState(continued ? 4 : 1);
  const [goal, setGoal] = useState("");
  const [name, setName] = useState("");
  const [cards, setCards] = useState(FIRST_CARDS);
  const [made, setMade] = useState(continued);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const addedCards = useRef(0);
  const madeAgents = useRef<MadeAgents>(new Map());
  const starts = useLatest();
  const sentWarmups = useRef(new Set<Warmup>());

  const agents = useMyAgentsStore((state) => state.agents);
  const evaluated = evaluateRoleCards(cards, name, agents);

  const goesStepBack = step > 1 && !made;
  // Not while the team is being made: what is changed then would be missing in it.
  const stepBack = () => busy || setStep((step) => step - 1);
  useCloseOnBack(goesStepBack, stepBack);
  const frame = { error, onBack: goesStepBack ? stepBack : () => void navigate(exit) };

  function addCard(): void {
    addedCards.current += 1;
    const id = `member-${addedCards.current}`;
    setCards((cards) => [...cards, { id, role: "", mode: "create" }]);
  }

  async function makeTeam(): Promise<void> {
    const client = getClient();
    if (!client || made || busy) return;
    // A chosen agent can have been deleted elsewhere since.
    if (!evaluated.cardsReady) {
      setStep(2);
      return;
    }
    setBusy(true);
    setError("");
    try {
      setMade(await createTeam(client, { name, goal, members: membersOf(cards, evaluated) }, madeAgents.current));
      void useMyAgentsStore.getState().load();
      setStep(4);
    } catch (reason) {
      console.error("[Teams] Creating the team failed:", reason);
      setError(serverErrorText(reason, translate("agents.newTeam.createFailed")));
    }
    setBusy(false);
  }

  async function start(team: MadeTeam, wanted: ReadonlySet<Warmup>): Promise<void> {
    const client = getClient();
    if (!client || busy) return;
    const isShown = starts.begin();
    setBusy(true);
    setError("");
    const failure = await startNewTeam(client, team, wanted, sentWarmups.current);
    if (!failure) {
      if (isShown()) void navigate(chatPath(team.roomId), { replace: true });
      return;
    }
    setError(translate(failure));
    setBusy(false);
  }

  function goOnWith(team: MadeTeam): void {
    setMade(team);
    setStep(5);
  }

  if (made && step === 4) {
    return <ConnectStep frame={frame} made={made} onNext={(agents) => goOnWith({ ...made, agents })} />;
  }
  if (made) return <WarmUpStep frame={frame} made={made} busy={busy} onStart={(wanted) => void start(made, wanted)} />;
  if (step === 1) {
    return (
      <GoalStep frame={frame} goal={goal} name={name} onGoal={setGoal} onName={setName} onNext={() => setStep(2)} />
    );
  }
  const plan = { frame, cards, evaluated };
  if (step === 2) return <MembersStep {...plan} onCards={setCards} onAdd={addCard} onNext={() => setStep(3)} />;
  return <RulesStep {...plan} name={name} goal={goal} busy={busy} onNext={() => void makeTeam()} />;
}
