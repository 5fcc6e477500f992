/*
 * Shows the user's ID in short form, with one button to copy it and one to share it. Messages go
 * to the caller through tell, while a successful copy shows only as a check mark on the button.
 */
import { Check, Copy, Share } from "lucide-react";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { useCopy } from "../../app/ui/useCopy.ts";
import { shortUserId } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";
import { shareUserId } from "./shareUserId.ts";

/** The ID by which others find the user. */
export function OwnId({ userId, tell }: { userId: string; tell(message: string): void }) {
  const { copied, copy } = useCopy();
  // The short form is shown and copied; sharing starts from the full userId.
  const handle = shortUserId(userId);
  const tellOfRefusal = () => tell(translate("settings.profile.idNotCopied"));
  const copyId = async () => (await copy(handle)) || tellOfRefusal();
  // Speaks up only when sharing ended in a copy, which the user might not notice otherwise. A
  // rejected share gives the same message as a failed copy; other outcomes stay silent.
  const share = () =>
    shareUserId(userId).then((way) => way === "copied" && tell(translate("settings.profile.idCopied")), tellOfRefusal);
  return (
    <div className="field">
      <span className="type-label text-dimmed">{translate("settings.profile.yourId")}</span>
      <span className="box">
        <span className="cut flex-1 pl-3.5 type-code select-all">{handle}</span>
        <IconButton
          icon={copied ? Check : Copy}
          label={translate("settings.profile.copyId")}
          onClick={() => void copyId()}
        />
        <IconButton icon={Share} label={translate("settings.profile.shareId")} onClick={() => void share()} />
      </span>
      <p className="note">{translate("settings.profile.idHint")}</p>
    </div>
  );
}
