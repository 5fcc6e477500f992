import { useEffect, useEffectEvent, useState } from "react";
import type { EncryptedFile } from "./attachmentCrypto.ts";
import { peekMemoryMedia } from "./cache/memoryMedia.ts";
import type { MediaSource } from "./downloadMedia.ts";
import { type HeldMedia, holdMedia } from "./holdMedia.ts";
import { isMxc } from "./mxcToAuthenticatedUrl.ts";
import { previewKey } from "./previewImage.ts";

interface MediaRequest {
  /** A media URI. The empty text loads nothing. */
  url: string;
  mimeType?: string;
  encryptedFile?: EncryptedFile;
  size?: number;
  /** The server's smaller copy will do. It can't make one of an encrypted picture. */
  preview?: boolean;
}

export interface AuthenticatedMedia {
  blobUrl: string | null;
  loading: boolean;
  error: string | null;
  progress: number | null;
  isPreview: boolean;
  source: MediaSource | null;
  retried: boolean;
  /** Fetches what is shown once more, past both caches. */
  retry(): void;
}

/** Media of the homeserver as an address that a picture or a player can show. */
export function useAuthenticatedMedia({
  url,
  mimeType,
  encryptedFile,
  size,
  preview,
}: MediaRequest): AuthenticatedMedia {
  const mxc = url && (encryptedFile?.url ?? url);
  const isPreview = Boolean(preview) && !encryptedFile && isMxc(mxc);
  const key = isPreview ? previewKey(mxc) : mxc;
  const [retryKey, setRetryKey] = useState<string>();
  const [told, setTold] = useState<{ run: string; media: HeldMedia }>();
  const run = `${key} ${retryKey}`;

  // Rows get new content objects often; only another address is other media.
  const hold = useEffectEvent((forRun: string) =>
    holdMedia({ mxc, isPreview, retryKey, mimeType, encryptedFile, expectedSize: size }, (media) =>
      setTold({ run: forRun, media }),
    ),
  );
  useEffect(() => {
    if (!mxc) return undefined;
    const letGo = hold(run);
    return () => {
      letGo();
      setTold(undefined);
    };
  }, [mxc, run]);

  const inMemory = retryKey ? undefined : (peekMemoryMedia(key) ?? peekMemoryMedia(mxc));
  const media: HeldMedia =
    told?.run === run ? told.media : { blobUrl: inMemory, source: inMemory ? "memory" : undefined };
  return {
    blobUrl: media.blobUrl ?? null,
    loading: mxc !== "" && !media.blobUrl && !media.error,
    error: media.error ?? null,
    progress: media.progress ?? null,
    isPreview,
    source: media.source ?? null,
    retried: retryKey !== undefined,
    retry: () => setRetryKey((earlier) => earlier ?? media.key ?? key),
  };
}
