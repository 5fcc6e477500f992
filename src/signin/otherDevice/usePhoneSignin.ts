/*
 * Runs the sign-in by another device as a small state machine: a request moves `step` to one that
 * holds a ticket, and useSigninAnswer polls with that ticket. Its answer reaches onAnswer, which
 * either logs in with the token or goes back to an earlier step with a reason. Requests and the
 * final login each take a turn from `attempts`, and after waiting they check that it is still the
 * latest before they touch the state.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { deviceDisplayName } from "../../app/session/signIn/deviceName.ts";
import { loginWithToken } from "../../app/session/signIn/login.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { translate } from "../../text/translate.ts";
import { beginSignin, completeSignin } from "../completeSignin.ts";
import { classifyLoginError } from "../login/loginErrors.ts";
import { markPhoneSignin } from "./phoneSigninMarks.ts";
import {
  claimSigninByCode,
  claimSigninByLink,
  type NumberTicket,
  requestPhoneSignin,
  requestScanSignin,
  type ScanTicket,
  type SigninTicket,
  type SigninWaitResult,
} from "./signinService.ts";
import { useSigninAnswer } from "./useSigninAnswer.ts";

/** What the page shows. A step with a ticket waits for the other device's answer. */
export type PhoneSigninStep =
  | { kind: "start" | "ask" | "camera" | "signing-in" }
  | { kind: "number"; asked: NumberTicket }
  | { kind: "scan"; asked: ScanTicket }
  | { kind: "claimed"; asked: SigninTicket };

export type PhoneSignin = ReturnType<typeof usePhoneSignin>;

/** Getting a session with the approval of a device that already has one. */
export function usePhoneSignin() {
  const navigate = useNavigate();
  const attempts = useLatest();
  const [step, setStep] = useState<PhoneSigninStep>({ kind: "start" });
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");

  // Replacing the step drops its ticket, which stops the polling. An old error goes too, unless a
  // new one is given.
  function show(kind: "start" | "ask" | "camera", error = "") {
    setStep({ kind });
    setError(error);
  }

  /** Runs one request to the sign-in service. A failure stays on the screen that it was made from. */
  async function ask(request: () => Promise<PhoneSigninStep>) {
    const isLatest = attempts.begin();
    setBusy(true);
    setError("");
    try {
      const next = await request();
      if (isLatest()) setStep(next);
    } catch (failure) {
      if (isLatest()) setError(failure instanceof Error ? failure.message : String(failure));
    }
    // An outdated request must leave busy alone: by now it belongs to the newer one.
    if (isLatest()) setBusy(false);
  }

  async function askByName(typed: string) {
    const user = typed.trim();
    if (!user) return setError(translate("auth.phone.userRequired"));
    await ask(async () => ({ kind: "number", asked: await requestPhoneSignin(user, deviceDisplayName()) }));
  }

  async function askForScan() {
    await ask(async () => ({ kind: "scan", asked: await requestScanSignin(deviceDisplayName()) }));
  }

  async function claimByCode(typed: string) {
    // Chinese and Japanese keyboards may write digits as wide as their other signs.
    const code = typed.normalize("NFKC").replace(/\D/g, "");
    // "12-34 56" has become 123456 by now; any length but six stops here, without a request.
    if (code.length !== 6) return setError(translate("auth.other.codeRequired"));
    await ask(async () => ({ kind: "claimed", asked: await claimSigninByCode(code, deviceDisplayName()) }));
  }

  async function claimByLink(text: string) {
    // Leaves the camera step before asking, which unmounts the scanner; a failure then shows on
    // the start step.
    setStep({ kind: "start" });
    await ask(async () => ({ kind: "claimed", asked: await claimSigninByLink(text, deviceDisplayName()) }));
  }

  function onAnswer(answer: SigninWaitResult) {
    if (answer.status === "allowed") return void finish(answer.loginToken);
    // After claiming an offer, a refusal leads back to the start; after asking by name or by scan,
    // to the form for the name.
    const claimed = step.kind === "claimed";
    const refusal = translate(claimed ? "auth.other.denied" : "auth.phone.denied");
    show(claimed ? "start" : "ask", answer.status === "denied" ? refusal : translate("auth.phone.expired"));
  }

  async function finish(loginToken: string) {
    // Takes a turn of its own, so a request still under way, such as one for a scan code, can't
    // replace the signing-in step.
    const isLatest = attempts.begin();
    const attempt = beginSignin(isLatest);
    setStep({ kind: "signing-in" });
    // That outdated request won't reset busy any more, so it is done here.
    setBusy(false);
    try {
      const credentials = await loginWithToken(HOMESERVER_BASE_URL, loginToken);
      const steps = { beforeSession: markPhoneSignin, navigate };
      completeSignin(attempt, { ...credentials, homeserver: HOMESERVER_BASE_URL }, steps);
    } catch (failure) {
      if (!isLatest()) return;
      const { kind, message } = classifyLoginError(failure);
      // Nobody typed a password here: a refusal means that the one-time token has lapsed.
      show("start", kind === "credentials" ? translate("auth.phone.expired") : message);
    }
  }

  // The polling effect depends on the ticket's identity. Kept in state, it is the same object at
  // each render, so rendering doesn't restart the wait.
  useSigninAnswer("asked" in step ? step.asked : undefined, onAnswer);
  return { step, busy, error, show, askByName, askForScan, claimByCode, claimByLink };
}
