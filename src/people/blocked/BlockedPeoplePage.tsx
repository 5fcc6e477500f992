import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import type { SettingsPageProps } from "../../app/links/settingsPages.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { CardGroup, SettingsFootnote } from "../../app/ui/settings/SettingsRow.tsx";
import { stripServerName } from "../../app/ui/stripServerName.ts";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { useIgnoredUsers } from "../../model/people/ignoredUsers.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";
import { setUserIgnored } from "./setUserIgnored.ts";

export function BlockedPeoplePage({ onBack, onClose }: SettingsPageProps) {
  const blocked = useIgnoredUsers();
  const known = useSessionStore((state) => state.cryptoReady);
  const { error, attempt } = useAttempt("[BlockedPeople] Unblock failed:");
  const unblock = (userId: string) =>
    attempt(() => setUserIgnored(userId, false), translate("settings.blocked.unblockFailed"));
  return (
    <>
      <PanelHeader title={translate("settings.blocked.title")} onBack={onBack} onClose={onClose} />
      <div className="page page-stack">
        {blocked.length > 0 ? (
          <div>
            <CardGroup>
              {blocked.map((userId) => (
                <BlockedRow key={userId} userId={userId} unblock={unblock} />
              ))}
            </CardGroup>
            <SettingsFootnote>{translate("settings.blocked.note")}</SettingsFootnote>
            {error && <AlertText belowList>{error}</AlertText>}
          </div>
        ) : known ? (
          <p className="py-10 text-center text-dimmed">{translate("settings.blocked.none")}</p>
        ) : (
          <PageSpinner />
        )}
      </div>
    </>
  );
}

function BlockedRow({ userId, unblock }: { userId: string; unblock(userId: string): Promise<void> }) {
  const [busy, setBusy] = useState(false);
  const user = getClient()?.getUser(userId);
  const name = displayNameOrLocalpart(userId, user?.displayName);
  async function press(): Promise<void> {
    setBusy(true);
    await unblock(userId);
    setBusy(false);
  }
  return (
    <div className="settings-row profile" {...guardPresses(userId)} data-testid={`blocked-${userId}`}>
      <Avatar size={34} src={user?.avatarUrl} alt="" fallbackText={name} colorSeed={userId} />
      <span className="words">
        <span className="cut">{name}</span>
        <small className="cut">{stripServerName(userId)}</small>
      </span>
      <ActionButton className="-mr-2 text-accent" disabled={busy} onClick={() => void press()}>
        {translate("settings.blocked.unblock")}
      </ActionButton>
    </div>
  );
}
