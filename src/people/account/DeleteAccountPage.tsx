import { Bot, LogOut, MessageCircleOff, Trash2, UserRoundX } from "lucide-react";
import { type FormEvent, useState } from "react";
import type { SettingsPageProps } from "../../app/links/settingsPages.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { LabeledInput } from "../../app/ui/settings/LabeledInput.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { CardGroup, SectionCaption, SettingsFootnote, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { stripServerName } from "../../app/ui/stripServerName.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { ProviderMark } from "../../signin/providers/ProviderMark.tsx";
import { useSsoProviders } from "../../signin/providers/ssoProviders.ts";
import { translate } from "../../text/translate.ts";
import { type Provider, providerLabel, useAccountDeletion } from "./useAccountDeletion.ts";

const EFFECTS = [
  ["signedOut", LogOut],
  ["profileRemoved", UserRoundX],
  ["leaveChats", MessageCircleOff],
  ["agents", Bot],
  ["deleted", Trash2],
] as const;

export function DeleteAccountPage({ onBack, onClose }: SettingsPageProps) {
  const userId = useSessionStore((state) => state.userId) ?? "";
  const { provider, ...deletion } = useAccountDeletion(userId);
  const [password, setPassword] = useState("");
  const hasProviders = useSsoProviders().length > 0;
  const title = translate("settings.deleteAccount.title");

  function submit(event: FormEvent): void {
    event.preventDefault();
    void deletion.submit(password);
  }
  function type(text: string): void {
    setPassword(text);
    deletion.clearError();
  }

  return (
    <form className="contents" onSubmit={submit}>
      <PanelHeader title={title} onBack={onBack} onClose={onClose} />
      <div className="page page-stack">
        <p className="type-name">{translate("settings.deleteAccount.permanent")}</p>
        <Effects handle={stripServerName(userId)} />
        <div className="pt-1.5">
          <SectionCaption className="ml-0">{translate("settings.deleteAccount.confirmLabel")}</SectionCaption>
          {provider ? (
            <ProviderButton provider={provider} {...deletion} />
          ) : (
            <>
              <LabeledInput
                id="delete-account-password"
                label={translate("settings.deleteAccount.password")}
                type="password"
                autoComplete="current-password"
                value={password}
                onChange={type}
              />
              {hasProviders && (
                <button
                  type="button"
                  className="py-2.5 text-start type-note text-accent"
                  onClick={deletion.switchToProvider}
                >
                  {translate("settings.deleteAccount.useSso")}
                </button>
              )}
            </>
          )}
        </div>
        {deletion.error && <AlertText>{deletion.error}</AlertText>}
      </div>
      <div className="flex gap-3 border-t border-border px-5 pt-3 pb-[max(12px,env(safe-area-inset-bottom))]">
        <SettingsButton tone="secondary" onClick={onBack ?? onClose}>
          {translate("settings.cancel")}
        </SettingsButton>
        <SettingsButton type="submit" tone="danger" disabled={!provider && !password}>
          {title}
        </SettingsButton>
      </div>
      <ConfirmDialog
        open={deletion.deleting}
        onClose={() => undefined}
        title={translate("settings.deleteAccount.deletingTitle")}
        actions={
          <ActionButton tone="danger" busy>
            {translate("settings.deleteAccount.deletingButton")}
          </ActionButton>
        }
      >
        {translate("settings.deleteAccount.deletingBody")}
      </ConfirmDialog>
    </form>
  );
}

function Effects({ handle }: { handle: string }) {
  const hasAgents = useMyAgentsStore((state) => state.agents.length > 0);
  return (
    <CardGroup>
      {EFFECTS.filter(([effect]) => effect !== "agents" || hasAgents).map(([effect, icon]) => (
        <SettingsRow
          key={effect}
          icon={icon}
          label={translate(`settings.deleteAccount.whatHappens.${effect}`)}
          sub={translate(`settings.deleteAccount.whatHappens.${effect}Hint`, { handle })}
        />
      ))}
    </CardGroup>
  );
}

interface ProviderButtonProps {
  provider: Provider;
  /** The provider's page has been opened. */
  waits: boolean;
  starting: boolean;
  openProvider(): void;
}

function ProviderButton({ provider, waits, starting, openProvider }: ProviderButtonProps) {
  const named = { provider: providerLabel(provider) };
  return (
    <>
      <SettingsButton tone="secondary" disabled={starting} onClick={openProvider}>
        {provider !== "either" && <ProviderMark provider={provider} />}
        {translate(`settings.deleteAccount.${waits ? "openAgain" : "continueWith"}`, named)}
      </SettingsButton>
      <SettingsFootnote>
        {translate(`settings.deleteAccount.${waits ? "whenConfirmed" : "signedUpWith"}`, named)}
      </SettingsFootnote>
    </>
  );
}
