import { Reply } from "lucide-react";
import {
  type DOMAttributes,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useRef,
  useState,
} from "react";
import { classNames } from "../../app/ui/classNames.ts";
import { type GroupPosition, messageClasses } from "../../model/messages/groupPosition.ts";
import { HoverToolbar } from "./HoverToolbar.tsx";
import { isOutsideTarget } from "./isOutsideTarget.ts";
import type { MessageFacts } from "./menuEntries.ts";
import { MessageActions, type MenuRequest } from "./MessageActions.tsx";
import { placeReactionPicker, type ToolbarFit, toolbarFit } from "./placement.ts";
import { ReactionPopover } from "./ReactionPopover.tsx";
import { useLongPress } from "./useLongPress.ts";
import { SWIPE_THRESHOLD_PX, useSwipeToReply } from "./useSwipeToReply.ts";

interface ActionRowProps extends MessageFacts {
  position?: GroupPosition;
  surface: RefObject<HTMLElement | null>;
  phone: boolean;
  className?: string;
  children: ReactNode;
}

/** The row around a bubble, with every way to its actions. Nothing of those is mounted until it is asked for. */
export function ActionRow({ position, surface, phone, className, children, ...facts }: ActionRowProps) {
  const { row, own, handlers } = facts;
  const column = useRef<HTMLDivElement>(null);
  const [fit, setFit] = useState<ToolbarFit>();
  const [menu, setMenu] = useState<MenuRequest>();
  const [picker, setPicker] = useState<{ place: { top: number; left: number }; opener: HTMLElement }>();
  const readable = !row.decryptionError;

  function openMenu(anchor?: HTMLElement, mode: MenuRequest["mode"] = "all"): void {
    if (surface.current) setMenu({ surface: surface.current, anchor, mode, fit });
  }

  function togglePicker(opener: HTMLElement): void {
    const toolbar = (opener.parentElement ?? opener).getBoundingClientRect();
    const place = placeReactionPicker(toolbar, own, { width: innerWidth, height: innerHeight });
    setPicker(picker ? undefined : { place, opener });
  }

  const press = useLongPress(() => openMenu());
  const swipe = useSwipeToReply(phone && readable && handlers.onReply ? () => handlers.onReply?.(row) : undefined);

  function fitOf(row: Element): ToolbarFit | undefined {
    return column.current
      ? toolbarFit(row.getBoundingClientRect(), column.current.getBoundingClientRect(), own)
      : undefined;
  }

  /** The first report of a size can come when the pointer has left again. */
  function refitToolbar(row: Element): void {
    setFit((shown) => shown && fitOf(row));
  }

  function showToolbar(event: SyntheticEvent): void {
    if (!isOutsideTarget(event)) setFit(fitOf(event.currentTarget));
  }

  const hover: DOMAttributes<HTMLElement> = {
    // Not on entering: rows that scroll past a resting pointer would each build a toolbar.
    onPointerMove(event) {
      press.onPointerMove?.(event);
      if (!fit) showToolbar(event);
    },
    onFocus(event) {
      // A menu that is dismissed gives the focus back, wherever the pointer is by then.
      if (event.target.matches(":focus-visible") || event.currentTarget.matches(":hover")) showToolbar(event);
    },
    onPointerLeave: () => setFit(undefined),
    onBlur({ currentTarget, relatedTarget }) {
      // The focus comes back to the toolbar when its menu or picker closes.
      if (!menu && !picker && !currentTarget.contains(relatedTarget) && !currentTarget.matches(":hover"))
        setFit(undefined);
    },
  };

  function onKeyDown(event: KeyboardEvent): void {
    if (isOutsideTarget(event)) return;
    // In a wide window, whoever clicked on a message may be about to send their own. There, Tab leads to the toolbar.
    if (phone && event.key === "Enter" && event.target === surface.current) {
      // Else the key would go on to press what has the focus by then.
      event.preventDefault();
      openMenu();
    }
    if (event.key === "Escape" && !phone) {
      surface.current?.focus({ preventScroll: true });
      setFit(undefined);
    }
  }

  const shownFit = menu ? menu.anchor && menu.fit : fit;
  const classes = classNames(messageClasses(own, position), className);
  return (
    <>
      <div
        className={classNames(classes, own && row.sendStatus === "failed" && "failed", menu && "menu-open")}
        data-testid="message-bubble"
        data-swipe={swipe.handlers && (swipe.offset > 0 ? "pulled" : "")}
        {...(readable && { ...press, ...swipe.handlers, ...(!phone && hover), onKeyDown })}
      >
        {swipe.offset > 0 && <SwipeMark offset={swipe.offset} />}
        <div ref={column} className="column" style={swipe.offset > 0 ? { translate: swipe.offset } : undefined}>
          {children}
          {shownFit && !phone && (
            <HoverToolbar
              fit={shownFit}
              menuOpen={!!menu}
              facts={facts}
              onReact={togglePicker}
              onMore={openMenu}
              onRowResize={refitToolbar}
            />
          )}
        </div>
      </div>
      {picker && !menu && (
        <ReactionPopover
          {...picker}
          onPick={(emoji) => handlers.onReact?.(row.eventId, emoji)}
          onClose={() => setPicker(undefined)}
        />
      )}
      {menu && (
        <MessageActions
          request={menu}
          facts={facts}
          phone={phone}
          rowClasses={classes}
          onDone={(chosen) => {
            setMenu(undefined);
            if (chosen) setFit(undefined);
          }}
        />
      )}
    </>
  );
}

function SwipeMark({ offset }: { offset: number }) {
  return (
    <span
      className={classNames("swipe-mark", offset >= SWIPE_THRESHOLD_PX && "armed")}
      style={{ left: Math.min(offset / 2, 30), opacity: (offset - 20) / 40 }}
    >
      <Reply className="icon s16" aria-hidden />
    </span>
  );
}
