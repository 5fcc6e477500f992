import { create } from "zustand";
import type { OnboardingContent, Tip } from "./onboardingContent.ts";

type TourStep = "welcome" | "agents" | "new-agent" | "no-tool";

interface OnboardingState {
  content: OnboardingContent;
  /** Nothing while no tour is shown. */
  step: TourStep | undefined;
  setStep(step: TourStep | undefined): void;
  replace(content: OnboardingContent): void;
}

export const useOnboardingStore = create<OnboardingState>()((set) => ({
  content: { tips: {} },
  step: undefined,
  setStep: (step) => set({ step }),
  replace: (content) => set({ content }),
}));

/** Only newcomers see tips, and never during the tour. */
export function useTipVisible(tip: Tip): boolean {
  return useOnboardingStore(({ content, step }) => !step && content.newcomer === true && !content.tips[tip]);
}
