import { useSessionStore } from "../../app/session/sessionStore.ts";

/** Which of the three steps to a ready device are done, and which one runs. */
export function useSetupProgress(): { done: boolean[]; active: number } {
  const signedIn = useSessionStore((state) => Boolean(state.userId));
  const prepared = useSessionStore(
    ({ wasmLoadProgress }) => !wasmLoadProgress || wasmLoadProgress.stage === "complete",
  );
  const loaded = useSessionStore((state) => state.clientReady && state.backupStatus.checked === true);
  const done = [signedIn, prepared, loaded];
  return { done, active: done.indexOf(false) };
}
