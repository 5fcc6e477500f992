import { translate } from "../../text/translate.ts";

/** A device that a new password has signed out still holds the key to the chats, and may be the only one that does. */
export function EarlierDeviceNote({ className }: { className?: string }) {
  return (
    <p className={className} data-testid="text-earlier-device">
      <b className="block font-medium text-text">{translate("auth.setup.earlierDevice.question")}</b>
      {translate("auth.setup.earlierDevice.answer")}
    </p>
  );
}
