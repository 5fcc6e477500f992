import { useLayoutEffect, useRef, useState } from "react";
import { shallow } from "zustand/shallow";
import { useMessageFocusStore } from "../../../model/messages/messageFocusStore.ts";
import { type ScrollOffer, type ThreadScroll, watchThreadScroll } from "./threadScroll.ts";

interface ThreadScrollInput {
  firstUnreadId?: string;
  /** Older replies may still come. */
  loading: boolean;
  lastId?: string;
  lastIsOwn: boolean;
}

/** Opens a thread at its first unread reply, else at its latest. */
export function useThreadScroll({ firstUnreadId, loading, lastId, lastIsOwn }: ThreadScrollInput) {
  const areaRef = useRef<HTMLDivElement>(null);
  const scroll = useRef<ThreadScroll>(undefined);
  const opening = useRef(true);
  const [offer, setOffer] = useState<ScrollOffer>({ unread: false, first: false, latest: false });

  useLayoutEffect(() => {
    if (!areaRef.current) return undefined;
    opening.current = true;
    scroll.current = watchThreadScroll(areaRef.current, (next) => setOffer((old) => (shallow(old, next) ? old : next)));
    return scroll.current.stop;
  }, []);

  useLayoutEffect(() => {
    if (lastId) scroll.current?.followReply(lastIsOwn);
  }, [lastId, lastIsOwn]);

  useLayoutEffect(() => {
    scroll.current?.setFirstUnread(firstUnreadId);
    // Neither a reply that arrives later, nor one that is unread when another was asked for, takes the view away.
    if (opening.current && !useMessageFocusStore.getState().target) scroll.current?.toUnread();
    opening.current &&= loading;
  }, [firstUnreadId, loading]);

  return {
    areaRef,
    offer,
    toUnread: () => scroll.current?.toUnread(),
    toFirst: () => scroll.current?.toFirst(),
    toLatest: () => scroll.current?.toLatest(),
  };
}
