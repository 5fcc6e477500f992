import type { MatrixClient } from "matrix-js-sdk";
import { updateAgent } from "../../../app/client/agentsApi.ts";
import { describeTeamRole, normalizeTeamRole } from "../../../model/teams/teamRoles.ts";
import { joinAgentChat } from "../../mine/agentChat.ts";
import { createAgentOnce } from "../../mine/createAgentOnce.ts";
import type { EvaluatedCards, MemberCard, MemberFill } from "./memberCards.ts";

/** A team's agent, as the steps after the making speak of it. */
export interface TeamAgent {
  role: string;
  userId: string;
  name: string;
  /** It was made for this team, just now. */
  made: boolean;
}

/** One member card as it is saved, with a role that a record can hold. */
export interface TeamMember {
  /** The card's ID. */
  key: string;
  role: string;
  fill: MemberFill;
}

/** The cards as they are saved. Those that aren't ready are left out. */
export function membersOf(cards: readonly MemberCard[], { fillFor }: EvaluatedCards): TeamMember[] {
  return cards.flatMap((card) => {
    const role = normalizeTeamRole(card.role);
    const fill = fillFor(card);
    return role && fill ? { key: card.id, role, fill } : [];
  });
}

/** The agents made for each card while its screen lives: a second try after a failure takes them up again. */
export type MadeAgents = Map<string, { userId: string; name: string; about: string }>;

/** The agent that a member stands for, made if it's a new one. */
export async function makeTeamAgent(
  client: MatrixClient,
  { key, role, fill }: TeamMember,
  rolesOfAll: readonly string[],
  madeAgents: MadeAgents,
): Promise<TeamAgent> {
  if (fill.kind === "existing") return { role, userId: fill.userId, name: fill.name, made: false };
  const name = fill.name.trim();
  const about = fill.description.trim() || describeTeamRole(role, rolesOfAll);
  const earlier = madeAgents.get(key);
  if (earlier?.name === name) {
    const { userId } = earlier;
    if (earlier.about !== about) await updateAgent(client, userId, { about });
    madeAgents.set(key, { userId, name, about });
    return { role, userId, name, made: true };
  }

  const { userId, roomId } = await createAgentOnce(client, name, about);
  madeAgents.set(key, { userId, name, about });
  try {
    await joinAgentChat(client, userId, roomId);
  } catch (error) {
    // The chat's invitation waits; opening it later joins it.
    console.error("[Teams] Joining the agent's chat failed:", error);
  }
  return { role, userId, name, made: true };
}
