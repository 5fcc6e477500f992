import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { useOnboardingStore } from "./onboardingStore.ts";

const useTourSteps = lazyModule(() => import("./TourSteps.tsx"));

/** A newcomer's way through the app. Most starts show none, so its script comes with the first step. */
export function OnboardingTour() {
  return useOnboardingStore((state) => state.step !== undefined) && <LoadedTour />;
}

function LoadedTour() {
  // Without its script there is no tour, and tips needn't wait for one. The next start offers it again.
  const { loaded } = useTourSteps(() => useOnboardingStore.getState().setStep(undefined));
  return loaded && <loaded.TourSteps />;
}
