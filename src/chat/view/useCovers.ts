import { useCallback, useState } from "react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";

export type ChatTab = "chat" | "goals" | "files";

/** What lies over the messages of a chat: another tab, there perhaps one goal, and over all of it the search. */
interface Covers {
  tab: ChatTab;
  goalId?: string;
  searching: boolean;
  showTab(tab: ChatTab): void;
  showMessages(): void;
  showGoal(goalId: string): void;
  closeGoal(): void;
  openSearch(): void;
  closeSearch(): void;
}

export function useCovers(): Covers {
  const [tab, setTab] = useState<ChatTab>("chat");
  const [goalId, setGoalId] = useState<string>();
  const [searching, setSearching] = useState(false);

  const show = useCallback((tab: ChatTab, goalId?: string) => {
    setTab(tab);
    setGoalId(goalId);
    setSearching(false);
  }, []);
  const showMessages = useCallback(() => show("chat"), [show]);
  const showGoal = useCallback((goalId: string) => show("goals", goalId), [show]);
  const closeGoal = useCallback(() => setGoalId(undefined), []);
  const openSearch = useCallback(() => setSearching(true), []);
  const closeSearch = useCallback(() => setSearching(false), []);

  // The phone's back button takes them off one by one.
  useCloseOnBack(tab !== "chat", showMessages);
  useCloseOnBack(goalId !== undefined, closeGoal);
  useCloseOnBack(searching, closeSearch);
  return { tab, goalId, searching, showTab: show, showMessages, showGoal, closeGoal, openSearch, closeSearch };
}
