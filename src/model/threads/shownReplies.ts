import { create } from "zustand";
import { isRequestAnswerRow } from "../cards/isRequestAnswerRow.ts";
import { threadKey, type TimelineEvent } from "../messages/timelineEvent.ts";
import { useTimelineStore } from "../messages/timelineStore.ts";

/* The server counts every reply of a thread, also the answers to cards, which show in the card and have no row. */

/** By thread key: the answers in threads that were read without being shown. */
const useReadAnswersStore = create<Readonly<Record<string, number>>>()(() => ({}));

export function noteAnswers(roomId: string, rootId: string, count: number): void {
  const key = threadKey(roomId, rootId);
  if ((useReadAnswersStore.getState()[key] ?? 0) !== count) useReadAnswersStore.setState({ [key]: count });
}

/** How many of the counted replies have a row, as far as the thread is known. */
export function useShownReplies(roomId: string, rootId: string, counted: number): number {
  const key = threadKey(roomId, rootId);
  const read = useReadAnswersStore((answers) => answers[key] ?? 0);
  const loaded = useTimelineStore((state) => countAnswers(state.timelines[key]));
  return Math.max(0, counted - Math.max(read, loaded));
}

const answersIn = new WeakMap<readonly TimelineEvent[], number>();

/** Every bubble asks at every change of any chat. */
function countAnswers(rows: readonly TimelineEvent[] | undefined): number {
  if (!rows) return 0;
  const count = answersIn.get(rows) ?? rows.filter(isRequestAnswerRow).length;
  answersIn.set(rows, count);
  return count;
}
