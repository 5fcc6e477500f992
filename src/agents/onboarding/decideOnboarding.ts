import type { MatrixClient } from "matrix-js-sdk";
import { fetchAccountData } from "../../app/client/fetchAccountData.ts";
import { readKeptData } from "../../app/storage/keptUserData.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import {
  mergeOnboardingContent,
  ONBOARDING_EVENT_TYPE,
  type OnboardingContent,
  parseOnboardingContent,
  sameOnboarding,
} from "./onboardingContent.ts";
import { useOnboardingStore } from "./onboardingStore.ts";
import { saveOnboarding } from "./saveOnboarding.ts";

const NEWCOMER_MAX_ROOMS = 3;

/** What the user's account says of their first steps. One that says nothing yet is told whether they are a newcomer. */
export async function decideOnboarding(client: MatrixClient): Promise<OnboardingContent | undefined> {
  const fetched = await fetchAccountData(client, ONBOARDING_EVENT_TYPE);
  const known = fetched ? parseOnboardingContent(fetched) : await decideNewcomer(client);
  if (!known) return undefined;
  // Saves can have failed in an earlier run, also all of them: whoever skipped the tour then isn't asked again.
  const kept = parseOnboardingContent(readKeptData("onboarding", client.getUserId()));
  const { content, replace } = useOnboardingStore.getState();
  const merged = mergeOnboardingContent(mergeOnboardingContent(content, kept), known);
  if (fetched && sameOnboarding(merged, known)) replace(merged);
  else void saveOnboarding(merged);
  return merged;
}

/** Nothing while it is unknown whether the user has agents: the next start decides. */
async function decideNewcomer(client: MatrixClient): Promise<OnboardingContent | undefined> {
  const [{ joined_rooms: rooms }] = await Promise.all([client.getJoinedRooms(), useMyAgentsStore.getState().load()]);
  const { status, agents } = useMyAgentsStore.getState();
  if (status !== "ready") return undefined;
  return { newcomer: rooms.length <= NEWCOMER_MAX_ROOMS && agents.length === 0, tips: {} };
}
