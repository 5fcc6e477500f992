/*
 * Walks the user through letting another device sign in: show a code, ask whether the device that
 * claimed it is theirs, then confirm. The step comes from useSigninOffer, and the page only draws
 * it and sends back the answer. All ways back to the device list go through onDone: the header,
 * the final button and a refusal, which the hook reports by calling it.
 */
import { Check, Clock, MonitorSmartphone } from "lucide-react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { SettingsHero } from "../../app/ui/settings/SettingsHero.tsx";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { translate } from "../../text/translate.ts";
import { OfferCode } from "./OfferCode.tsx";
import { useSigninOffer } from "./useSigninOffer.ts";

interface NewDevicePageProps {
  /**
   * Handed on to the header as it is; unlike onDone, it is not called by the sign-in steps.
   */
  onClose?: () => void;
  /** Back to the devices, of which there may be one more by now. */
  onDone(): void;
}

/** Lets a new device in without a password. */
export function NewDevicePage({ onClose, onDone }: NewDevicePageProps) {
  // While an answer is on its way, answering disables both buttons, so that allowing and refusing
  // cannot be sent together. If sending fails, the step stays "asking" with the error above it,
  // and the user can answer again.
  const { state, error, answering, answer, renew } = useSigninOffer(onDone);
  // An empty display name falls back to the translated word as well, since || treats "" like a
  // missing one.
  const name = useProfileStore((profile) => profile.displayName) || translate("auth.approve.you");
  useCloseOnBack(true, onDone);
  // During "making" the code area is already there, with a spinner in place of the code. If making
  // the offer fails, that area goes and the error stands alone, so no spinner suggests that a code
  // is still coming.
  return (
    <>
      <PanelHeader title={translate("settings.newDevice.title")} onBack={onDone} onClose={onClose} />
      <div className="page page-stack">
        {error && <AlertText>{error}</AlertText>}
        {(state.step === "showing" || (state.step === "making" && !error)) && (
          <OfferCode offer={state.step === "showing" ? state.offer : undefined} />
        )}
        {state.step === "asking" && (
          <>
            <SettingsHero
              icon={MonitorSmartphone}
              title={
                <span className="line-clamp-3 wrap-anywhere">
                  {translate("settings.newDevice.confirmTitle", { device: state.deviceName })}
                </span>
              }
              description={translate("settings.newDevice.confirmBody", { name })}
            />
            <SettingsButton disabled={answering} onClick={() => void answer(state.offer, true)}>
              {translate("settings.newDevice.allow")}
            </SettingsButton>
            <button
              type="button"
              className="text-button"
              disabled={answering}
              onClick={() => void answer(state.offer, false)}
            >
              {translate("auth.approve.notMe")}
            </button>
          </>
        )}
        {state.step === "allowed" && (
          <>
            <SettingsHero icon={Check} tone="ok" title={translate("settings.newDevice.allowed")} />
            <SettingsButton onClick={onDone}>{translate("settings.newDevice.done")}</SettingsButton>
          </>
        )}
        {state.step === "expired" && (
          <>
            <SettingsHero icon={Clock} tone="warn" title={translate("settings.newDevice.expired")} />
            <SettingsButton onClick={renew}>{translate("settings.newDevice.newCode")}</SettingsButton>
          </>
        )}
      </div>
    </>
  );
}
