import type { TeamRecord } from "../../../model/teams/teamRecord.ts";
import { roleLabel, teamRoleIndex } from "../../../model/teams/teamRoles.ts";
import type { MemberCard } from "../cards/memberCards.ts";

/** The members of a team as cards: those who build, those who test, then the rest. */
export function editTeamCards(team: Pick<TeamRecord, "roles">, myUserId: string): MemberCard[] {
  return Object.entries(team.roles)
    .filter(([userId, role]) => userId !== myUserId && role !== "lead")
    .toSorted(([, one], [, other]) => teamRoleIndex(one) - teamRoleIndex(other))
    .map(([userId, role], index) => ({
      id: `member-${index}`,
      role: roleLabel(role),
      mode: "select",
      picked: userId,
    }));
}
