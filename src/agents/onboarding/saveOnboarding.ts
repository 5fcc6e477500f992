import type { MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { getClient } from "../../app/client/clientState.ts";
import { fetchAccountData } from "../../app/client/fetchAccountData.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import {
  mergeOnboardingContent,
  ONBOARDING_EVENT_TYPE,
  type OnboardingContent,
  parseOnboardingContent,
  type Tip,
} from "./onboardingContent.ts";
import { useOnboardingStore } from "./onboardingStore.ts";

let onboardingSaveChain: Promise<void> = Promise.resolve();

/** The tour has been finished, or skipped. */
export function endTour(): void {
  const { content, setStep } = useOnboardingStore.getState();
  setStep(undefined);
  if (content.tour !== "done") void saveOnboarding({ ...content, tour: "done" });
}

export function markTipSeen(tip: Tip): void {
  const { content } = useOnboardingStore.getState();
  if (!content.tips[tip]) void saveOnboarding({ ...content, tips: { ...content.tips, [tip]: true } });
}

/** Brings the tour and all tips back, on every device of the user. */
export function restartTour(): void {
  const { content, setStep } = useOnboardingStore.getState();
  // Later than any restart before it, also one by a device whose clock is ahead.
  const round = Math.max(Date.now(), (content.round ?? 0) + 1);
  void saveOnboarding({ newcomer: true, tips: {}, round }, true);
  setStep("welcome");
}

/** Shows the content at once, then saves it behind the earlier saves. By force it takes the place of all that was known. */
export function saveOnboarding(content: OnboardingContent, force = false): Promise<void> {
  useOnboardingStore.getState().replace(content);
  const client = getClient();
  if (!client) return Promise.resolve();
  const kept = force ? undefined : readKeptData("onboarding", client.getUserId());
  writeKeptData(
    "onboarding",
    client.getUserId(),
    kept ? mergeOnboardingContent(content, parseOnboardingContent(kept)) : content,
  );
  onboardingSaveChain = onboardingSaveChain
    .then(() => writeToAccount(client, content, force))
    // The device keeps it; the next save, or the next start, brings it to the account.
    .catch((error: unknown) => console.warn("[Onboarding] Couldn't save:", error));
  return onboardingSaveChain;
}

async function writeToAccount(client: MatrixClient, content: OnboardingContent, force: boolean): Promise<void> {
  await waitForInitialSync(client);
  const known = force ? undefined : await fetchAccountData(client, ONBOARDING_EVENT_TYPE);
  const merged = known ? mergeOnboardingContent(content, parseOnboardingContent(known)) : content;
  const { content: shown, replace } = useOnboardingStore.getState();
  // What the user did since this save was asked for has a save of its own behind this one, and stays on the screen.
  if (getClient() === client) replace(mergeOnboardingContent(shown, merged));
  await changeAccountData(client, ONBOARDING_EVENT_TYPE, () => merged);
}
