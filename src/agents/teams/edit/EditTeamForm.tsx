import { useRef, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { serverErrorText } from "../../../app/errors/serverErrorText.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import type { TeamRecord } from "../../../model/teams/teamRecord.ts";
import { translate } from "../../../text/translate.ts";
import { useIsGone } from "../../mine/useIsGone.ts";
import { membersOf, type TeamAgent } from "../cards/makeTeamAgent.ts";
import { evaluateRoleCards, type MemberCard } from "../cards/memberCards.ts";
import { TeamMemberCards } from "../cards/TeamMemberCards.tsx";
import { applyTeamEdits, type TeamEditMemo } from "./applyTeamEdits.ts";
import { editTeamCards } from "./editTeamCards.ts";
import { EditTeamFrame } from "./EditTeamFrame.tsx";
import { TeamNameAndGoal } from "./TeamNameAndGoal.tsx";
import { useTeamCandidates } from "./useTeamCandidates.ts";

interface EditTeamFormProps {
  roomId: string;
  /** As it is now. */
  team: TeamRecord;
  /** As it was when the screen opened. */
  opened: TeamRecord;
  onBack(): void;
  /** Gets the agents that were made for the team. */
  onSaved(made: TeamAgent[]): void;
}

export function EditTeamForm({ roomId, team, opened, onBack, onSaved }: EditTeamFormProps) {
  const me = useSessionStore((state) => state.userId) ?? "";
  const [name, setName] = useState(opened.name);
  const [goal, setGoal] = useState(opened.goal);
  const [allCards, setCards] = useState<readonly MemberCard[]>(() => editTeamCards(opened, me));
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState("");
  const saves = useLatest();
  const addedCards = useRef(0);
  const memo = useRef<TeamEditMemo>({
    made: new Map(),
    decidedOn: new Set(allCards.flatMap(({ picked }) => picked ?? [])),
    known: opened,
  });
  const isGone = useIsGone(roomId);
  // Without a card, saving takes them out of the record too.
  const cards = allCards.filter(({ picked = "" }) => !Object.hasOwn(opened.roles, picked) || !isGone(picked));
  const agents = useTeamCandidates(roomId, team).filter(({ userId }) => !isGone(userId));
  const evaluated = evaluateRoleCards(cards, name, agents);

  function addCard(): void {
    addedCards.current += 1;
    const id = `added-${addedCards.current}`;
    setCards((cards) => [...cards, { id, role: "", mode: "create" }]);
  }

  async function save(): Promise<void> {
    const client = getClient();
    if (!client || saving) return;
    const isShown = saves.begin();
    setSaving(true);
    setError("");
    try {
      const edits = { name, goal, members: membersOf(cards, evaluated) };
      const made = await applyTeamEdits(client, roomId, team, edits, memo.current);
      if (made.length > 0) void useMyAgentsStore.getState().load();
      if (isShown()) onSaved(made);
    } catch (failure) {
      console.error("[Teams] Saving the team failed:", failure);
      setError(serverErrorText(failure, translate("agents.editTeam.saveFailed")));
    }
    setSaving(false);
  }

  const disabled = !evaluated.cardsReady || !name.trim() || !goal.trim();
  return (
    <EditTeamFrame onBack={onBack} save={{ disabled, busy: saving, onClick: () => void save() }}>
      <TeamNameAndGoal name={name} goal={goal} onName={setName} onGoal={setGoal} />
      <div className="wizard-title">
        <h2>{translate("agents.newTeam.rolesTitle")}</h2>
        <p>{translate("agents.newTeam.rolesHint")}</p>
      </div>
      <TeamMemberCards
        cards={cards}
        evaluated={evaluated}
        agents={agents}
        onCards={setCards}
        onAdd={addCard}
        roomId={roomId}
        takesFocus={({ id }) => id.startsWith("added-")}
      />
      {error && <AlertText>{error}</AlertText>}
    </EditTeamFrame>
  );
}
