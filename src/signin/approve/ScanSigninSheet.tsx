import { type ComponentProps, useEffect, useReducer, useState } from "react";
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
import { useHasBeenRead } from "../../app/waiting/useHasBeenRead.ts";
import { deviceNameFromDisplayName } from "../../model/devices/deviceNames.ts";
import { translate } from "../../text/translate.ts";
import { openPhoneSigninFollowOn } from "../otherDevice/phoneSigninMarks.ts";
import { answerScanSignin, lookUpSigninRequest } from "./approvalService.ts";

/** Asks to let the device sign in whose code this phone has scanned. The code's values are in the page's address. */
export function ScanSigninSheet() {
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const requestId = query.get("r") ?? "";
  const scan = query.get("s") ?? "";
  const clientReady = useSessionStore((state) => state.clientReady);
  const [device, setDevice] = useState("");
  const [error, setError] = useState("");
  const [sending, setSending] = useState<"allow" | "deny">();
  const [timesInFront, comeToFront] = useReducer((times: number) => times + 1, 0);
  useSheetOpenMark("scan-signin", true);

  useEffect(() => {
    window.addEventListener("focus", comeToFront);
    return () => window.removeEventListener("focus", comeToFront);
  }, []);

  useEffect(() => {
    const client = getClient();
    if (!client || !clientReady) return undefined;
    let shown = true;
    lookUpSigninRequest(client, requestId, scan).then(
      (name) => shown && setDevice(deviceNameFromDisplayName(name)),
      (failure: unknown) => shown && setError(serverErrorText(failure, translate("auth.scan.codeFailed"))),
    );
    return () => {
      shown = false;
    };
  }, [clientReady, requestId, scan]);

  const close = () => void navigate("/chats", { replace: true });

  async function answer(choice: "allow" | "deny") {
    const client = getClient();
    if (!client) return;
    setSending(choice);
    setError("");
    try {
      await answerScanSignin(client, requestId, scan, choice === "allow");
      if (choice === "allow") openPhoneSigninFollowOn();
      close();
    } catch (failure) {
      setError(serverErrorText(failure, translate("auth.scan.failed")));
    }
    setSending(undefined);
  }

  return (
    <Overlay open onClose={close} title={translate("auth.approve.title")}>
      <div className="dialog" data-testid="scan-signin-sheet">
        <h2>{device ? translate("auth.scan.signInOn", { device }) : translate("auth.approve.title")}</h2>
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
              <AllowButton
                key={timesInFront}
                busy={sending === "allow"}
                disabled={!device || Boolean(sending)}
                onClick={() => void answer("allow")}
              >
                {translate("auth.login.title")}
              </AllowButton>
            </>
          )}
        </DialogActions>
      </div>
    </Overlay>
  );
}

/**
 * Any link may lead here, also from a page that then puts a window of its own before this one, and takes it away under a
 * double click.
 */
function AllowButton({ disabled, onClick, ...rest }: ComponentProps<typeof ActionButton>) {
  const hasBeenRead = useHasBeenRead(!disabled);
  return (
    <ActionButton
      {...rest}
      tone="primary"
      disabled={disabled}
      aria-disabled={!hasBeenRead}
      onClick={hasBeenRead ? onClick : undefined}
    />
  );
}
