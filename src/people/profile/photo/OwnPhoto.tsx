/*
 * Shows the user's photo with a camera button, and leads from there through the sheet to the
 * cropper. `useOwnPhoto` holds the state of the work and does it; this component only decides what
 * is visible. A pick or an adjustment sets `cropping`, which mounts the cropper, and its result
 * goes back to `save` along with the full photo.
 */
import { Camera, LoaderCircle } from "lucide-react";
import { useState } from "react";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { lazyModule } from "../../../app/waiting/lazyModule.ts";
import { useProfileStore } from "../../../model/people/profileStore.ts";
import { shortUserId } from "../../../model/people/shortUserId.ts";
import { translate } from "../../../text/translate.ts";
import type { AvatarCropperProps } from "./AvatarCropper.tsx";
import { PhotoSheet } from "./PhotoSheet.tsx";
import { useOwnPhoto } from "./useOwnPhoto.ts";

/**
 * Imported on demand, so the cropper's code is not part of this module. The import of its props
 * above is only a type and loads nothing.
 */
const useCropper = lazyModule(() => import("./AvatarCropper.tsx"));

/** The user's photo, with the button that changes it. */
export function OwnPhoto({ userId, tell }: { userId: string; tell(failure: string): void }) {
  const name = useProfileStore((state) => state.displayName) || shortUserId(userId);
  const avatarUrl = useProfileStore((state) => state.avatarUrl);
  // While `busy`, the camera button is disabled, so the sheet can't be opened for a second change.
  const { busy, cropping, ...photo } = useOwnPhoto(tell);
  const [choosing, setChoosing] = useState(false);
  // Undefined when no known source belongs to the current photo; the sheet then offers no
  // adjusting.
  const source = photo.currentSource();
  return (
    <div className="own-photo">
      <Avatar size={84} src={avatarUrl} alt={name} fallbackText={name} colorSeed={userId} />
      {busy && (
        <span className="busy">
          <LoaderCircle className="icon s24 spin" aria-hidden />
        </span>
      )}
      <button
        type="button"
        aria-label={translate("settings.profile.changePhoto")}
        disabled={busy}
        onClick={() => setChoosing(true)}
      >
        <Camera className="icon s16" aria-hidden />
      </button>
      <PhotoSheet
        open={choosing}
        onClose={() => setChoosing(false)}
        onPick={photo.pick}
        onAdjust={source && (() => photo.adjust(source))}
        onRemove={avatarUrl ? photo.remove : undefined}
      />
      {cropping && (
        <LazyCropper
          photo={cropping.photo}
          framing={cropping.framing}
          onCancel={photo.stopCropping}
          onDone={(picture, framing) => photo.save(cropping.full, picture, framing)}
          tell={tell}
        />
      )}
    </div>
  );
}

/**
 * Stands between so that the module is asked for only once there is something to crop. The
 * callback clears `cropping` through `onCancel` before it tells the user, so no crop stays open
 * without its code.
 */
function LazyCropper({ tell, ...props }: AvatarCropperProps & { tell(failure: string): void }) {
  const { loaded } = useCropper(() => {
    props.onCancel();
    tell(translate("chats.notLoaded"));
  });
  return loaded && <loaded.AvatarCropper {...props} />;
}
