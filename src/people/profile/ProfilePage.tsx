/*
 * Shows a spinner, a failure with a retry, or the editor, depending on the state of the profile
 * store. In the editor the name is a draft that must be saved, while the photo looks after itself;
 * both report to the same toast. Ways out of the editor pass through `leave`, which runs them at
 * once or, with an unsaved name, parks them in `wayOut` until the user answers the dialog. The
 * settings dialog gets the same guard through its store.
 */
import { type FormEvent, useLayoutEffect, useState } from "react";
import { useSettingsDialogStore } from "../../app/links/settingsDialogStore.ts";
import type { SettingsPageProps } from "../../app/links/settingsPages.ts";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { LabeledInput } from "../../app/ui/settings/LabeledInput.tsx";
import { PageFailure } from "../../app/ui/settings/PageFailure.tsx";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { SettingsToast } from "../../app/ui/settings/SettingsToast.tsx";
import { isTooLong } from "../../app/values/isTooLong.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { SavedMeanwhile } from "../../model/unsent/SavedMeanwhile.tsx";
import { translate } from "../../text/translate.ts";
import { OwnId } from "./OwnId.tsx";
import { OwnPhoto } from "./photo/OwnPhoto.tsx";
import { ProfileMenu } from "./ProfileMenu.tsx";
import { useNameDraft } from "./useNameDraft.ts";

/**
 * Checked with `isTooLong` before saving, and given to the input as its limit only once the name
 * was changed.
 */
const NAME_MAX_LENGTH = 64;

/** The user's own name, photo and ID. */
export function ProfilePage(props: SettingsPageProps) {
  const userId = useSessionStore((state) => state.userId) ?? "";
  const { loading, error, load } = useProfileStore();
  // The editor is a component of its own so that its hooks start only when the profile is there.
  // If loading or an error sets in later, it unmounts and its toast and parked way out go with it.
  if (!loading && !error) return <ProfileEditor userId={userId} {...props} />;
  return (
    <>
      <PanelHeader title={translate("settings.profile.title")} onBack={props.onBack} onClose={props.onClose} />
      {error ? (
        <PageFailure text={translate("settings.home.profileLoadFailed")} onRetry={() => void load(userId)} />
      ) : (
        <PageSpinner />
      )}
    </>
  );
}

function ProfileEditor({ userId, onBack, onClose, onOpen }: SettingsPageProps & { userId: string }) {
  const [toast, setToast] = useState("");
  const name = useNameDraft(setToast);
  // The way that the user wanted to go when the unsaved name held them up. While it is set, the
  // confirm dialog is open.
  const [wayOut, setWayOut] = useState<() => void>();

  // A name that is too long, or a draft with `other` set, can't be saved yet. The draft can still
  // be edited, reset or discarded.
  const mustWait = isTooLong(name.draft.text, NAME_MAX_LENGTH) || name.draft.other !== undefined;
  // The way is wrapped in a function because React would call a bare function given to a state
  // setter, and so leave at once instead of storing it.
  const leave = (way: () => void) => (name.dirty ? setWayOut(() => way) : way());
  // Stays undefined without `onBack`, so the hook below is then switched off too. With a clean
  // name it is off as well, since there is nothing to ask about.
  const back = onBack && (() => leave(onBack));
  useCloseOnBack(name.dirty && Boolean(back), () => back?.());
  // Before it shows: a kept name is there from the first moment, and so may be the press of a key.
  useLayoutEffect(() => {
    if (!name.dirty) return undefined;
    // Lets code outside this component park its way out here, in the same state that `leave` uses.
    useSettingsDialogStore.setState({ askFirst: (way) => setWayOut(() => way) });
    // Runs when the name is clean again or the editor unmounts. Otherwise the store would go on
    // asking an editor that has nothing to lose or is gone.
    return () => useSettingsDialogStore.setState({ askFirst: undefined });
  }, [name.dirty]);

  const keepEditing = () => setWayOut(undefined);
  // `wayOut` still holds the function of this render after the state is cleared, so the last line
  // can call it. The draft is reset first, so the unsaved name is dropped before the page is left.
  function discard(): void {
    name.reset();
    setWayOut(undefined);
    wayOut?.();
  }
  // Serves the button in the header and the form. Enter in the input submits the form without
  // touching that button, so its disabled state is no protection and `mustWait` is checked again.
  // Without `preventDefault` the browser would submit the form itself and reload the page.
  function save(event: FormEvent): void {
    event.preventDefault();
    if (!mustWait) void name.save();
  }

  // Cancel appears only where there is no way back in the header, and resets the draft without
  // asking. The menu's pages go through `leave` like the other exits.
  const actions = (
    <span className="mr-1 flex items-center gap-1">
      {name.dirty && !onBack && (
        <ActionButton disabled={name.saving} onClick={name.reset}>
          {translate("settings.cancel")}
        </ActionButton>
      )}
      <ActionButton
        tone={name.dirty ? "primary" : "secondary"}
        disabled={!name.dirty || mustWait || name.saving}
        onClick={save}
      >
        {translate(name.saving ? "settings.profile.saving" : "settings.profile.save")}
      </ActionButton>
      {onOpen && <ProfileMenu onOpen={(page) => leave(() => onOpen(page))} />}
    </span>
  );
  return (
    <>
      <PanelHeader
        title={translate("settings.profile.title")}
        onBack={back}
        onClose={onClose && (() => leave(onClose))}
        trailing={actions}
      />
      <div className="page page-stack">
        <OwnPhoto userId={userId} tell={setToast} />
        <form onSubmit={save}>
          <LabeledInput
            id="profile-name"
            label={translate("settings.profile.displayName")}
            value={name.draft.text}
            onChange={name.draft.write}
            max={name.dirty ? NAME_MAX_LENGTH : undefined}
            autoComplete="name"
          />
          <div className="not-empty:mt-3">
            <SavedMeanwhile draft={name.draft} />
          </div>
        </form>
        <OwnId userId={userId} tell={setToast} />
      </div>
      <SettingsToast message={toast} onClose={() => setToast("")} />
      <ConfirmDialog
        open={Boolean(wayOut)}
        onClose={keepEditing}
        title={translate("settings.profile.discard.title")}
        actions={
          <>
            <ActionButton onClick={keepEditing}>{translate("settings.profile.discard.keepEditing")}</ActionButton>
            <ActionButton tone="danger" onClick={discard}>
              {translate("settings.profile.discard.confirm")}
            </ActionButton>
          </>
        }
      >
        {translate("settings.profile.discard.body")}
      </ConfirmDialog>
    </>
  );
}
