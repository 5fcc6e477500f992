import { ArrowDown, ArrowUp, AtSign, LoaderCircle } from "lucide-react";
import type { MouseEvent } from "react";
import { useStore } from "zustand";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { returnToWriting } from "../../media/composer/lastUsed.ts";
import { leaveFocus } from "../../media/composer/leaveFocus.ts";
import { translate } from "../../text/translate.ts";
import type { JumpToUnread } from "../unread/useJumpToUnread.ts";
import { useUnreadBelow } from "../unread/useUnreadBelow.ts";
import type { ListController } from "./scrolling/listController.ts";

interface FloatingButtonProps {
  roomId: string;
  controller: ListController;
  mentions?: { count: number; open(): void };
  unread?: JumpToUnread;
  /** Where either of them lies. */
  leadsDown: boolean;
  /** When the latest message was sent. */
  latestAt: number;
}

/** The one way on that matters most: to a mention, to the first unread message, or to the latest. */
export function FloatingButton({ roomId, controller, mentions, unread, leadsDown, latestAt }: FloatingButtonProps) {
  const offersLatest = useStore(controller.store, (state) => state.headsForLatest && !state.atLatest);
  const ledToUnread = useStore(controller.store, (state) => state.ledToUnread >= latestAt);
  const unreadBelow = useUnreadBelow(roomId, controller);
  const Arrow = leadsDown ? ArrowDown : ArrowUp;
  if (mentions) {
    const label = translate("widgets.timeline.mentions", { count: mentions.count });
    return (
      <button
        type="button"
        className="float"
        aria-label={label}
        onMouseDown={leaveFocus}
        onClick={mentions.open}
        data-testid="button-jump-to-mention"
      >
        <AtSign className="icon s16" aria-hidden />
        {mentions.count}
        <Arrow className="icon s16" aria-hidden />
      </button>
    );
  }
  if (unread) {
    const { count, jumping, jump } = unread;
    return (
      <button
        {...guardPresses()}
        type="button"
        value="unread"
        className="float"
        aria-busy={jumping}
        onMouseDown={leaveFocus}
        onClick={jump}
        data-testid="button-jump-to-unread"
      >
        {count > 0 ? translate("widgets.timeline.unreadAbove", { count }) : translate("widgets.timeline.jumpToUnread")}
        {jumping ? <LoaderCircle className="icon s16 spin" aria-hidden /> : <Arrow className="icon s16" aria-hidden />}
      </button>
    );
  }
  // A second press on the way to the unread line would run past all that is unread. What comes in later is news.
  if (ledToUnread || (!offersLatest && unreadBelow === 0)) return null;

  function showLatest(event: MouseEvent): void {
    controller.view()?.scrollToLatest();
    // The button goes, and with it the focus that the keyboard gave it. Another box keeps what it has.
    const focused = document.activeElement;
    if (focused === document.body || focused === event.currentTarget) returnToWriting(roomId);
  }
  return (
    <button
      {...guardPresses()}
      type="button"
      value="latest"
      className={unreadBelow > 0 ? "float" : "float round"}
      title={translate("widgets.timeline.scrollToLatest")}
      onMouseDown={leaveFocus}
      onClick={showLatest}
      data-testid="button-scroll-to-latest"
    >
      {unreadBelow > 0 && translate("widgets.timeline.unreadAbove", { count: unreadBelow })}
      <ArrowDown className={unreadBelow > 0 ? "icon s16" : "icon"} aria-hidden />
    </button>
  );
}
