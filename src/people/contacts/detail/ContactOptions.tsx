/*
 * Opens a sheet of options from one button, and from there the steps to block, remove or report
 * somebody. A single `step` from useContactActions says what is open, so no two of these stand
 * open together, and choosing a row that sets a new step closes the options. The actions
 * themselves belong to that hook, while this component picks the texts and shows the hook's
 * `toast` in the place that fits the step.
 */
import { Ban, Ellipsis, Flag, UserRoundMinus } from "lucide-react";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { Overlay } from "../../../app/ui/Overlay.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { CardGroup, SettingsRow } from "../../../app/ui/settings/SettingsRow.tsx";
import { SettingsToast } from "../../../app/ui/settings/SettingsToast.tsx";
import type { ContactEntry } from "../../../model/people/contactEntry.ts";
import { useContactsStore } from "../../../model/people/contactsStore.ts";
import { useIsUserIgnored } from "../../../model/people/ignoredUsers.ts";
import { displayNameOrShortId } from "../../../model/people/shortUserId.ts";
import { ConfirmParting } from "../../../rooms/settings/ConfirmParting.tsx";
import { ReportSheet } from "../../../rooms/settings/report/ReportSheet.tsx";
import { translate } from "../../../text/translate.ts";
import { useContactActions } from "./useContactActions.ts";

interface ContactOptionsProps {
  profile: ContactEntry;
  roomId?: string;
  onLeave?(): void;
}

/** The button in a profile's head, and all that opens from it. */
export function ContactOptions({ profile: { userId, displayName }, ...place }: ContactOptionsProps) {
  const name = displayNameOrShortId(displayName, userId);
  // Decides whether the row for removing is there at all.
  const isContact = useContactsStore((state) => state.contacts.has(userId));
  // Turns the block row around, and also leaves the report sheet without its offer to block as
  // well, as there is nothing left to block.
  const blocked = useIsUserIgnored(userId);
  // The group's ID and onLeave go through `place` unread; they matter only to the hook.
  const { step, setStep, toast, clearToast, setBlocked, report, remove } = useContactActions({
    userId,
    name,
    ...place,
  });
  // Leaves the toast alone, so a message can outlast the sheet it came from.
  const close = () => setStep(undefined);
  // Blocking asks first, and unblocking doesn't.
  function toggleBlock(): void {
    // The block dialog shows the toast as its own failure, so an older message has to go before
    // the dialog opens.
    clearToast();
    // `blocked` is the state before the press. If it is true, the options close and the block is
    // lifted at once; if it is false, the dialog opens and nothing is sent until the user
    // confirms.
    setStep(blocked ? undefined : "block");
    if (blocked) void setBlocked(false);
  }

  const title = translate("contacts.detail.moreOptions");
  // Used for the row and for the sheet it opens, so both carry the same words.
  const reportTitle = translate("contacts.detail.report", { name });
  const blockLabel = translate(blocked ? "contacts.detail.unblock" : "contacts.detail.block", { name });
  return (
    <>
      <IconButton icon={Ellipsis} label={title} className="push" onClick={() => setStep("options")} />
      <Overlay open={step === "options"} onClose={close} title={title}>
        <div className="stacked p-4">
          <CardGroup>
            <SettingsRow icon={Ban} label={blockLabel} chevron={false} onClick={toggleBlock} />
            <SettingsRow icon={Flag} label={reportTitle} chevron={false} onClick={() => setStep("report")} />
            {isContact && (
              <button type="button" className="settings-row text-danger" onClick={() => setStep("remove")}>
                <UserRoundMinus className="icon text-danger" aria-hidden />
                {translate("contacts.detail.removeContact")}
              </button>
            )}
          </CardGroup>
          <SettingsButton tone="secondary" onClick={close}>
            {translate("contacts.detail.cancel")}
          </SettingsButton>
        </div>
      </Overlay>
      {step === "block" && (
        <ConfirmParting
          title={translate("contacts.detail.blockTitle", { name })}
          body={translate("contacts.detail.blockBody")}
          label={translate("contacts.detail.blockConfirm")}
          failure={toast}
          onConfirm={() => setBlocked(true)}
          onClose={() => {
            // While the block step is open, its failure stands in the dialog and the toast is held
            // back. Without clearing it here, the same message would come up again as a toast once
            // the step is gone.
            clearToast();
            close();
          }}
        />
      )}
      {step === "remove" && (
        <ConfirmParting
          title={translate("contacts.detail.removeTitle", { name })}
          body={translate("contacts.detail.removeBody")}
          label={translate("contacts.detail.remove")}
          onConfirm={remove}
          onClose={close}
        />
      )}
      {step === "report" && (
        <ReportSheet
          title={reportTitle}
          about="person"
          blockLabel={blocked ? undefined : translate("contacts.detail.alsoBlock", { name })}
          onClose={close}
          onReport={report}
        />
      )}
      {step !== "block" && <SettingsToast message={toast} onClose={clearToast} />}
    </>
  );
}
