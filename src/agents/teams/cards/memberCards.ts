import { AGENT_NAME_MAX_CHARS, canDescribeAgent } from "../../../app/client/agentsApi.ts";
import { cutText } from "../../../app/values/cutText.ts";
import { normalizeTeamRole, roleDescription, roleLabel } from "../../../model/teams/teamRoles.ts";
import { translate } from "../../../text/translate.ts";

/** One member of a team, besides its lead, while the user describes it. */
export interface MemberCard {
  /** "build" and "qa" for the two that every new team starts with: their roles are fixed. */
  id: string;
  role: string;
  /** Whether the member is a new agent or one that the user has. Each keeps what was entered for it. */
  mode: "create" | "select";
  /** What the user typed; a field that they never changed follows the team's name and the role. */
  fill?: { name?: string; description?: string };
  /** The chosen agent's user ID. */
  picked?: string;
}

export type NewAgentFill = { kind: "new"; name: string; description: string };
export type MemberFill = NewAgentFill | { kind: "existing"; userId: string; name: string };

export interface EvaluatedCards {
  newFillOf(card: MemberCard): NewAgentFill;
  /** Nothing while no agent is chosen. */
  fillFor(card: MemberCard): MemberFill | undefined;
  /** The role of another card that has chosen this agent. */
  pickedElsewhere(card: MemberCard, userId: string): string | undefined;
  nameTaken(card: MemberCard): boolean;
  /** All of them together make a team. */
  cardsReady: boolean;
}

/** What the cards of a team stand for, given the agents that can be chosen. */
export function evaluateRoleCards(
  cards: readonly MemberCard[],
  teamName: string,
  agents: readonly { userId: string; name: string }[],
): EvaluatedCards {
  const team = teamName.trim() || translate("agents.newTeam.defaultTeam");
  const roles = cards.map(roleOf);
  const unnamed = cards.filter((card) => card.mode === "create" && card.fill?.name === undefined);
  const defaultNameOf = (card: MemberCard) => nameAgentAfterTeam(team, roleTextOf(card));

  function newFillOf(card: MemberCard): NewAgentFill {
    return { kind: "new", name: card.fill?.name ?? numberedNameOf(card), description: descriptionOf(card) };
  }
  function numberedNameOf(card: MemberCard): string {
    const name = defaultNameOf(card);
    const earlier = cards
      .slice(
        0,
        cards.findIndex(({ id }) => id === card.id),
      )
      .filter((other) => unnamed.includes(other));
    const alike = earlier.filter((other) => defaultNameOf(other) === name).length;
    return alike ? nameAgentAfterTeam(team, roleTextOf(card), alike + 1) : name;
  }
  function descriptionOf(card: MemberCard): string {
    return card.fill?.description ?? (card.role.trim() && roleDescription(roleOf(card), roles));
  }
  function fillFor(card: MemberCard): MemberFill | undefined {
    if (card.mode === "create") return newFillOf(card);
    const agent = agents.find(({ userId }) => userId === card.picked);
    return agent && { kind: "existing", userId: agent.userId, name: agent.name };
  }
  function pickedElsewhere(card: MemberCard, userId: string): string | undefined {
    const other = cards.find(({ id, mode, picked }) => id !== card.id && mode === "select" && picked === userId);
    return other && (roleLabel(other.role.trim()) || translate("agents.newTeam.anotherRole"));
  }
  function nameTaken(card: MemberCard): boolean {
    if (card.mode !== "create") return false;
    const name = comparable(newFillOf(card).name);
    return cards.some(
      (other) => other.id !== card.id && other.mode === "create" && comparable(newFillOf(other).name) === name,
    );
  }
  function isReady(card: MemberCard): boolean {
    const role = normalizeTeamRole(card.role);
    const fill = fillFor(card);
    if (!role || role === "lead" || !fill?.name.trim() || nameTaken(card)) return false;
    if (fill.kind === "new") return canDescribeAgent({ name: fill.name, about: fill.description });
    return pickedElsewhere(card, fill.userId) === undefined;
  }
  return { newFillOf, fillFor, pickedElsewhere, nameTaken, cardsReady: cards.length > 0 && cards.every(isReady) };
}

const roleOf = (card: MemberCard) => normalizeTeamRole(card.role) ?? card.role;
const roleTextOf = (card: MemberCard) => roleLabel(card.role.trim()) || translate("agents.newTeam.defaultRole");
const comparable = (name: string) => name.trim().toLowerCase();

/** A long team name gives way, so that the directory takes the whole. */
function nameAgentAfterTeam(team: string, role: string, number?: number): string {
  const nameWith = (team: string) => {
    const name = translate("agents.newTeam.defaultAgentName", { team, role });
    return number ? translate("agents.newTeam.numberedName", { name, number }) : name;
  };
  const excess = nameWith(team).length - AGENT_NAME_MAX_CHARS;
  return excess > 0 ? nameWith(cutText(team, team.length - excess).trimEnd()) : nameWith(team);
}
