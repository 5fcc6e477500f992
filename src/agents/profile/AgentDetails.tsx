/*
 * Lays out the page of one agent: photo, connection, editable profile and deletion. The form holds
 * the unsaved name and description, while the tasks do the work and tell which of it is running.
 * Leaving by the back button or into the chat goes through one check, which puts the way out on
 * hold while there are unsaved changes. The discard dialog then either drops that way or follows
 * it.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { chatPath } from "../../app/links/chatPath.ts";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { AgentBadge } from "../../app/ui/AgentBadge.tsx";
import { DiscardDialog } from "../../app/ui/DiscardDialog.tsx";
import { AgentsPageFrame } from "../../app/ui/settings/AgentsPageFrame.tsx";
import { PrimaryBusyButton } from "../../app/ui/settings/PrimaryBusyButton.tsx";
import { SectionCaption } from "../../app/ui/settings/SettingsRow.tsx";
import { SettingsToast } from "../../app/ui/settings/SettingsToast.tsx";
import { stripServerName } from "../../app/ui/stripServerName.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { SavedMeanwhile } from "../../model/unsent/SavedMeanwhile.tsx";
import type { UnsavedText } from "../../model/unsent/useUnsavedText.ts";
import { translate } from "../../text/translate.ts";
import { useAgentConnection } from "../mine/useAgentConnection.ts";
import { AgentPhotoPicker } from "./AgentPhotoPicker.tsx";
import { AgentProfileFields } from "./AgentProfileFields.tsx";
import { AgentStateLine, MessageButton } from "./AgentStateLine.tsx";
import { ConnectCard } from "./ConnectCard.tsx";
import { ConnectionRows } from "./ConnectionRows.tsx";
import { DeleteAgent } from "./DeleteAgent.tsx";
import { useAgentForm } from "./useAgentForm.ts";
import { useAgentTasks } from "./useAgentTasks.ts";

interface AgentDetailsProps {
  agent: MyAgent;
  /**
   * Called at once when nothing has changed, otherwise only after the user has agreed to discard.
   */
  onLeave(): void;
  /**
   * Called once the removal has reported success. It skips the question about unsaved changes,
   * since there is no agent left to save them to.
   */
  onDeleted(): void;
}

export function AgentDetails({ agent, onLeave, onDeleted }: AgentDetailsProps) {
  const navigate = useNavigate();
  // On a phone the state line and the save button below the fields are left out, and the message
  // button stands alone.
  const phone = useIsMobileLayout();
  const connection = useAgentConnection(agent.userId, agent.signedIn);
  const form = useAgentForm(agent);
  // The tasks get the setter, so what they have to report appears in the toast at the end of the
  // page.
  const [toast, setToast] = useState("");
  const tasks = useAgentTasks(agent, setToast);
  // The way out that waits for the user's answer. The discard dialog is open just as long as there
  // is one.
  const [wayOut, setWayOut] = useState<() => void>();

  // The extra arrow is needed because React calls a function given to a state setter and stores
  // its result. Without it the user would leave at once, and the dialog would have nothing to
  // follow.
  const leaveFor = (way: () => void) => (form.changed ? setWayOut(() => way) : way());
  const back = () => leaveFor(onLeave);
  // Gets the same handler as the button in the page's head, so both ask before changes are lost.
  useCloseOnBack(form.changed, back);

  const saving = tasks.isRunning("save");
  const saveLabel = translate(saving ? "agents.agent.saving" : "agents.agent.save");
  // The form is given the task that does the saving, so the running state, and with it the label
  // and the spinner, comes from the tasks.
  const save = () => void form.save(tasks.save);
  // Built once for both layouts. The room has to be known before there is a path to go to, so the
  // question about unsaved changes comes after the chat has been opened.
  const message = (
    <MessageButton
      primary={agent.signedIn}
      busy={tasks.isRunning("chat")}
      onClick={() => void tasks.openChat((roomId) => leaveFor(() => void navigate(chatPath(roomId))))}
    />
  );
  return (
    <AgentsPageFrame
      back={translate("agents.title")}
      onBack={back}
      trailing={
        <button
          type="button"
          className="text-button"
          disabled={!form.canSave || saving}
          onClick={save}
          data-testid="button-save-agent"
        >
          {saveLabel}
        </button>
      }
      testId="agent-page"
    >
      <AgentPhotoPicker
        seed={agent.userId}
        name={agent.name}
        src={agent.avatarUrl}
        busy={tasks.isRunning("photo")}
        onPick={(photo) => void tasks.changePhoto(photo)}
      >
        <div className="name">
          <h2 data-testid="text-agent-name">{agent.name}</h2>
          <AgentBadge agent />
        </div>
        <p className="handle" data-testid="text-agent-username">
          {stripServerName(agent.userId)}
        </p>
      </AgentPhotoPicker>

      {!agent.signedIn && <ConnectCard agentId={agent.userId} />}
      {phone ? (
        <div className="mt-4">{message}</div>
      ) : (
        <AgentStateLine connection={connection} computer={agent.computer}>
          {message}
        </AgentStateLine>
      )}

      <SectionCaption className="mx-0">{translate("agents.agent.profile")}</SectionCaption>
      <form
        noValidate
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // The form can be submitted from the keyboard while no submit button is shown, so the
          // button's disabled state is not enough.
          if (form.canSave) save();
        }}
      >
        <AgentProfileFields
          name={form.name.text}
          about={form.about.text}
          onName={form.name.write}
          onAbout={form.about.write}
          nameHint={<SavedSince draft={form.name} />}
        />
        <SavedSince draft={form.about} />
        {!phone && (form.changed || saving) && (
          <div className="mt-3 flex justify-end">
            <PrimaryBusyButton
              type="submit"
              label={saveLabel}
              disabled={!form.canSave}
              busy={saving}
              testId="button-save-agent"
            />
          </div>
        )}
      </form>

      <ConnectionRows agent={agent} connection={connection} />
      <DeleteAgent
        name={agent.name}
        busy={tasks.isRunning("delete")}
        onDelete={() => void tasks.remove().then((done) => done && onDeleted())}
      />

      <SettingsToast message={toast} onClose={() => setToast("")} />
      <DiscardDialog
        open={Boolean(wayOut)}
        title={translate("agents.agent.discardTitle")}
        what="agent"
        onKeep={() => setWayOut(undefined)}
        onDiscard={() => {
          // The changes are dropped before the way out is followed, as that can take this page off
          // the screen.
          form.discard();
          setWayOut(undefined);
          // Still the function from this render: clearing the state takes effect with the next
          // one. Someone who edits the name, goes back and discards thus ends up in onLeave.
          wayOut?.();
        }}
      />
    </AgentsPageFrame>
  );
}

/**
 * The margin applies only when the notice renders something, so a draft without one leaves no gap.
 */
function SavedSince({ draft }: { draft: UnsavedText }) {
  return (
    <div className="not-empty:mt-3">
      <SavedMeanwhile draft={draft} />
    </div>
  );
}
