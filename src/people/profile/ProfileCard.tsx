/*
 * Shows the signed-in user's avatar, name and ID as one card, in two shapes that share the same
 * content. The ID comes from the session store, the name and photo from the profile store, so the
 * card follows a change to either. In the compact shape the whole card is a button that can be
 * marked as the current page; in the other shape only the edit button opens the profile.
 */
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { classNames } from "../../app/ui/classNames.ts";
import { CardGroup } from "../../app/ui/settings/SettingsRow.tsx";
import { stripServerName } from "../../app/ui/stripServerName.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";

interface ProfileCardProps {
  /** In the dialog's side list, where the whole card is the button. */
  compact: boolean;
  /**
   * Read only in the compact shape, where it sets both the look and `aria-current`.
   */
  selected?: boolean;
  onOpen(): void;
}

/** The user at the top of the settings. */
export function ProfileCard({ compact, selected, onOpen }: ProfileCardProps) {
  const userId = useSessionStore((state) => state.userId) ?? "";
  const displayName = useProfileStore((state) => state.displayName);
  const avatarUrl = useProfileStore((state) => state.avatarUrl);
  const who = (
    <>
      <Avatar
        size={compact ? 44 : 52}
        src={avatarUrl}
        alt={displayName || translate("settings.home.you")}
        fallbackText={displayName || userId || "?"}
        colorSeed={userId}
      />
      <span className="words">
        <b className="cut">{displayNameOrLocalpart(userId, displayName)}</b>
        <small className="cut">{stripServerName(userId)}</small>
      </span>
    </>
  );
  // Spread onto whichever element opens the profile, so a test finds it by the same ID in both
  // shapes.
  const opens = { onClick: onOpen, "data-testid": "settings-row-profile" };
  return (
    <CardGroup>
      {compact ? (
        <button
          type="button"
          className={classNames("settings-row profile", selected && "selected")}
          aria-current={selected ? "page" : undefined}
          {...opens}
        >
          {who}
        </button>
      ) : (
        <div className="settings-row profile py-3">
          {who}
          <ActionButton className="-mr-2 text-accent" {...opens}>
            {translate("settings.home.edit")}
          </ActionButton>
        </div>
      )}
    </CardGroup>
  );
}
