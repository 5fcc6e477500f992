/*
 * Takes a request's ID and scan value from the address, asks the server which device they belong
 * to, and sends the user's decision. The lookup waits for the client to be ready, and the name it
 * finds is what enables allowing. A failed lookup and a failed answer share one error state, which
 * replaces both buttons with a close button. Closing leads to the chats, whatever the outcome.
 */
import { useEffect, useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { getClient } from "../../app/client/clientState.ts";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { WaitingLine } from "../../app/ui/auth/WaitingLine.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { useSheetOpenMark } from "../../app/ui/overlay/openSheets.ts";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { useHasBeenReadInFront } from "../../app/waiting/useHasBeenRead.ts";
import { deviceNameFromDisplayName } from "../../model/devices/deviceNames.ts";
import { translate } from "../../text/translate.ts";
import { closePhoneSigninFollowOn } from "../otherDevice/phoneSigninMarks.ts";
import { answerScanSignin, lookUpSigninRequest } from "./approvalService.ts";

/**
 * Asks to let the device sign in whose code the phone's camera has read. That opens the phone app by a link, as any page
 * can: hence the warning, and whether that device may read the chats is asked on its own.
 */
export function ScanSigninSheet() {
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const requestId = query.get("r") ?? "";
  const scan = query.get("s") ?? "";
  const clientReady = useSessionStore((state) => state.clientReady);
  const [device, setDevice] = useState("");
  const [error, setError] = useState("");
  const [sending, setSending] = useState<"allow" | "deny">();
  // Gets `true` only once the device has a name, because until then the heading doesn't say what
  // would be allowed.
  const hasBeenRead = useHasBeenReadInFront(Boolean(device));
  // Constantly true: the sheet is open for as long as this component is mounted.
  useSheetOpenMark("scan-signin", true);

  useEffect(() => {
    const client = getClient();
    // Becoming ready runs the effect again, as `clientReady` is among its dependencies.
    if (!client || !clientReady) return undefined;
    // Cleared when the address changes or the sheet goes. Without it, a slow reply for an earlier
    // code could put the wrong device's name over the current request.
    let shown = true;
    lookUpSigninRequest(client, requestId, scan).then(
      (name) => shown && setDevice(deviceNameFromDisplayName(name)),
      (failure: unknown) => shown && setError(serverErrorText(failure, translate("auth.scan.codeFailed"))),
    );
    return () => {
      shown = false;
    };
  }, [clientReady, requestId, scan]);

  // `replace` drops the scanned link from the history, so Back doesn't open the sheet again.
  const close = () => void navigate("/chats", { replace: true });

  // A denial may come before the lookup has ended, since only allowing needs the device's name.
  async function answer(choice: "allow" | "deny") {
    const client = getClient();
    if (!client) return;
    // Disables both buttons, while its value picks the one that shows as busy.
    setSending(choice);
    setError("");
    try {
      // The scan value goes along with the ID here, where the answer to a phone request carries a
      // number.
      await answerScanSignin(client, requestId, scan, choice === "allow");
      // Only after the server has accepted, and not for a denial, which leaves the follow-on as it
      // is.
      if (choice === "allow") closePhoneSigninFollowOn();
      close();
    } catch (failure) {
      // Nothing navigates on this path, so the user sees the reason before closing.
      setError(serverErrorText(failure, translate("auth.scan.failed")));
    }
    setSending(undefined);
  }

  return (
    <Overlay open onClose={close} title={translate("auth.approve.title")}>
      <div className="dialog" data-testid="scan-signin-sheet">
        <h2>{device ? translate("auth.scan.signInOn", { device }) : translate("auth.approve.title")}</h2>
        {!error && <p className="words">{translate("auth.scan.warning")}</p>}
        <div className="grid pt-4 empty:hidden">
          {!device && !error && <WaitingLine>{translate("auth.scan.checking")}</WaitingLine>}
          {error && <AuthAlert>{error}</AuthAlert>}
        </div>
        <DialogActions>
          {error ? (
            <ActionButton onClick={close}>{translate("auth.close")}</ActionButton>
          ) : (
            <>
              <ActionButton busy={sending === "deny"} disabled={Boolean(sending)} onClick={() => void answer("deny")}>
                {translate("auth.approve.notMe")}
              </ActionButton>
              <ActionButton
                tone="primary"
                busy={sending === "allow"}
                disabled={!device || Boolean(sending)}
                aria-disabled={!hasBeenRead}
                onClick={() => hasBeenRead && void answer("allow")}
              >
                {translate("auth.login.title")}
              </ActionButton>
            </>
          )}
        </DialogActions>
      </div>
    </Overlay>
  );
}
