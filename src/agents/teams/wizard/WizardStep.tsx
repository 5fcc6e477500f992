/*
 * Gives the wizard's steps their common page: title, optional hint, content, error, progress dots
 * and one main button. The button's description is split once and fed to two places, the frame's
 * phone foot and, on wider layouts, a row below the content. Dots and button therefore behave
 * alike in both.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { AgentsPageFrame } from "../../../app/ui/settings/AgentsPageFrame.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { PrimaryBusyButton } from "../../../app/ui/settings/PrimaryBusyButton.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../../text/translate.ts";

/**
 * Both the dots and the spoken total come from this list, so it has to match the step numbers that
 * the screens pass in.
 */
const STEPS = [1, 2, 3, 4, 5];

/** What every step gets from the wizard. */
export interface WizardFrame {
  onBack(): void;
  /** Why the last making or start failed; empty when it didn't. */
  error: string;
}

interface WizardStepProps extends WizardFrame {
  step: number;
  title: string;
  hint?: string;
  button: { label: string; onClick(): void; disabled?: boolean; busy?: boolean };
  children: ReactNode;
}

export function WizardStep({ step, title, hint, button, children, onBack, error }: WizardStepProps) {
  const phone = useIsMobileLayout();
  // The h2 has tabIndex -1, which lets code focus it without adding it to the tab order. The
  // effect runs once per mount, so it relies on each step being a component of its own that mounts
  // afresh.
  const heading = useRef<HTMLHeadingElement>(null);
  // The pressed button has gone with the step before: whoever can't see the page hears where they are now.
  useEffect(() => heading.current?.focus(), []);
  const dots = <TeamWizardStepDots step={step} />;
  // The label is taken out because SettingsButton wants it as children and PrimaryBusyButton as a
  // prop. What remains (onClick, disabled, busy) goes to both unchanged.
  const { label, ...press } = button;
  return (
    <AgentsPageFrame
      title={translate("agents.newTeam.title")}
      back={translate("agents.title")}
      onBack={onBack}
      phoneFoot={
        <>
          {dots}
          <SettingsButton {...press}>{label}</SettingsButton>
        </>
      }
    >
      <div className="page-stack">
        <div className="wizard-title">
          <h2 ref={heading} tabIndex={-1}>
            {title}
          </h2>
          {hint && <p>{hint}</p>}
        </div>
        {children}
        {error && <AlertText>{error}</AlertText>}
        {!phone && (
          <div className="mt-2 flex items-center justify-between">
            {dots}
            <PrimaryBusyButton label={label} {...press} />
          </div>
        )}
      </div>
    </AgentsPageFrame>
  );
}

/**
 * Read out as one image with one label, since the single dots carry no text. For step 3 the label
 * gets step 3 and total 5, and the third dot is marked as current.
 */
function TeamWizardStepDots({ step }: { step: number }) {
  return (
    <span className="step-dots" role="img" aria-label={translate("agents.newTeam.step", { step, total: STEPS.length })}>
      {STEPS.map((each) => (
        <span key={each} data-current={each === step} />
      ))}
    </span>
  );
}
