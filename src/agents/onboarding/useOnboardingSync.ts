import { ClientEvent, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { decideOnboarding } from "./decideOnboarding.ts";
import { mergeOnboardingContent, ONBOARDING_EVENT_TYPE, parseOnboardingContent } from "./onboardingContent.ts";
import { useOnboardingStore } from "./onboardingStore.ts";

let onboardingDecidedFor: string | undefined;

/** Follows what the user's account says of their first steps, and starts a newcomer's tour. */
export function useOnboardingSync(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => {
    const client = clientReady ? getClient() : undefined;
    if (!client) return;
    applyContent(client.getAccountData(ONBOARDING_EVENT_TYPE));
    client.on(ClientEvent.AccountData, applyContent);
    void startTourOnce(client);
    return () => {
      client.off(ClientEvent.AccountData, applyContent);
      useOnboardingStore.setState(useOnboardingStore.getInitialState());
    };
  }, [clientReady]);
}

function applyContent(event: MatrixEvent | undefined): void {
  if (event?.getType() !== ONBOARDING_EVENT_TYPE) return;
  const { content, replace } = useOnboardingStore.getState();
  replace(mergeOnboardingContent(content, parseOnboardingContent(event.getContent())));
}

async function startTourOnce(client: MatrixClient): Promise<void> {
  const userId = client.getSafeUserId();
  if (onboardingDecidedFor === userId) return;
  onboardingDecidedFor = userId;
  try {
    const content = await decideOnboarding(client);
    const isWanted = content?.newcomer === true && content.tour !== "done";
    if (isWanted && getClient() === client) useOnboardingStore.getState().setStep("welcome");
  } catch (error) {
    // The next start decides.
    console.warn("[Onboarding] Couldn't decide:", error);
  }
}
