import { useEffect, useState } from "react";
import { useConnectionStatusStore } from "../../client/connectionStatusStore.ts";
import { useSessionStore } from "../../session/sessionStore.ts";
import {
  avatarCacheKey,
  avatarSizeBucket,
  fetchAvatarUrl,
  lastAvatarUrl,
  lookupAvatarUrl,
  rememberLastAvatarUrl,
} from "./avatarMedia.ts";

interface AvatarMedia {
  blobUrl: string | null;
  loading: boolean;
  error: string | null;
}

/** What became of a fetch. It counts only while the same thumbnail is still asked for. */
interface Held {
  key: string;
  url?: string;
  error?: string;
}

/** A Matrix picture as a thumbnail of about the right size. `person` keeps their last picture up while a new one loads. */
export function useAvatarMedia(mxc: string | null, size = 40, person?: string): AvatarMedia {
  const clientReady = useSessionStore((state) => state.clientReady);
  const syncUpdating = useSessionStore((state) => state.syncUpdating);
  const backOnline = useConnectionStatusStore((state) => state.status === "online");
  const [lastHeld, setHeld] = useState<Held>();

  const bucket = avatarSizeBucket(size);
  const key = mxc ? avatarCacheKey(mxc, bucket) : null;
  const cached = mxc ? lookupAvatarUrl(mxc, bucket) : undefined;
  const held = lastHeld?.key === key ? lastHeld : undefined;
  const url = cached?.url ?? held?.url;
  const pending = mxc !== null && !cached && !held;
  const lastUrl = pending && person ? lastAvatarUrl(person) : undefined;

  useEffect(() => {
    if (!mxc || !key || lookupAvatarUrl(mxc, bucket)?.exact) return undefined;
    let current = true;
    const hold = (result: Held) => {
      if (current) setHeld(result);
    };
    fetchAvatarUrl(mxc, bucket).then(
      (fetched) => hold({ key, url: fetched }),
      (error: unknown) => {
        console.error("[useAvatarMedia] Failed to fetch avatar:", mxc, error);
        hold({ key, error: (error instanceof Error && error.message) || "Failed to load avatar" });
      },
    );
    return () => {
      current = false;
    };
    // A fetch that failed is tried again once the client is there, and whenever the server answers again.
    // oxlint-disable-next-line react/exhaustive-effect-dependencies
  }, [mxc, key, bucket, clientReady, syncUpdating, backOnline]);

  useEffect(() => {
    if (person && (url || !mxc)) rememberLastAvatarUrl(person, url);
  }, [person, mxc, url]);

  return { blobUrl: url ?? lastUrl ?? null, loading: pending && !lastUrl, error: held?.error ?? null };
}
