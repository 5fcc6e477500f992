import { isRecord } from "../../app/values/isRecord.ts";
import { withoutEmptyFields } from "../../app/values/withoutEmptyFields.ts";

export const ONBOARDING_EVENT_TYPE = "com.wyndlark.onboarding";

const TIPS = ["name", "copy", "number"] as const;
export type Tip = (typeof TIPS)[number];

/** What the user's account remembers of their first steps. */
export interface OnboardingContent {
  /** The user gets the tour and the tips. */
  newcomer?: boolean;
  tour?: "done";
  /** The tips that the user has seen. */
  tips: { [tip in Tip]?: true };
  /** When the tour was last restarted. */
  round?: number;
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [ONBOARDING_EVENT_TYPE]: OnboardingContent;
  }
}

export function parseOnboardingContent(raw: unknown): OnboardingContent {
  if (!isRecord(raw)) return { tips: {} };
  const { newcomer, tour, tips, round } = raw;
  return withoutEmptyFields({
    newcomer: typeof newcomer === "boolean" ? newcomer : undefined,
    tour: tour === "done" ? tour : undefined,
    tips: Object.fromEntries(TIPS.filter((tip) => isRecord(tips) && tips[tip] === true).map((tip) => [tip, true])),
    round: typeof round === "number" ? round : undefined,
  });
}

/** Two devices' knowledge as one. A restart of the tour outranks whatever came before it. */
export function mergeOnboardingContent(a: OnboardingContent, b: OnboardingContent): OnboardingContent {
  const [roundA, roundB] = [a.round ?? 0, b.round ?? 0];
  if (roundA !== roundB) return roundA > roundB ? a : b;
  return parseOnboardingContent({
    newcomer: a.newcomer ?? b.newcomer,
    tour: a.tour ?? b.tour,
    tips: { ...b.tips, ...a.tips },
    round: roundA || undefined,
  });
}

/** Whether both say the same; each as it comes from the two functions above. */
export function sameOnboarding(a: OnboardingContent, b: OnboardingContent): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
