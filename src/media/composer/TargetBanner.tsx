import { X } from "lucide-react";
import { getClient } from "../../app/client/clientState.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { cutText } from "../../app/values/cutText.ts";
import { shownTextOf } from "../../model/messages/content/shownText.ts";
import { isDeletedRow } from "../../model/messages/deletedRow.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";

const EXCERPT_CHARS = 50;

interface TargetBannerProps {
  kind: "reply" | "edit";
  row: TimelineEvent;
  onCancel?(): void;
}

/** Says which message is being answered or edited, and that it was deleted meanwhile. */
export function TargetBanner({ kind, row, onCancel }: TargetBannerProps) {
  const deleted = isDeletedRow(row);
  const text = deleted ? translate("widgets.message.deleted") : shownTextOf(row).text;
  const name = displayNameOrLocalpart(row.sender, getClient()?.getRoom(row.roomId)?.getMember(row.sender)?.name);
  return (
    <div className="banner">
      <p className="cut">
        <strong className="cut">
          {kind === "edit"
            ? translate(deleted ? "widgets.composer.sendsAsNew" : "widgets.composer.editing")
            : translate("widgets.composer.replyingTo", { name })}
        </strong>
        {text.length > EXCERPT_CHARS ? `${cutText(text, EXCERPT_CHARS)}...` : text}
      </p>
      <IconButton
        icon={X}
        className="push"
        label={translate(kind === "edit" ? "widgets.composer.cancelEdit" : "widgets.composer.cancelReply")}
        onClick={onCancel}
        data-testid={`button-cancel-${kind}`}
      />
    </div>
  );
}
