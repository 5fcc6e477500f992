import { Dialog } from "radix-ui";
import { DismissableLayer } from "radix-ui/internal";
import { type KeyboardEvent, type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { pressEscape } from "../native/pressEscape.ts";
import { useCloseOnBack } from "../native/useCloseOnBack.ts";
import { classNames } from "./classNames.ts";
import { notePress, swallowEcho } from "./overlay/swallowEcho.ts";
import { useAnchorPlacement } from "./overlay/useAnchorPlacement.ts";
import { useCallBars } from "./overlay/useCallBars.ts";
import { isTyping, useTurnByTab } from "./overlay/useTurnByTab.ts";

export type OverlayVariant = "dialog" | "confirm" | "context" | "lightbox" | "lifted" | "page" | "settings" | "drawer";

interface OverlayProps {
  open: boolean;
  /** Asked by Escape, a press outside and the phone's back button. The caller decides, and may stay open. */
  onClose: () => void;
  /** Names the dialog for assistive technology. */
  title: string;
  children?: ReactNode;
  variant?: OverlayVariant;
  /** The element that a "context" overlay stands beside. */
  anchor?: Element | null;
  className?: string;
  /** The content shows the title itself, in an `OverlayTitle`. */
  visibleTitle?: boolean;
  /** Asked after closing: false leaves the focus where it is. */
  shouldReturnFocus?: () => boolean;
  /** A "context" overlay rather covers its anchor than be cut short. */
  whole?: boolean;
  washTestId?: string;
  /** "alertdialog" for what can't wait. */
  role?: "dialog" | "alertdialog";
  /** Opens by itself: whoever is typing goes on where they are, until they turn to it by a click or Tab. */
  unasked?: boolean;
}

const KEYBOARD_AWARE: ReadonlySet<OverlayVariant> = new Set(["dialog", "page", "drawer"]);

const usesTouch = () => matchMedia("(pointer: coarse)").matches;

/**
 * Where the focus belongs after a dialog that gives way to the next: what had it in the first is gone by then. It holds
 * until the first has faded, for the next may have to load.
 */
let handedOn: Element | null = null;

/** What asked for the focus while a dialog that is just closing still held on to it. */
let refusedField: Element | null = null;

/** Everything that opens over the page: dialogs, sheets, menus, viewers. */
export function Overlay({
  open,
  onClose,
  title,
  children,
  variant = "dialog",
  anchor = null,
  className,
  visibleTitle = false,
  shouldReturnFocus,
  whole = false,
  washTestId,
  role = "dialog",
  unasked = false,
}: OverlayProps) {
  const [content, setContent] = useState<HTMLElement | null>(null);
  const opener = useRef<Element | null>(null);
  useAnchorPlacement(variant === "context" && open ? content : null, anchor, whole);
  useCallBars(open && variant === "lightbox");
  useTurnByTab(unasked && open ? content : null);
  useCloseOnBack(open, () => content && pressEscape(content));

  function rememberOpener(): () => void {
    opener.current ??= handedOn ?? document.activeElement;
    return () => {
      swallowEcho();
      // A question that closes together with its dialog comes after it, and was opened from inside.
      handedOn ??= opener.current;
    };
  }

  function focusContent(event: Event): void {
    if (variant === "context" && !usesTouch()) return;
    event.preventDefault();
    if (unasked && isTyping()) return;
    const surface = event.currentTarget;
    if (surface instanceof HTMLElement && !surface.contains(document.activeElement)) {
      const field = refusedField instanceof HTMLElement && surface.contains(refusedField) ? refusedField : surface;
      field.focus({ preventScroll: true });
    }
  }

  function returnFocus(event: Event): void {
    event.preventDefault();
    const element = opener.current;
    opener.current = null;
    if (handedOn === element) handedOn = null;
    // What has taken the focus meanwhile keeps it, such as the dialog that follows.
    const isFree = document.activeElement === null || document.activeElement === document.body;
    if (!isFree || shouldReturnFocus?.() === false || !(element instanceof HTMLElement)) return;
    if (element.isConnected && element.getClientRects().length > 0) element.focus();
  }

  function closeOnEscape(event: KeyboardEvent): void {
    if (event.key !== "Escape" || event.defaultPrevented || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    event.stopPropagation();
    onClose();
  }

  /** For a key pressed while the focus is in no dialog at all. */
  function closeOnLostEscape(event: globalThis.KeyboardEvent): void {
    if (event.target instanceof Element && event.target.closest('[role$="dialog"]')) return;
    event.preventDefault();
    event.stopPropagation();
    onClose();
  }

  return (
    <Dialog.Root open={open} onOpenChange={(next) => !next && onClose()}>
      {open && <BeforeContent onMount={rememberOpener} />}
      <Dialog.Portal>
        <Dialog.Overlay
          className="overlay-wash"
          data-for={variant}
          data-testid={washTestId}
          onPointerDownCapture={notePress}
          // A press beside a dialog that stays open, to ask something first, must not take the focus out of it.
          onMouseDown={(event) => event.preventDefault()}
        />
        <Dialog.Content
          ref={setContent}
          role={role}
          // A viewer is black in both themes.
          className={classNames("overlay", variant === "lightbox" && "dark", className)}
          aria-describedby={undefined}
          onOpenAutoFocus={focusContent}
          onCloseAutoFocus={returnFocus}
          onBlurCapture={({ relatedTarget }) => {
            if (!open) refusedField = relatedTarget;
          }}
          onPointerDownCapture={notePress}
          onKeyDown={closeOnEscape}
          data-overlay-variant={variant}
          data-keyboard-aware={KEYBOARD_AWARE.has(variant) ? "" : undefined}
          data-centred-dialog={variant === "confirm" ? "" : undefined}
        >
          {!visibleTitle && <Dialog.Title className="sr-only">{title}</Dialog.Title>}
          {children}
          {/* An empty layer above the dialog's own, which would take Escape before the content has seen it. */}
          <DismissableLayer.Root hidden onEscapeKeyDown={closeOnLostEscape} />
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/** A field in the content may take the focus while it mounts. What stands before the content runs first. */
function BeforeContent({ onMount }: { onMount(): () => void }) {
  const mount = useEffectEvent(onMount);
  useLayoutEffect(() => mount(), []);
  return null;
}

/** The title of an overlay that shows it itself. */
export const OverlayTitle = Dialog.Title;

/** Escape then belongs to the input method, which drops the characters being composed. */
function isComposing(event: globalThis.KeyboardEvent): boolean {
  return event.isComposing || event.keyCode === 229;
}
