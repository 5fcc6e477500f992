/*
 * Draws the second step of the wizard, where the team's members are set up as cards. The cards and
 * their evaluation come from the parent; the step adds the user's agents from the store, and
 * cardsReady decides whether the button is enabled.
 */
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { translate } from "../../../text/translate.ts";
import { type EvaluatedCards, type MemberCard } from "../cards/memberCards.ts";
import { TeamMemberCards } from "../cards/TeamMemberCards.tsx";
import { type WizardFrame, WizardStep } from "./WizardStep.tsx";

interface MembersStepProps {
  frame: WizardFrame;
  cards: readonly MemberCard[];
  evaluated: EvaluatedCards;
  /**
   * Takes a function from the old cards to the new ones, so that changes in quick succession can
   * build on each other. The list is read-only, so a change returns a new one.
   */
  onCards(change: (cards: readonly MemberCard[]) => readonly MemberCard[]): void;
  onAdd(): void;
  onNext(): void;
}

export function MembersStep({ frame, cards, evaluated, onCards, onAdd, onNext }: MembersStepProps) {
  const agents = useMyAgentsStore((state) => state.agents);
  return (
    <WizardStep
      {...frame}
      step={2}
      title={translate("agents.newTeam.rolesTitle")}
      hint={translate("agents.newTeam.rolesHint")}
      button={{ label: translate("agents.newTeam.next"), onClick: onNext, disabled: !evaluated.cardsReady }}
    >
      <TeamMemberCards cards={cards} evaluated={evaluated} agents={agents} onCards={onCards} onAdd={onAdd} />
    </WizardStep>
  );
}
