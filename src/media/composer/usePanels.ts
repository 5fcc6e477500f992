import { useLayoutEffect, useRef, useState } from "react";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import type { TextRange } from "./text/writing.ts";
import type { Composer } from "./useComposer.ts";
import { useKeyboardHeight } from "./useKeyboardHeight.ts";

export type Panels = ReturnType<typeof usePanels>;

/** What the buttons of the input row open. */
export function usePanels({ writing, field, selection }: Composer) {
  const mobile = useIsMobileLayout();
  useKeyboardHeight(mobile);
  const [attachOpen, setAttachOpen] = useState(false);
  const attachButton = useRef<HTMLButtonElement>(null);
  /** Where the next emoji goes, while their panel is open. */
  const [emojiRange, setEmojiRange] = useState<TextRange>();

  useLayoutEffect(() => {
    const box = field.current;
    // A box without the focus doesn't follow what is put in at its end.
    if (mobile && box && emojiRange?.end === box.value.length) box.scrollTo(0, box.scrollHeight);
  }, [mobile, field, emojiRange]);

  function closeAttach(byEscape: boolean): void {
    setAttachOpen(false);
    if (byEscape) attachButton.current?.focus();
  }

  function toggleEmoji(): void {
    if (emojiRange) writing.select(emojiRange);
    else if (mobile) field.current?.blur();
    setEmojiRange(emojiRange ? undefined : selection());
  }

  return {
    mobile,
    attachOpen,
    attachButton,
    toggleAttach: () => setAttachOpen(!attachOpen),
    closeAttach,
    emojiRange,
    setEmojiRange,
    toggleEmoji,
    closeEmoji: () => setEmojiRange(undefined),
  };
}
