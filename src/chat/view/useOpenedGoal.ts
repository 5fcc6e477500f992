import { useEffect, useEffectEvent } from "react";
import { useGoalsStore } from "../../model/goals/goalsStore.ts";

/** Calls back with a goal of this room that some other view asks to have shown. */
export function useOpenedGoal(roomId: string, open: (rootId: string) => void): void {
  const asked = useGoalsStore(({ opening }) => (opening?.roomId === roomId ? opening : null));
  const follow = useEffectEvent((rootId: string) => open(rootId));
  useEffect(() => {
    if (!asked) return;
    useGoalsStore.setState({ opening: null });
    follow(asked.rootId);
  }, [asked]);
}
