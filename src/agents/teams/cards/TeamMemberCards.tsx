import { Plus } from "lucide-react";
import { useTeamsILead } from "../../../model/teams/useTeams.ts";
import { translate } from "../../../text/translate.ts";
import type { OfferedAgent } from "./AgentSelectField.tsx";
import type { EvaluatedCards, MemberCard } from "./memberCards.ts";
import { RoleCard } from "./RoleCard.tsx";
import { TeamMemberEditor } from "./TeamMemberEditor.tsx";
import { useLeadName } from "./useLeadName.ts";

interface TeamMemberCardsProps {
  cards: readonly MemberCard[];
  /** Of the same cards, with the same agents. */
  evaluated: EvaluatedCards;
  agents: readonly OfferedAgent[];
  onCards(change: (cards: readonly MemberCard[]) => readonly MemberCard[]): void;
  onAdd(): void;
  /** The team that is being changed: its own agents aren't another team's. */
  roomId?: string;
  /** Whether a card starts with the focus in its role; by default each that has an editable one. */
  takesFocus?(card: MemberCard): boolean;
}

/** Everybody in a team: the user, who leads it, and a card for each other member. */
export function TeamMemberCards(props: TeamMemberCardsProps) {
  const { cards, evaluated, agents, onCards, onAdd, roomId, takesFocus } = props;
  const { title } = useLeadName();
  const otherTeams = useTeamsILead().filter((team) => team.roomId !== roomId);
  const teamOfAgent = (userId: string) => otherTeams.find(({ team }) => Object.hasOwn(team.roles, userId))?.team.name;
  const update = (id: string, fields: Partial<MemberCard>) =>
    onCards((cards) => cards.map((card) => (card.id === id ? { ...card, ...fields } : card)));
  return (
    <>
      <RoleCard role="lead" title={title} />
      {cards.map((card) => (
        <RoleCard key={card.id} role={card.role}>
          <TeamMemberEditor
            card={card}
            onUpdate={(fields) => update(card.id, fields)}
            onRemove={() => onCards((cards) => cards.filter(({ id }) => id !== card.id))}
            fill={evaluated.newFillOf(card)}
            nameTaken={evaluated.nameTaken(card)}
            agents={agents}
            pickedElsewhere={(userId) => evaluated.pickedElsewhere(card, userId)}
            teamOfAgent={teamOfAgent}
            focus={takesFocus?.(card)}
          />
        </RoleCard>
      ))}
      <button type="button" className="wide-button secondary compact" onClick={onAdd}>
        <Plus className="icon s16" aria-hidden />
        {translate("agents.newTeam.addMember")}
      </button>
    </>
  );
}
