import { translate } from "../../../text/translate.ts";
import { useProposedUsername } from "../../connect/useProposedUsername.ts";
import { AGENT_DESCRIPTION_MAX_CHARS, AGENT_NAME_MAX_CHARS, type NewAgentFill } from "./memberCards.ts";

interface NewAgentFieldsProps {
  /** Tells apart the fields of several cards. */
  id: string;
  /** The role's name. */
  label: string;
  fill: Pick<NewAgentFill, "name" | "description">;
  nameTaken: boolean;
  onChange(name: string, description: string): void;
}

export function NewAgentFields({ id, label, fill, nameTaken, onChange }: NewAgentFieldsProps) {
  const { name, description } = fill;
  const username = useProposedUsername(name);
  const noteId = `${id}-name-note`;
  return (
    <div className="grid gap-2">
      <input
        className="text-box"
        value={name}
        onChange={(event) => onChange(event.target.value, description)}
        maxLength={AGENT_NAME_MAX_CHARS}
        placeholder={translate("agents.newTeam.agentName")}
        aria-label={translate("agents.newTeam.agentNameLabel", { role: label })}
        aria-describedby={noteId}
        aria-invalid={nameTaken}
        autoComplete="off"
      />
      <textarea
        className="text-box field-sizing-content min-h-15.5"
        rows={2}
        value={description}
        onChange={(event) => onChange(name, event.target.value)}
        maxLength={AGENT_DESCRIPTION_MAX_CHARS}
        placeholder={translate("agents.newTeam.agentDescription")}
        aria-label={translate("agents.newTeam.agentDescriptionLabel", { role: label })}
      />
      {/* Always there, so that a username that arrives pushes nothing away. */}
      <p id={noteId} className={`min-h-4 type-note wrap-anywhere ${nameTaken ? "text-danger" : "text-faint"}`}>
        {nameTaken && translate("agents.newTeam.nameTaken")}
        {!nameTaken && username && translate("agents.newTeam.newAgentUsername", { username })}
      </p>
    </div>
  );
}
