import type { ReactNode } from "react";
import { useSheetOpenMark } from "../../app/ui/overlay/openSheets.ts";
import { translate } from "../../text/translate.ts";
import type { Tip } from "./onboardingContent.ts";
import { useTipVisible } from "./onboardingStore.ts";
import { markTipSeen } from "./saveOnboarding.ts";
import { TourFooter } from "./TourFooter.tsx";
import { TourSpotlight } from "./TourSpotlight.tsx";

interface OnboardingTipProps {
  id: Tip;
  /** A selector of what the tip is about. */
  target: string;
  children: ReactNode;
  preferAbove?: boolean;
}

/** Tells a newcomer something about one element, once. */
export function OnboardingTip({ id, target, children, preferAbove }: OnboardingTipProps) {
  const visible = useTipVisible(id);
  // A tip gives way to any dialog. One that can wait would come just when the tour has led to this page.
  useSheetOpenMark("onboarding-tip", visible);
  if (!visible) return null;
  return (
    <TourSpotlight target={[target]} text={children} testId={`tip-${id}`} needsTarget preferAbove={preferAbove}>
      <TourFooter
        action={translate("auth.onboarding.gotIt")}
        onAction={() => markTipSeen(id)}
        actionTestId={`button-tip-${id}`}
      />
    </TourSpotlight>
  );
}
