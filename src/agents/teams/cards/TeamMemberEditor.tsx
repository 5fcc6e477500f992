/*
 * Draws one member card of a team form: its role, a switch between a new agent and one that the
 * user has, a remove button, and the fields of the chosen mode. It holds no state. The card and
 * its evaluated fill come in as props, and an edit goes out through onUpdate with just the fields
 * that changed, so the caller has to merge them into the card and render again.
 */
import { X } from "lucide-react";
import { classNames } from "../../../app/ui/classNames.ts";
import { guardPresses } from "../../../app/ui/guardPresses.ts";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { TooLongNote } from "../../../app/ui/TooLongNote.tsx";
import { normalizeTeamRole, roleLabel, TEAM_ROLE_MAX_CHARS } from "../../../model/teams/teamRoles.ts";
import { translate } from "../../../text/translate.ts";
import { AgentSelectField, type OfferedAgent } from "./AgentSelectField.tsx";
import type { MemberCard, NewAgentFill } from "./memberCards.ts";
import { NewAgentFields } from "./NewAgentFields.tsx";
import { RolePill, roleTone } from "./RoleCard.tsx";

/**
 * The same words serve as the card's mode and as the end of the tab's text key, so a further mode
 * needs a text under agents.newTeam as well as a place in MemberCard.
 */
const MODES = ["create", "select"] as const;

interface TeamMemberEditorProps {
  card: MemberCard;
  /** Gets the fields that change. */
  onUpdate(fields: Partial<MemberCard>): void;
  onRemove(): void;
  /** What the card makes as a new agent. */
  fill: NewAgentFill;
  /**
   * Another card in create mode has the same name, compared without outer spaces and without
   * regard to case.
   */
  nameTaken: boolean;
  agents: readonly OfferedAgent[];
  /** The role of another card that has chosen this agent. */
  pickedElsewhere(userId: string): string | undefined;
  /** The name of another team that this agent works in. */
  teamOfAgent(userId: string): string | undefined;
  /** A new card starts with its role. */
  focus?: boolean;
}

/** One member of a team: its role, and the agent that holds it. */
export function TeamMemberEditor(props: TeamMemberEditorProps) {
  const { card, onUpdate, onRemove, fill, nameTaken, agents, pickedElsewhere, teamOfAgent, focus = true } = props;
  // Names the card in the labels of its tabs and its remove button. A role that is empty or just
  // spaces falls back to a general phrase, so the labels never lack a subject.
  const label = roleLabel(card.role.trim()) || translate("agents.newTeam.thisMember");

  // Gets both texts whichever of them was edited, and has to find out which one the user really
  // changed.
  function fillIn(name: string, description: string): void {
    // Compared with the shown fill, not with card.fill, which can lack both. If the name shows the
    // default "Recipe app Build" and the user writes a description, just the description is
    // stored, and the name goes on following the team and the role. An emptied field is stored as
    // "", which counts as the user's own text and not as a return to the default.
    const changed = { ...(name !== fill.name && { name }), ...(description !== fill.description && { description }) };
    // The fill goes out as one object, so the earlier entries are spread in first; without them,
    // writing a description would drop a name typed before.
    onUpdate({ fill: { ...card.fill, ...changed } });
  }

  // Whether the role is fixed goes by the card's ID, not its role: an added card whose role is
  // typed as "build" keeps its input. Switching the mode sends the mode alone, so the typed fill
  // and the picked agent both stay on the card.
  return (
    <>
      <div className="role-head">
        {card.id === "build" || card.id === "qa" ? (
          <RolePill role={card.role} />
        ) : (
          <RoleInput role={card.role} onChange={(role) => onUpdate({ role })} focus={focus} />
        )}
        <span className="segments" role="tablist" aria-label={translate("agents.newTeam.roleAgent", { role: label })}>
          {MODES.map((mode) => (
            <button
              key={mode}
              type="button"
              role="tab"
              aria-selected={card.mode === mode}
              onClick={() => onUpdate({ mode })}
            >
              {translate(`agents.newTeam.${mode}`)}
            </button>
          ))}
        </span>
        <IconButton
          {...guardPresses(card.id)}
          icon={X}
          label={translate("agents.newTeam.remove", { role: label })}
          onClick={onRemove}
        />
      </div>
      <TooLongNote text={card.role} max={TEAM_ROLE_MAX_CHARS} />
      {card.mode === "create" ? (
        <NewAgentFields id={card.id} label={label} fill={fill} nameTaken={nameTaken} onChange={fillIn} />
      ) : (
        <AgentSelectField
          id={card.id}
          agents={agents}
          picked={card.picked}
          pickedElsewhere={pickedElsewhere}
          teamOfAgent={teamOfAgent}
          onPick={(picked) => onUpdate({ picked })}
        />
      )}
    </>
  );
}

interface RoleInputProps {
  role: string;
  onChange(role: string): void;
  focus: boolean;
}

/**
 * The raw text stays in the field while its normalized form picks the colour, so typing isn't
 * rewritten. The width follows the text but keeps room for 4 characters: "qa" gives 4,
 * "researcher" gives 10. Text of any length is let in; the editor passes it to TooLongNote with
 * the limit.
 */
function RoleInput({ role, onChange, focus }: RoleInputProps) {
  return (
    <input
      className={classNames("role-pill", roleTone(normalizeTeamRole(role) ?? ""))}
      size={Math.max(4, role.length)}
      value={role}
      onChange={(event) => onChange(event.target.value)}
      placeholder={translate("agents.newTeam.role")}
      aria-label={translate("agents.newTeam.roleLabel")}
      autoFocus={focus}
      autoComplete="off"
    />
  );
}
