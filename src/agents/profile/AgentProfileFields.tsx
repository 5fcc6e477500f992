/*
 * Draws the two fields that describe an agent, its name and its about text, as a controlled form.
 * Both values come in as props and edits go back through the callbacks, so the caller owns the
 * text and nothing is kept here.
 */
import type { ReactNode } from "react";
import { AGENT_ABOUT_MAX_CHARS, AGENT_NAME_MAX_CHARS } from "../../app/client/agentsApi.ts";
import { LabeledInput } from "../../app/ui/settings/LabeledInput.tsx";
import { LabeledTextArea } from "../../app/ui/settings/LabeledTextArea.tsx";
import { translate } from "../../text/translate.ts";

interface AgentProfileFieldsProps {
  name: string;
  about: string;
  onName(name: string): void;
  onAbout(about: string): void;
  autoFocus?: boolean;
  /**
   * Drawn below the name field but outside its test wrapper, so what the caller passes isn't part
   * of field-agent-name.
   */
  nameHint?: ReactNode;
}

export function AgentProfileFields({ name, about, onName, onAbout, autoFocus, nameHint }: AgentProfileFieldsProps) {
  return (
    <div className="page-stack">
      <div>
        <div data-testid="field-agent-name">
          <LabeledInput
            id="agent-name"
            label={translate("agents.fields.name")}
            value={name}
            onChange={onName}
            max={AGENT_NAME_MAX_CHARS}
            autoComplete="off"
            autoFocus={autoFocus}
            testId="input-agent-name"
          />
        </div>
        {nameHint}
      </div>
      <LabeledTextArea
        label={translate("agents.fields.about")}
        value={about}
        onChange={onAbout}
        max={AGENT_ABOUT_MAX_CHARS}
        placeholder={translate("agents.fields.aboutPlaceholder")}
        testId="input-agent-about"
      />
    </div>
  );
}
