/*
 * Draws the strip above the text box that names the message being answered or edited, with a
 * button to call that off. Both exported banners only choose the words and the handler, and
 * `Banner` lays them out. `TargetBanner` follows the timeline store, so its excerpt changes when
 * the message does, and it falls back to the row it was given when the store has none.
 */
import { X } from "lucide-react";
import { useMemo } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { cutText } from "../../app/values/cutText.ts";
import { excerptOf } from "../../model/messages/content/shownText.ts";
import { isDeletedRow } from "../../model/messages/deletedRow.ts";
import { findRow } from "../../model/messages/roomTimelines.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";
import { leaveFocus } from "./leaveFocus.ts";

/**
 * A text of exactly 50 is shown whole. One of 51 goes through `cutText` and gets three dots after
 * it.
 */
const EXCERPT_CHARS = 50;

interface TargetBannerProps {
  kind: "reply" | "edit";
  row: TimelineEvent;
  /**
   * Without a handler the button is still drawn, but a click on it does nothing.
   */
  onCancel?(): void;
}

/** Says which message is being answered or edited, and that it was deleted meanwhile. */
export function TargetBanner({ kind, row, onCancel }: TargetBannerProps) {
  // A deleted target keeps its banner. For a reply only the text below the title changes, for an
  // edit the title does too.
  const deleted = isDeletedRow(row);
  // An edit that was left unfinished comes back with its new words.
  const current = useTimelineStore(() => findRow(row.roomId, row.eventId)) ?? row;
  // The banner is drawn with each key.
  const excerpt = useMemo(() => excerptOf(current), [current]);
  const text = deleted ? translate("widgets.message.deleted") : excerpt;
  // Each step may be missing: the client, the room or the member. The name is undefined then, and
  // `displayNameOrLocalpart` has just the user ID to work with.
  const name = displayNameOrLocalpart(row.sender, getClient()?.getRoom(row.roomId)?.getMember(row.sender)?.name);
  return (
    <Banner
      title={
        kind === "edit"
          ? translate(deleted ? "widgets.composer.sendsAsNew" : "widgets.composer.editing")
          : translate("widgets.composer.replyingTo", { name })
      }
      text={text.length > EXCERPT_CHARS ? `${cutText(text, EXCERPT_CHARS)}...` : text}
      closeLabel={translate(kind === "edit" ? "widgets.composer.cancelEdit" : "widgets.composer.cancelReply")}
      onClose={onCancel}
      testId={`button-cancel-${kind}`}
    />
  );
}

/** Says why words of an edit stand in the box again. */
export function DeletedTargetBanner({ onClose }: { onClose(): void }) {
  return (
    <Banner
      title={translate("widgets.composer.sendsAsNew")}
      text={translate("widgets.message.deleted")}
      closeLabel={translate("widgets.message.close")}
      onClose={onClose}
      testId="button-close-deleted"
    />
  );
}

interface BannerProps {
  title: string;
  text: string;
  closeLabel: string;
  onClose?(): void;
  testId: string;
}

/**
 * `text` comes ready cut from the caller, the class names only style it.
 */
function Banner({ title, text, closeLabel, onClose, testId }: BannerProps) {
  return (
    <div className="banner">
      <p className="cut">
        <strong className="cut">{title}</strong>
        {text}
      </p>
      <IconButton
        icon={X}
        className="push"
        label={closeLabel}
        onMouseDown={leaveFocus}
        onClick={onClose}
        data-testid={testId}
      />
    </div>
  );
}
