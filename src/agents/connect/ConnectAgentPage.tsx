/*
 * Shows the form for a new agent and leads to the agent's page once it is made. The form's values,
 * its error and the creating itself come from `useNewAgent`; the page adds the way out, with a
 * question first if something would be lost, and a preview of the chosen photo. The header's
 * button and the form's submit both call the same `create`.
 */
import { useMemo, useState, useSyncExternalStore } from "react";
import { useNavigate } from "react-router";
import { inertBlob } from "../../app/media/cache/inertBlob.ts";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { DiscardDialog } from "../../app/ui/DiscardDialog.tsx";
import { AgentsPageFrame } from "../../app/ui/settings/AgentsPageFrame.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { PrimaryBusyButton } from "../../app/ui/settings/PrimaryBusyButton.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import { agentPath } from "../agentPaths.ts";
import { OnboardingTip } from "../onboarding/OnboardingTip.tsx";
import { AgentPhotoPicker } from "../profile/AgentPhotoPicker.tsx";
import { AgentProfileFields } from "../profile/AgentProfileFields.tsx";
import { useNewAgent } from "./useNewAgent.ts";
import { useProposedUsername } from "./useProposedUsername.ts";

const BOLD = { b: <b /> };

/** Names a new agent. Its own page then says how to connect it. */
export function ConnectAgentPage() {
  const navigate = useNavigate();
  const phone = useIsMobileLayout();
  // Replaces this page in the history, so that going back from the agent doesn't lead to the form
  // that made it.
  const agent = useNewAgent((agentId) => void navigate(agentPath(agentId), { replace: true }));
  const { form, creating } = agent;
  const photoUrl = useObjectUrl(form.photo);
  const [leaving, setLeaving] = useState(false);

  const leave = () => void navigate("/agents");
  // Once creating has begun there is nothing left to discard, so going back leaves at once. An
  // untouched form doesn't ask either.
  const asksFirst = agent.filled && !creating;
  // The header's back button and the device's back gesture share this, so both ask under the same
  // condition.
  const back = () => (asksFirst ? setLeaving(true) : leave());
  useCloseOnBack(asksFirst, back);

  const label = translate(creating ? "agents.create.creating" : "agents.create.create");
  const disabled = !agent.canCreate;
  return (
    <AgentsPageFrame
      title={translate("agents.connectAgent")}
      back={translate("agents.title")}
      onBack={back}
      trailing={
        <button
          type="button"
          className="text-button"
          disabled={disabled || creating}
          onClick={() => void agent.create()}
          data-testid="button-create-agent"
        >
          {label}
        </button>
      }
      testId="agent-create-page"
    >
      <form
        className="page-stack"
        noValidate
        onSubmit={(event) => {
          // Otherwise the browser would send the form itself and load the page anew, which would
          // end the request.
          event.preventDefault();
          void agent.create();
        }}
      >
        <AgentPhotoPicker name={form.name} src={photoUrl} onPick={agent.pickPhoto} />
        <AgentProfileFields
          name={form.name}
          about={form.about}
          onName={(name) => agent.change({ name })}
          onAbout={(about) => agent.change({ about })}
          autoFocus
          nameHint={<UsernameHint name={form.name} />}
        />
        {agent.error && (
          <div data-testid="text-add-agent-error">
            <AlertText>{agent.error}</AlertText>
          </div>
        )}
        {!phone && (
          <div className="justify-self-end">
            <PrimaryBusyButton
              type="submit"
              label={label}
              disabled={disabled}
              busy={creating}
              testId="button-create-agent"
            />
          </div>
        )}
      </form>
      <OnboardingTip id="name" target='[data-testid="field-agent-name"]' preferAbove>
        <RichText textKey="agents.create.nameTip" tags={BOLD} />
      </OnboardingTip>
      <DiscardDialog
        open={leaving}
        title={translate("agents.create.discardTitle")}
        what="new-agent"
        onKeep={() => setLeaving(false)}
        onDiscard={() => {
          // Leaving alone would keep the draft, and the form would open with it next time.
          agent.discard();
          leave();
        }}
      />
    </AgentsPageFrame>
  );
}

/** Keeps its line while it's empty, so that the form doesn't jump with every pause in typing. */
function UsernameHint({ name }: { name: string }) {
  // Empty until there is a proposal for the name as it stands now; the paragraph around it is
  // drawn either way.
  const username = useProposedUsername(name);
  return (
    <p className="username-hint">
      {username && (
        <span data-testid="text-new-agent-username">
          <RichText textKey="agents.create.usernameHint" tags={BOLD} values={{ username }} escapeValues />
        </span>
      )}
    </p>
  );
}

/**
 * Another file gives another `subscribe`, on which React ends the old subscription and so revokes
 * the old address. The same file keeps its address through all renders.
 */
function useObjectUrl(file: File | undefined): string | undefined {
  const { subscribe, read } = useMemo(() => objectUrlOf(file), [file]);
  return useSyncExternalStore(subscribe, read);
}

/** An address of the file, which lasts while a view shows it. */
function objectUrlOf(file: File | undefined) {
  // Made in `subscribe` and not while rendering, since a render that React throws away would leave
  // an address that nobody revokes. The first read therefore gives undefined; React reads again
  // after subscribing, sees the address and draws the photo.
  let url: string | undefined;
  function subscribe(): () => void {
    url = file && URL.createObjectURL(inertBlob(file));
    return () => {
      // An address holds its file in memory until it is revoked. Clearing the variable as well
      // keeps `read` from giving out a dead address, and a new subscription makes a fresh one.
      if (url) URL.revokeObjectURL(url);
      url = undefined;
    };
  }
  return { subscribe, read: () => url };
}
