import { useEffect, useEffectEvent, useRef, useState } from "react";
import { Link, useLocation, useNavigate } from "react-router";
import { AuthLayout } from "../app/ui/auth/AuthLayout.tsx";
import { isRecord } from "../app/values/isRecord.ts";
import { translate } from "../text/translate.ts";
import { AskByNameForm } from "./otherDevice/AskByNameForm.tsx";
import { ClaimCodeForm } from "./otherDevice/ClaimCodeForm.tsx";
import { usePhoneSignin } from "./otherDevice/usePhoneSignin.ts";
import { WaitingStep } from "./otherDevice/WaitingStep.tsx";

/** Signs in with the help of a device that is already signed in. */
export function PhoneSigninPage() {
  const signin = usePhoneSignin();
  const { step } = signin;
  const [code, setCode] = useState("");
  const [user, setUser] = useState("");
  useGivenClaim((link) => void signin.claimByLink(link));

  const footer = step.kind !== "signing-in" && <Link to="/login">{translate("auth.backToSignIn")}</Link>;
  return (
    <AuthLayout testId="phone-signin-page" footer={footer}>
      {step.kind === "start" && <ClaimCodeForm signin={signin} code={code} onChange={setCode} />}
      {step.kind === "ask" && <AskByNameForm signin={signin} user={user} onChange={setUser} />}
      {step.kind !== "start" && step.kind !== "ask" && <WaitingStep signin={signin} step={step} />}
    </AuthLayout>
  );
}

/** A claim link that was opened outside the app. Each is claimed once, however often this view draws or the page reloads. */
function useGivenClaim(claim: (link: string) => void): void {
  const navigate = useNavigate();
  const state: unknown = useLocation().state;
  const given = isRecord(state) && typeof state.claim === "string" ? state.claim : undefined;
  const taken = useRef<string>(undefined);
  const take = useEffectEvent(claim);
  useEffect(() => {
    if (given === taken.current) return;
    taken.current = given;
    if (!given) return;
    void navigate("/login/phone", { replace: true });
    take(given);
  }, [given, navigate]);
}
