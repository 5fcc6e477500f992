import { ClientEvent, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { hasSynced } from "../../app/client/waitForInitialSync.ts";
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
    const stopFollowing = followAccount(client);
    void startTourOnce(client);
    return () => {
      stopFollowing();
      useOnboardingStore.setState(useOnboardingStore.getInitialState());
    };
  }, [clientReady]);
}

/** Begins with the first word from the server: the copy before it can lack a tip that was seen in another browser. */
function followAccount(client: MatrixClient): () => void {
  function begin(): void {
    if (!hasSynced(client)) return;
    client.off(ClientEvent.Sync, begin).on(ClientEvent.AccountData, applyContent);
    applyContent(client.getAccountData(ONBOARDING_EVENT_TYPE));
  }
  client.on(ClientEvent.Sync, begin);
  begin();
  return () => void client.off(ClientEvent.Sync, begin).off(ClientEvent.AccountData, applyContent);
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
    const { step, setStep } = useOnboardingStore.getState();
    // On a slow line the user may have started the tour from the settings meanwhile.
    if (isWanted && !step && getClient() === client) setStep("welcome");
  } catch (error) {
    // The next start decides.
    console.warn("[Onboarding] Couldn't decide:", error);
  }
}
