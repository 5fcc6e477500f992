/*
 * Puts a picked emoji into the message at a remembered range. The popover sets the caret behind it
 * and closes, while the phone variant stays open and reports the new caret through onMove.
 */
import { translate } from "../../text/translate.ts";
import { EmojiPicker } from "../emoji/EmojiPicker.tsx";
import { caretAt, type TextRange, type Writing } from "./text/writing.ts";
import { useDismiss } from "./useDismiss.ts";

interface EmojiPanelProps {
  writing: Writing;
  mobile: boolean;
  /** Where the caret stood when the panel opened. */
  range: TextRange;
  onMove(range: TextRange): void;
  onClose(): void;
}

/** A popover that closes with its pick; on a phone it stands where the keyboard stood, and stays. */
export function EmojiPanel({ writing, mobile, range, onMove, onClose }: EmojiPanelProps) {
  const panel = useDismiss(mobile ? ".composer" : '.emoji-popover, [data-testid="button-emoji"]', (byEscape) => {
    // Only Escape brings the old selection back; any other way of closing leaves the selection
    // alone.
    if (byEscape) writing.select(range);
    onClose();
  });

  function insert(emoji: string): void {
    const { length } = writing.shown().text;
    // The text may have become shorter since the range was taken, so both ends are cut to its
    // present length.
    const start = Math.min(range.start, length);
    writing.replace({ start, end: Math.min(range.end, length) }, emoji);
    const behind = caretAt(start + emoji.length);
    // The owner has to pass this back as the new range, or the next pick would use the old place
    // again.
    if (mobile) return onMove(behind);
    writing.select(behind);
    onClose();
  }

  return (
    <div
      ref={panel}
      className={mobile ? "emoji-keyboard" : "emoji-popover"}
      role={mobile ? "group" : "dialog"}
      aria-label={translate("widgets.composer.emojiPicker")}
      data-testid="emoji-picker"
    >
      <EmojiPicker variant={mobile ? "keyboard" : "popover"} autoFocusSearch={!mobile} onPick={insert} />
    </div>
  );
}
