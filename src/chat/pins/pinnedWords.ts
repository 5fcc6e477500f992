/*
 * Words a pinned message for the banner and the sheet alike: who sent it, with a word of its own
 * for the user, and what it says.
 */
import { getClient } from "../../app/client/clientState.ts";
import { memberNameAndAvatar } from "../../app/client/memberNames.ts";
import { translate } from "../../text/translate.ts";
import type { PinnedMessage } from "./usePinnedMessage.ts";

export function pinnedSenderName({ sender }: PinnedMessage, roomId: string): string {
  return sender === getClient()?.getUserId()
    ? translate("widgets.pinned.you")
    : memberNameAndAvatar(sender, roomId).name;
}

/**
 * Only a missing message gets the fallback; an empty text stays empty.
 */
export const pinnedText = (message?: PinnedMessage): string => message?.text ?? translate("widgets.pinned.tapToLoad");
