/*
 * Draws the one setup step that the setup store names, with the reset dialog mounted beside each
 * of them. Mounting the screen starts runSetup; from then on a change of the store's step swaps
 * the component.
 */
import { type ReactNode, useEffect } from "react";
import { AuthLayout } from "../app/ui/auth/AuthLayout.tsx";
import { ApprovalStep } from "./setup/ApprovalStep.tsx";
import { CreateStep } from "./setup/CreateStep.tsx";
import { ForgotStep } from "./setup/ForgotStep.tsx";
import { ReadyStep } from "./setup/ReadyStep.tsx";
import { RecoveryKeyStep } from "./setup/RecoveryKeyStep.tsx";
import { ResetDialog } from "./setup/ResetDialog.tsx";
import { RestoreStep } from "./setup/RestoreStep.tsx";
import { runSetup } from "./setup/runSetup.ts";
import { type SetupStep, useSetupStore } from "./setup/setupStore.ts";
import { WaitingStep } from "./setup/WaitingStep.tsx";

const STEPS: Record<SetupStep, () => ReactNode> = {
  checking: WaitingStep,
  auto: WaitingStep,
  restore: RestoreStep,
  approval: ApprovalStep,
  forgot: ForgotStep,
  create: CreateStep,
  "recovery-key": RecoveryKeyStep,
  ready: ReadyStep,
};

/** What every fresh sign-in passes through: gives this device access to the account's encrypted history. */
export function SecureSessionSetupScreen() {
  const step = useSetupStore((state) => state.step);
  // The empty list keeps a change of step from starting the setup again.
  useEffect(() => runSetup(), []);
  // The step is also the key, so going from "checking" to "auto" mounts WaitingStep anew although
  // both use it.
  const Step = STEPS[step];
  return (
    <AuthLayout testId="secure-session-setup">
      <Step key={step} />
      <ResetDialog />
    </AuthLayout>
  );
}
