/*
 * Compares each state of the store with the one before it and calls the owner's callbacks for what
 * differs.
 */
import { useEffect, useEffectEvent } from "react";
import type { TimelineProps } from "../timelineProps.ts";
import type { ListController, ListState } from "./listController.ts";

/** Tells the owner where the user is, without drawing the list anew for it. */
export function usePositionReports({ store }: ListController, owner: TimelineProps): void {
  const report = useEffectEvent((state: ListState, before?: ListState) => {
    if (state.atLatest !== before?.atLatest) owner.onAtLatestChange?.(state.atLatest);
    const { firstSeen, lastSeen } = state;
    // The first report has no `before`: a `lastSeen` of null then counts as unchanged and isn't
    // told.
    if (lastSeen !== (before?.lastSeen ?? null)) owner.onLastSeenChange?.(lastSeen);
    if (firstSeen && lastSeen && (firstSeen !== before?.firstSeen || lastSeen !== before.lastSeen))
      owner.onRowsInView?.(firstSeen, lastSeen);
  });
  useEffect(() => {
    // `subscribe` tells only of later changes, so the present state goes out first.
    report(store.getState());
    return store.subscribe((state, before) => report(state, before));
  }, [store]);
}
