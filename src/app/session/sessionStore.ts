import { create } from "zustand";
import { createJSONStorage, persist } from "zustand/middleware";
import type { WasmLoadProgress } from "../client/wasmLoadProgress.ts";
import { IS_NATIVE_APP } from "../platform.ts";
import { mirroredStorage } from "../storage/mirroredStorage.ts";
import { deviceStorage, tabStorage } from "../storage/quietStorage.ts";
import { isRecord } from "../values/isRecord.ts";
import { type BackupStatus, DEFAULT_BACKUP_STATUS } from "./backupStatus.ts";
import { readCredentials, removeCredentials } from "./credentials.ts";
import { HOMESERVER_BASE_URL, isConfiguredHomeserver } from "./homeserver.ts";

const SESSION_KEY = "tamsel-session";
const SIGNED_OUT_NOTICE_KEY = "wyndlark-signed-out-notice";

/** What survives a restart. */
interface SavedSession {
  userId: string | null;
  accessToken: string | null;
  deviceId: string | null;
  homeserver: string;
  isLoggedIn: boolean;
  /** True: a first-time user without any backup. False: the encryption set-up was finished or left. Not set: not known yet. */
  needsFirstTimeSetup?: boolean;
}

export interface SessionState extends SavedSession {
  /** The Matrix client can serve views, maybe from the kept copy of the rooms only. */
  clientReady: boolean;
  cryptoReady: boolean;
  backupStatus: BackupStatus;
  showFirstTimeSetup: boolean;
  /** The set-up after a sign-in ("/login/setup") is running. */
  loginSetupActive: boolean;
  wasmLoadProgress: WasmLoadProgress | null;
  loggingOut: boolean;
  /** While true, the prompt for the secret-storage key stays hidden. */
  cryptoModalOpen: boolean;
  /** The saved session has been loaded, or given up on. */
  _hasHydrated: boolean;
  /** Views show the kept copy of the rooms while the first sync runs. */
  syncUpdating: boolean;
  /** Shown on the sign-in screen after a session ended without the user asking. */
  signedOutNotice: string | null;
  /** The session is ending; stays true until the page reloads. */
  endingSession: boolean;

  setSession(session: Pick<SavedSession, "userId" | "accessToken" | "deviceId" | "homeserver">): void;
  clearSession(): void;
  setClientReady(ready: boolean): void;
  setCryptoReady(ready: boolean): void;
  setBackupStatus(status: BackupStatus): void;
  setNeedsFirstTimeSetup(needed: boolean | undefined): void;
  setShowFirstTimeSetup(shown: boolean): void;
  setLoginSetupActive(active: boolean): void;
  setWasmLoadProgress(progress: WasmLoadProgress | null): void;
  setLoggingOut(running: boolean): void;
  setCryptoModalOpen(open: boolean): void;
  setHasHydrated(hydrated: boolean): void;
  setSyncUpdating(updating: boolean): void;
  setSignedOutNotice(notice: string | null): void;
  setEndingSession(): void;
}

const SIGNED_OUT: Omit<SavedSession, "needsFirstTimeSetup"> = {
  userId: null,
  accessToken: null,
  deviceId: null,
  homeserver: HOMESERVER_BASE_URL,
  isLoggedIn: false,
};

const NOT_RUNNING = {
  clientReady: false,
  cryptoReady: false,
  backupStatus: DEFAULT_BACKUP_STATUS,
  needsFirstTimeSetup: undefined,
  showFirstTimeSetup: false,
  loginSetupActive: false,
  wasmLoadProgress: null,
  loggingOut: false,
  cryptoModalOpen: false,
};

/** In the tab across its reload, and on the device for the other tabs, whose session ends with this one's. */
function keepSignedOutNotice(notice: string | null): void {
  for (const storage of [tabStorage, deviceStorage]) {
    if (notice) storage.write(SIGNED_OUT_NOTICE_KEY, notice);
    else storage.remove(SIGNED_OUT_NOTICE_KEY);
  }
}

export const noticeOfOtherTab = (): string | null => deviceStorage.read(SIGNED_OUT_NOTICE_KEY);

