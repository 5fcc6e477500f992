import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { restoreWithKeptCode } from "../code/keptBackupCode.ts";
import { runAutomaticSetup } from "./automaticSetup.ts";
import { decideStep } from "./decideStep.ts";
import { finishSetup, refreshBackupStatus } from "./finishSetup.ts";
import { changeSetup, INITIAL_SETUP, setup, useSetupStore } from "./setupStore.ts";

const ASK_AGAIN_MS = 4000;

/** Begins the set-up and leads it wherever the state of the key backup points. Gives the function that ends it. */
export function runSetup(): () => void {
  useSetupStore.setState(INITIAL_SETUP, true);
  const session = useSessionStore.getState();
  session.setLoginSetupActive(true);
  session.setShowFirstTimeSetup(false);

  let tryingKeptCode = false;
  async function enterRestore(): Promise<void> {
    tryingKeptCode = true;
    const opened = await openWithKeptCode();
    tryingKeptCode = false;
    if (opened) await finishSetup("loaded");
    else if (setup().step === "checking") changeSetup({ step: "restore" });
  }

  function decide(): void {
    const next = decideStep(useSessionStore.getState().backupStatus, setup().step);
    if (!next || tryingKeptCode) return;
    if (next === "restore") void enterRestore();
    else changeSetup({ step: next, readyToLeave: next === "ready" });
    if (next === "auto") void runAutomaticSetup();
  }

  const stopWatching = useSessionStore.subscribe((state, previous) => {
    if (state.backupStatus !== previous.backupStatus) decide();
  });
  // A look-up that failed says nothing, so the screen waits and asks again.
  const timer = setInterval(() => {
    const { cryptoReady, backupStatus } = useSessionStore.getState();
    if (cryptoReady && !backupStatus.checked && setup().step === "checking") void refreshBackupStatus();
  }, ASK_AGAIN_MS);
  decide();
  return () => {
    stopWatching();
    clearInterval(timer);
  };
}

async function openWithKeptCode(): Promise<boolean> {
  const client = getClient();
  const { userId } = useSessionStore.getState();
  return client && userId ? restoreWithKeptCode(client, userId) : false;
}
