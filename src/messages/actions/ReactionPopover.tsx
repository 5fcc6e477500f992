import { DismissableLayer } from "radix-ui/internal";
import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { EmojiPicker } from "../../media/emoji/EmojiPicker.tsx";
import { translate } from "../../text/translate.ts";

interface ReactionPopoverProps {
  place: { top: number; left: number };
  opener: HTMLElement;
  onPick: (emoji: string) => void;
  onClose: () => void;
}

/** The picker that the toolbar opens. It would stay behind when the user scrolls the chat, so that closes it. */
export function ReactionPopover({ place, opener, onPick, onClose }: ReactionPopoverProps) {
  const popover = useRef<HTMLDivElement>(null);
  // A key has it on the opener; a click leaves it with whoever is writing.
  const [focusBefore] = useState(() => document.activeElement);

  useCloseOnBack(true, onClose);
  useEffect(() => {
    const closeUnlessInside = ({ target }: Event) => {
      if (!(target instanceof Node && popover.current?.contains(target))) onClose();
    };
    // A list also scrolls by itself, for a new message. Keys and fingers that scroll it leave the picker first.
    const options = { capture: true, passive: true };
    addEventListener("wheel", closeUnlessInside, options);
    return () => removeEventListener("wheel", closeUnlessInside, options);
  }, [onClose]);

  function closeAndGoBack(): void {
    onClose();
    if (focusBefore instanceof HTMLElement) focusBefore.focus({ preventScroll: true });
  }

  return createPortal(
    <DismissableLayer.Root
      ref={popover}
      role="dialog"
      aria-label={translate("widgets.message.addReaction")}
      className="reaction-popover"
      style={place}
      onEscapeKeyDown={(event) => {
        event.stopPropagation();
        closeAndGoBack();
      }}
      // The button that opened it closes it by itself.
      onPointerDownOutside={({ target }) => !(target instanceof Node && opener.contains(target)) && onClose()}
    >
      <EmojiPicker
        autoFocusSearch
        onPick={(emoji) => {
          onPick(emoji);
          closeAndGoBack();
        }}
      />
    </DismissableLayer.Root>,
    document.body,
  );
}
