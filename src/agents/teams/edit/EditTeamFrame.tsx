/*
 * Gives the states of the edit page one shared frame, with a title, a way back and, if there is
 * something to save, cancel and save buttons. The buttons go into the foot for phones and below
 * the content otherwise. Cancel and back both call onBack, so asking about unsaved changes is up
 * to the caller.
 */
import type { ReactNode } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { AgentsPageFrame } from "../../../app/ui/settings/AgentsPageFrame.tsx";
import { PrimaryBusyButton } from "../../../app/ui/settings/PrimaryBusyButton.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../../text/translate.ts";

interface EditTeamFrameProps {
  onBack(): void;
  /** Without it there is nothing to save or to cancel. */
  save?: { disabled: boolean; busy?: boolean; onClick?(): void };
  children?: ReactNode;
}

/**
 * The save object is spread whole into either save button, so a field added to it reaches both. A
 * caller that is still loading can pass just disabled: true and has no onClick to give.
 */
export function EditTeamFrame({ onBack, save, children }: EditTeamFrameProps) {
  const phone = useIsMobileLayout();
  const cancelLabel = translate("agents.agent.cancel");
  const saveLabel = translate(save?.busy ? "agents.agent.saving" : "agents.agent.save");
  return (
    <AgentsPageFrame
      title={translate("agents.editTeam.title")}
      back={translate("agents.team.title")}
      onBack={onBack}
      phoneFoot={
        save && (
          <div className="flex gap-3">
            <SettingsButton tone="secondary" onClick={onBack}>
              {cancelLabel}
            </SettingsButton>
            <SettingsButton {...save}>{saveLabel}</SettingsButton>
          </div>
        )
      }
    >
      <div className="page-stack">
        {children}
        {save && !phone && (
          <div className="mt-2 flex items-center justify-end gap-2">
            <ActionButton className="h-10" onClick={onBack}>
              {cancelLabel}
            </ActionButton>
            <PrimaryBusyButton label={saveLabel} {...save} />
          </div>
        )}
      </div>
    </AgentsPageFrame>
  );
}
