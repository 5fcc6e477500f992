/*
 * Turns the unsaved plan into a provisional team record and shows the rules and briefs that would
 * follow from it. The record exists just for this render: cards get draft IDs as user IDs, and
 * teamRuleLines and agentTeamBrief resolve them to names through nameOf. Nothing is made here; the
 * button calls onNext, which the wizard binds to the making of the team.
 */
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { CardGroup } from "../../../app/ui/settings/SettingsRow.tsx";
import { normalizeTeamRole } from "../../../model/teams/teamRoles.ts";
import { translate } from "../../../text/translate.ts";
import type { EvaluatedCards, MemberCard } from "../cards/memberCards.ts";
import { useLeadName } from "../cards/useLeadName.ts";
import { agentTeamBrief, teamRuleLines } from "../ruleTexts.ts";
import { type WizardFrame, WizardStep } from "./WizardStep.tsx";

interface RulesStepProps {
  frame: WizardFrame;
  name: string;
  goal: string;
  cards: readonly MemberCard[];
  evaluated: EvaluatedCards;
  busy: boolean;
  onNext(): void;
}

/** Stands for a member whose agent there may not be yet. */
const draftIdOf = (card: MemberCard) => `@${card.id}:draft`;

/** Shows the team as it will be, and makes it. */
export function RulesStep({ frame, name, goal, cards, evaluated, busy, onNext }: RulesStepProps) {
  const me = useSessionStore((state) => state.userId) ?? "";
  const { name: myName } = useLeadName();
  // Keyed by user ID, with the lead first. A role that normalizeTeamRole has no answer for shows
  // as "Member".
  const preview = {
    name: name.trim(),
    goal: goal.trim(),
    roles: {
      [me]: "lead",
      ...Object.fromEntries(cards.map((card) => [draftIdOf(card), normalizeTeamRole(card.role) ?? "Member"])),
    },
  };
  const names = new Map(
    cards.map((card) => [draftIdOf(card), (evaluated.fillFor(card) ?? evaluated.newFillOf(card)).name]),
  );
  const nameOf = (userId: string) => (userId === me ? myName : (names.get(userId) ?? userId));

  return (
    <WizardStep
      {...frame}
      step={3}
      title={translate("agents.newTeam.rulesTitle")}
      button={{ label: translate(busy ? "agents.newTeam.making" : "agents.newTeam.next"), onClick: onNext, busy }}
    >
      <CardGroup>
        <ol className="team-rules">
          {teamRuleLines(preview, me, nameOf).map((rule) => (
            <li key={rule}>{rule}</li>
          ))}
        </ol>
        <details className="team-briefs">
          <summary>{translate("agents.newTeam.seeBriefs")}</summary>
          {cards.map((card) => (
            <pre key={card.id}>{agentTeamBrief(preview, draftIdOf(card), nameOf)}</pre>
          ))}
        </details>
      </CardGroup>
      <p className="type-note text-faint">{translate("agents.newTeam.rulesLater")}</p>
    </WizardStep>
  );
}
