import { useSessionStore } from "../../app/session/sessionStore.ts";
import { refreshBackupStatus } from "../backup/refreshBackupStatus.ts";
import { readUsableBackupCode } from "../code/keptBackupCode.ts";
import { runAutomaticSetup } from "./automaticSetup.ts";
import { decideStep } from "./decideStep.ts";
import { restoreFromCode } from "./restoreFromCode.ts";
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
    await restoreFromKeptCode();
    tryingKeptCode = false;
    if (setup().step === "checking") changeSetup({ step: "restore" });
  }

  function decide(): void {
    const { step, busy } = setup();
    const next = decideStep(useSessionStore.getState().backupStatus, step);
    // Whoever is loading the history goes on by itself, once all of it is there.
    if (!next || tryingKeptCode || (busy && step === "restore")) return;
    if (next === "restore") void enterRestore();
    else if (next === "ready") {
      changeSetup({ step: next, readyToLeave: true, readyKind: step === "checking" ? "already" : "loaded" });
    } else changeSetup({ step: next });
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

/**
 * A code that this device has kept through the end of an earlier session opens the history with nothing asked. Its user
 * has maybe never seen it: when that fails, it stands in the form, ready for another try.
 */
async function restoreFromKeptCode(): Promise<void> {
  const code = await readUsableBackupCode(useSessionStore.getState().userId ?? "");
  if (!code) return;
  changeSetup({ passphrase: code, enterFormOpen: true });
  await restoreFromCode(code);
}