function savedPart(state: SavedSession): SavedSession {
  const { userId, accessToken, deviceId, homeserver, isLoggedIn, needsFirstTimeSetup } = state;
  return { userId, accessToken, deviceId, homeserver, isLoggedIn, needsFirstTimeSetup };
}

const textOrNull = (value: unknown): string | null => (typeof value === "string" ? value : null);

/** A session of another homeserver belongs to an earlier configuration of the app: it is dropped, with its credentials. */
function mergeSaved(saved: unknown, current: SessionState): SessionState {
  if (!isRecord(saved)) return current;
  if (typeof saved.homeserver !== "string" || !isConfiguredHomeserver(saved.homeserver)) {
    removeCredentials();
    return current;
  }
  return {
    ...current,
    userId: textOrNull(saved.userId),
    accessToken: textOrNull(saved.accessToken),
    deviceId: textOrNull(saved.deviceId),
    homeserver: saved.homeserver,
    isLoggedIn: saved.isLoggedIn === true,
    needsFirstTimeSetup:
      typeof saved.needsFirstTimeSetup === "boolean" ? saved.needsFirstTimeSetup : current.needsFirstTimeSetup,
  };
}

/** Takes the session from the separately kept credentials when the saved record has none. */
export function importLegacyCredentials(state: SessionState): void {
  if (state.isLoggedIn) return;
  const credentials = readCredentials();
  if (credentials && isConfiguredHomeserver(credentials.homeserver)) state.setSession(credentials);
}

function finishLoading(state: SessionState | undefined, error: unknown): void {
  if (state) {
    importLegacyCredentials(state);
    state.setHasHydrated(true);
    const { isLoggedIn, userId } = useSessionStore.getState();
    console.info("[SessionStore] Hydration complete", { isLoggedIn, userId, isNative: IS_NATIVE_APP });
    return;
  }
  console.error("[SessionStore] Hydration failed — state is null. Error:", error ?? "unknown");
  console.error("Clearing corrupted storage and forcing hydration.");
  deviceStorage.remove(SESSION_KEY);
  useSessionStore.getState().setHasHydrated(true);
}

/** Who is signed in, and how far the app has come with that session. */
export const useSessionStore = create<SessionState>()(
  persist(
    (set) => ({
      ...SIGNED_OUT,
      ...NOT_RUNNING,
      _hasHydrated: false,
      syncUpdating: false,
      signedOutNotice: tabStorage.read(SIGNED_OUT_NOTICE_KEY),
      endingSession: false,

      setSession: (session) => set({ ...session, isLoggedIn: true }),
      clearSession: () => set({ ...SIGNED_OUT, ...NOT_RUNNING, _hasHydrated: true }),
      setClientReady: (clientReady) => set({ clientReady }),
      setCryptoReady: (cryptoReady) => set({ cryptoReady }),
      setBackupStatus: (backupStatus) => set({ backupStatus }),
      setNeedsFirstTimeSetup: (needsFirstTimeSetup) => set({ needsFirstTimeSetup }),
      setShowFirstTimeSetup: (showFirstTimeSetup) => set({ showFirstTimeSetup }),
      setLoginSetupActive: (loginSetupActive) => set({ loginSetupActive }),
      setWasmLoadProgress: (wasmLoadProgress) => set({ wasmLoadProgress }),
      setLoggingOut: (loggingOut) => set({ loggingOut }),
      setCryptoModalOpen: (cryptoModalOpen) => set({ cryptoModalOpen }),
      setHasHydrated: (_hasHydrated) => set({ _hasHydrated }),
      setSyncUpdating: (syncUpdating) => set({ syncUpdating }),
      setEndingSession: () => set({ endingSession: true }),
      setSignedOutNotice: (signedOutNotice) => {
        keepSignedOutNotice(signedOutNotice);
        set({ signedOutNotice });
      },
    }),
    {
      name: SESSION_KEY,
      storage: createJSONStorage(() => mirroredStorage("SessionStore")),
      partialize: savedPart,
      merge: mergeSaved,
      // Storage is read asynchronously on every platform, so the store exists by then.
      onRehydrateStorage: () => finishLoading,
    },
  ),
);

/** True once the saved session has been loaded, or given up on. */
export function useSessionHydrated(): boolean {
  return useSessionStore((state) => state._hasHydrated);
}
