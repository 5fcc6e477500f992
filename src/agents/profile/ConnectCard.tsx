/*
 * Shows the setup instructions for an agent, with a tip that points at the button for copying
 * them. useCopyInstructions supplies the text, the copied flag and the copy action, and
 * SetupCommandBox receives all three.
 */
import { SectionCaption } from "../../app/ui/settings/SettingsRow.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import { SetupCommandBox } from "../connect/SetupCommandBox.tsx";
import { useCopyInstructions } from "../connect/useCopyInstructions.ts";
import { OnboardingTip } from "../onboarding/OnboardingTip.tsx";
import { ConnectWaiting } from "./AgentStateLine.tsx";

/**
 * Kept outside the component so that each render passes the same object. It draws the b tag of the
 * tip's text in bold.
 */
const BOLD = { b: <b /> };

/** How an agent that runs nowhere yet is signed in. */
export function ConnectCard({ agentId }: { agentId: string }) {
  // In a wide window AgentStateLine has the waiting line, so here it is drawn on phones only.
  const phone = useIsMobileLayout();
  const { instructions, copied, copyInstructions } = useCopyInstructions(agentId);
  return (
    <>
      <SectionCaption className="mx-0">{translate("agents.agent.connectIt")}</SectionCaption>
      <section className="connect-card" data-testid="card-sign-in">
        <p className="hint">{translate("agents.agent.connectHint")}</p>
        <SetupCommandBox command={instructions} copied={copied} onCopy={() => void copyInstructions()} />
        {phone && <ConnectWaiting />}
      </section>
      <OnboardingTip id="copy" target='[data-testid="button-copy-setup-command"]'>
        <RichText textKey="agents.agent.copyTip" tags={BOLD} />
      </OnboardingTip>
    </>
  );
}
