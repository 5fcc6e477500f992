/*
 * Holds the state behind changing the own photo: whether work is running and what the cropper is
 * open on. A picked file goes straight to the cropper, an earlier photo is downloaded first, and
 * `save` uploads what the cropper returns. Jobs that need the client run through `work`, which
 * handles the busy mark and failures.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { nextClient } from "../../../app/client/sending/clientFor.ts";
import { downloadMedia } from "../../../app/media/downloadMedia.ts";
import { useProfileStore } from "../../../model/people/profileStore.ts";
import { translate } from "../../../text/translate.ts";
import { type AvatarSource, readAvatarSource, removeAvatar, saveAvatar } from "./avatarSource.ts";
import type { AvatarFraming } from "./framing.ts";

const MEGABYTE = 1024 * 1024;
/**
 * A file of exactly this size still passes. One of 12582912 bytes is refused and reported as 12.0.
 */
const PHOTO_MAX_BYTES = 10 * MEGABYTE;

/** What the cropper is open on. */
interface PhotoCropSource {
  photo: Blob;
  /** The picked file, or the address of a photo that the server has already. */
  full: File | string;
  /**
   * Missing for a newly picked file; the cropper then starts with its default.
   */
  framing?: AvatarFraming;
}

/** Picking, framing and removing the own photo. Every failure ends in `tell`. */
export function useOwnPhoto(tell: (failure: string) => void) {
  const avatarUrl = useProfileStore((state) => state.avatarUrl);
  const [busy, setBusy] = useState(false);
  const [cropping, setCropping] = useState<PhotoCropSource>();
  // The record of the last save made here. `saveAvatar` doesn't wait for the account data to be
  // stored, so this one can be ahead of it.
  const [written, setWritten] = useState<AvatarSource>();

  // `what` goes to the log, `failure` to the user. Errors end here, which is why callers can drop
  // the promise and the busy mark goes away after a failed job too.
  async function work(what: string, failure: string, job: (client: MatrixClient) => Promise<void>): Promise<void> {
    setBusy(true);
    try {
      await job(await nextClient());
    } catch (error) {
      console.error(`[Profile] Failed to ${what}:`, error);
      tell(failure);
    }
    setBusy(false);
  }
  const notUploaded = translate("settings.profile.photoNotUploaded");

  return {
    busy,
    cropping,
    stopCropping: () => setCropping(undefined),

    /** Nothing for a photo that another app has set. */
    currentSource(): AvatarSource | undefined {
      const client = getClient();
      // A record counts only if its picture is the current one, so after a removal or a change
      // elsewhere an old record is passed over.
      return [written, client && readAvatarSource(client)].find((source) => source && source.avatar === avatarUrl);
    },
    pick(file: File): void {
      if (file.size <= PHOTO_MAX_BYTES) setCropping({ photo: file, full: file });
      else tell(translate("settings.profile.photoTooBig", { size: (file.size / MEGABYTE).toFixed(1) }));
    },
    adjust({ original, framing }: AvatarSource): void {
      void work("open the photo", notUploaded, async (client) => {
        // The cropper opens only after the download. `full` stays an address, so saving uploads
        // just the new cut and not the original again.
        setCropping({ photo: await downloadMedia(client, original), full: original, framing });
      });
    },
    save(full: File | string, picture: Blob, framing: AvatarFraming): void {
      // Closes the cropper at once; the upload goes on under the busy mark.
      setCropping(undefined);
      void work("upload photo", notUploaded, async (client) => {
        setWritten(await saveAvatar(client, full, picture, framing));
      });
    },
    remove: () => void work("remove photo", translate("settings.profile.photoNotRemoved"), removeAvatar),
  };
}
