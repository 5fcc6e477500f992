/*
 * Picks the screen for a step of the sign-in: a number to tap, a code for the other device to
 * scan, a claimed offer, the camera, or the login itself. It holds no state: `step` decides what
 * is shown, and the buttons and the scanner call back into `signin`, which sets the next step. The
 * polling for an answer runs in usePhoneSignin, not here.
 */
import type { ReactNode } from "react";
import { WaitingLine } from "../../app/ui/auth/WaitingLine.tsx";
import { translate } from "../../text/translate.ts";
import { AuthTitle } from "../frame/AuthTitle.tsx";
import { QrCodeImage } from "./QrCodeImage.tsx";
import { QrScanner } from "./QrScanner.tsx";
import { ScanInsteadButton } from "./ScanInsteadButton.tsx";
import { buildSigninScanLink } from "./signinLinks.ts";
import type { PhoneSignin, PhoneSigninStep } from "./usePhoneSignin.ts";

interface WaitingStepProps {
  signin: PhoneSignin;
  step: Exclude<PhoneSigninStep, { kind: "start" | "ask" }>;
}

/** What to do on the other device, while this one waits for it. */
export function WaitingStep({ signin, step }: WaitingStepProps): ReactNode {
  // Going back to the start drops the step's ticket, which ends the polling for it; from the
  // camera step it unmounts the scanner, which frees the camera.
  const cancel = (
    <button type="button" className="text-button" onClick={() => signin.show("start")}>
      {translate("auth.cancel")}
    </button>
  );
  switch (step.kind) {
    case "number":
      return (
        <>
          <AuthTitle title={translate("auth.phone.tapNumber")} />
          <p className="py-4 text-center text-[64px]/[1.1] font-semibold tabular-nums" data-testid="text-signin-number">
            {step.asked.number}
          </p>
          <WaitingLine>{translate("auth.phone.waiting")}</WaitingLine>
          <ScanInsteadButton signin={signin} />
        </>
      );
    // The link carries the ticket's request id and scan value but not its secret, which this
    // device needs for polling.
    case "scan":
      return (
        <>
          <AuthTitle title={translate("auth.phone.scanTitle")} />
          <QrCodeImage
            value={buildSigninScanLink(step.asked)}
            label={translate("auth.phone.qrLabel")}
            testId="signin-scan-code"
          />
          <WaitingLine>{translate("auth.phone.waiting")}</WaitingLine>
        </>
      );
    case "claimed":
      return (
        <>
          <AuthTitle title={translate("auth.other.waitingTitle")} />
          <WaitingLine>{translate("auth.other.waiting")}</WaitingLine>
          {cancel}
        </>
      );
    // claimByLink leaves this step at once, so the scanner is gone while the service is asked.
    case "camera":
      return (
        <>
          <AuthTitle title={translate("auth.other.cameraTitle")} />
          <QrScanner
            onRead={(text) => void signin.claimByLink(text)}
            onFail={() => signin.show("start", translate("auth.other.noCamera"))}
          />
          {cancel}
        </>
      );
    case "signing-in":
      return <WaitingLine>{translate("auth.login.signingIn")}</WaitingLine>;
  }
}
