import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { isRecord } from "../../app/values/isRecord.ts";

interface Profile {
  displayName: string;
  avatarUrl?: string;
}

interface ProfileState extends Profile {
  userId: string | null;
  /** Nothing is known of this user yet. */
  loading: boolean;
  /** Loading failed, and there was nothing to show instead. */
  error: boolean;
  /** Shows what is kept on the device, then what the server says. */
  load(userId: string, options?: { forceError?: boolean }): Promise<void>;
  /** Shows what is kept on the device, unless the store holds that user already. */
  showKept(userId: string): void;
  /** After the user changed the profile on the server. */
  update(changes: Partial<Profile>): void;
}

const SHOWN = { loading: false, error: false };

function readKeptProfile(userId: string): Profile | undefined {
  const kept = readKeptData("profile", userId);
  if (!isRecord(kept) || typeof kept.displayName !== "string") return undefined;
  return { displayName: kept.displayName, avatarUrl: typeof kept.avatarUrl === "string" ? kept.avatarUrl : undefined };
}

/** The signed-in user's own name and picture. */
export const useProfileStore = create<ProfileState>()((set, get) => {
  function show(userId: string, profile: { displayname?: string; avatar_url?: string }): void {
    set({ userId, displayName: profile.displayname ?? "", avatarUrl: profile.avatar_url || undefined, ...SHOWN });
    keepProfileCopy();
  }

  return {
    userId: null,
    displayName: "",
    avatarUrl: undefined,
    loading: true,
    error: false,

    async load(userId, { forceError = false } = {}) {
      const state = get();
      if (state.userId !== userId || state.loading || state.error) {
        const kept = readKeptProfile(userId);
        set(kept ? { userId, ...kept, ...SHOWN } : { userId, loading: true, error: false });
      }
      if (forceError) {
        set({ loading: false, error: true });
        return;
      }
      const client = getClient();
      if (!client) return;
      try {
        const profile = await client.getProfileInfo(userId);
        if (get().userId === userId) show(userId, profile);
      } catch (error) {
        console.error("[Settings] Failed to load profile:", error);
        if (get().userId === userId && get().loading) set({ loading: false, error: true });
      }
    },

    showKept(userId) {
      const kept = get().userId === userId ? undefined : readKeptProfile(userId);
      if (kept) set({ userId, ...kept, ...SHOWN });
    },

    update(changes) {
      set(changes);
      keepProfileCopy();
    },
  };
});

function keepProfileCopy(): void {
  const { userId, displayName, avatarUrl } = useProfileStore.getState();
  writeKeptData("profile", userId, { displayName, avatarUrl });
}
