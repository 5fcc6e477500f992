/*
 * Shows a message until its time is up or it is dismissed; the caller owns the message and must
 * clear it in onClose.
 */
import { X } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { translate } from "../../../text/translate.ts";
import { IconButton } from "../IconButton.tsx";

const SHOWN_MS = 4000;

/** Says how something ended, at the foot of its page, and goes by itself. */
export function SettingsToast({ message, onClose }: { message: string; onClose(): void }) {
  // Calls the latest onClose without making it a dependency, so a parent's re-render doesn't
  // restart the four seconds.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const timer = message ? setTimeout(() => close(), SHOWN_MS) : undefined;
    return () => clearTimeout(timer);
  }, [message]);
  // Stands after the hooks, which must run on every render.
  if (!message) return null;
  return (
    <div className="toast absolute inset-x-4 bottom-4 z-(--layer-overlay) mx-auto h-auto min-h-12 w-fit" role="status">
      {message}
      <IconButton icon={X} label={translate("settings.profile.dismiss")} onClick={onClose} />
    </div>
  );
}
