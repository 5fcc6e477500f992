/*
 * Edits the name and description of an agent that is to be created for a role. Both texts belong
 * to the caller. Below them one note tells either that the name is taken or which username is
 * proposed for it.
 */
import { AGENT_ABOUT_MAX_CHARS, AGENT_NAME_MAX_CHARS } from "../../../app/client/agentsApi.ts";
import { AutoGrowTextarea } from "../../../app/ui/AutoGrowTextarea.tsx";
import { TooLongNote } from "../../../app/ui/TooLongNote.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { translate } from "../../../text/translate.ts";
import { useProposedUsername } from "../../connect/useProposedUsername.ts";
import type { NewAgentFill } from "./memberCards.ts";

interface NewAgentFieldsProps {
  /** Tells apart the fields of several cards. */
  id: string;
  /** The role's name. */
  label: string;
  fill: Pick<NewAgentFill, "name" | "description">;
  /**
   * Decided by the caller. It marks the name as invalid and takes the note's place from the
   * username.
   */
  nameTaken: boolean;
  /**
   * Gets both texts each time: either field sends its new text along with the other's current one.
   */
  onChange(name: string, description: string): void;
}

/**
 * Text over a limit isn't cut off here: it stays in the field, which is marked invalid, and goes
 * to TooLongNote.
 */
export function NewAgentFields({ id, label, fill, nameTaken, onChange }: NewAgentFieldsProps) {
  const { name, description } = fill;
  const username = useProposedUsername(name);
  // Ties the note to the name input through aria-describedby, so the id must differ between cards,
  // or an input could be described by another card's note.
  const noteId = `${id}-name-note`;
  return (
    <div className="grid gap-2">
      <input
        className="text-box"
        value={name}
        onChange={(event) => onChange(event.target.value, description)}
        placeholder={translate("agents.newTeam.agentName")}
        aria-label={translate("agents.newTeam.agentNameLabel", { role: label })}
        aria-describedby={noteId}
        aria-invalid={nameTaken || isTooLong(name, AGENT_NAME_MAX_CHARS)}
        autoComplete="off"
      />
      <TooLongNote text={name} max={AGENT_NAME_MAX_CHARS} />
      <AutoGrowTextarea
        className="min-h-15.5"
        value={description}
        onChange={(event) => onChange(name, event.target.value)}
        placeholder={translate("agents.newTeam.agentDescription")}
        aria-label={translate("agents.newTeam.agentDescriptionLabel", { role: label })}
        aria-invalid={isTooLong(description, AGENT_ABOUT_MAX_CHARS)}
      />
      <TooLongNote text={description} max={AGENT_ABOUT_MAX_CHARS} />
      {/* Always there, so that a username that arrives pushes nothing away. */}
      <p id={noteId} className={`min-h-4 type-note wrap-anywhere ${nameTaken ? "text-danger" : "text-faint"}`}>
        {nameTaken && translate("agents.newTeam.nameTaken")}
        {!nameTaken && username && translate("agents.newTeam.newAgentUsername", { username })}
      </p>
    </div>
  );
}
