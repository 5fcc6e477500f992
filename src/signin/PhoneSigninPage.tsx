/*
 * Leads through signing in with another device, one step at a time. `usePhoneSignin` holds the
 * step and does the work, while this page picks the form for it. A claim link handed over in the
 * router's state comes first and is asked about before anything is claimed.
 */
import { useState } from "react";
import { Link, useLocation, useNavigate } from "react-router";
import { AuthLayout } from "../app/ui/auth/AuthLayout.tsx";
import { isRecord } from "../app/values/isRecord.ts";
import { translate } from "../text/translate.ts";
import { AskByNameForm } from "./otherDevice/AskByNameForm.tsx";
import { ClaimCodeForm } from "./otherDevice/ClaimCodeForm.tsx";
import { ClaimLinkQuestion } from "./otherDevice/ClaimLinkQuestion.tsx";
import { usePhoneSignin } from "./otherDevice/usePhoneSignin.ts";
import { WaitingStep } from "./otherDevice/WaitingStep.tsx";

/** Signs in with the help of a device that is already signed in. */
export function PhoneSigninPage() {
  const signin = usePhoneSignin();
  const { step } = signin;
  // Both inputs are kept here and not in their forms, so they survive a change of step.
  const [code, setCode] = useState("");
  const [user, setUser] = useState("");
  const navigate = useNavigate();
  const givenClaim = useGivenClaim();

  function claimGiven(link: string) {
    // Each is claimed once, however often the page loads.
    void navigate("/login/phone", { replace: true });
    // The navigation above drops the link from the history state, which would outlast a reload;
    // `currentStep` then follows `step` again.
    void signin.claimByLink(link);
  }

  function currentStep() {
    if (givenClaim) {
      return <ClaimLinkQuestion key={givenClaim} busy={signin.busy} onContinue={() => claimGiven(givenClaim)} />;
    }
    if (step.kind === "start") return <ClaimCodeForm signin={signin} code={code} onChange={setCode} />;
    if (step.kind === "ask") return <AskByNameForm signin={signin} user={user} onChange={setUser} />;
    return <WaitingStep signin={signin} step={step} />;
  }

  const footer = step.kind !== "signing-in" && <Link to="/login">{translate("auth.backToSignIn")}</Link>;
  return (
    <AuthLayout testId="phone-signin-page" footer={footer}>
      {currentStep()}
    </AuthLayout>
  );
}

/** A claim link that was opened outside the app. */
function useGivenClaim(): string | undefined {
  // History state can hold anything, so its shape is checked before use.
  const state: unknown = useLocation().state;
  return isRecord(state) && typeof state.claim === "string" ? state.claim : undefined;
}
