import { create } from "zustand";
import { orderTimelineEvents } from "./orderTimelineEvents.ts";
import type { TimelineEvent } from "./timelineEvent.ts";
import { updateEventInList, type UpdateOptions } from "./updateEventInList.ts";

interface TimelineUpdate {
  eventId: string;
  updates: Partial<TimelineEvent>;
  options?: UpdateOptions;
}

interface TimelineState {
  /** By room ID, or by thread key. */
  timelines: Readonly<Record<string, readonly TimelineEvent[]>>;
  /** A row that is there already is not added again. */
  addEvent(key: string, event: TimelineEvent): void;
  setTimeline(key: string, events: readonly TimelineEvent[]): void;
  /** Several lists in one change, each in the order given. One that holds the same rows as before stays as it is. */
  replaceTimelines(lists: ReadonlyMap<string, readonly TimelineEvent[]>): void;
  getTimeline(key: string): readonly TimelineEvent[];
  /** The ID may also be the transaction ID of an own message. Contents are merged: to take a key out of one, set the whole timeline. */
  updateTimelineEvent(key: string, eventId: string, updates: Partial<TimelineEvent>, options?: UpdateOptions): void;
  /** Several at once, for subscribers one change. */
  updateTimelineEvents(key: string, batch: readonly TimelineUpdate[]): void;
}

const NO_EVENTS: readonly TimelineEvent[] = [];

const isSameRow = (one: TimelineEvent, other: TimelineEvent): boolean =>
  one.eventId === other.eventId || (other.stableId !== undefined && one.stableId === other.stableId);

const isSameList = (old: readonly TimelineEvent[] | undefined, rows: readonly TimelineEvent[]): boolean =>
  old?.length === rows.length && old.every((row, index) => row === rows[index]);

/** The rows of every chat and thread shown since the page was loaded. */
export const useTimelineStore = create<TimelineState>()((set, get) => {
  /** Subscribers hear of it only when the list is a new one. */
  function store(key: string, events: readonly TimelineEvent[]): void {
    set((state) => (state.timelines[key] === events ? state : { timelines: { ...state.timelines, [key]: events } }));
  }

  return {
    timelines: {},

    addEvent(key, event) {
      const events = get().getTimeline(key);
      if (events.some((known) => isSameRow(known, event))) return;
      store(key, event.sendStatus ? [...events, event] : orderTimelineEvents([...events, event]));
    },

    setTimeline: (key, events) => store(key, orderTimelineEvents(events)),

    replaceTimelines(lists) {
      const { timelines } = get();
      const changed = [...lists].filter(([key, rows]) => !isSameList(timelines[key], rows));
      if (changed.length > 0) set({ timelines: { ...timelines, ...Object.fromEntries(changed) } });
    },

    getTimeline: (key) => get().timelines[key] ?? NO_EVENTS,

    updateTimelineEvent(key, eventId, updates, options) {
      const events = get().timelines[key];
      if (events) store(key, updateEventInList(events, eventId, updates, options));
      else console.warn("[TimelineStore] updateTimelineEvent: timeline not found for roomId:", key);
    },

    updateTimelineEvents(key, batch) {
      const events = get().timelines[key];
      if (!events) return;
      store(
        key,
        batch.reduce(
          (list, { eventId, updates, options }) => updateEventInList(list, eventId, updates, options),
          events,
        ),
      );
    },
  };
});

/** The rows of one chat or thread; the view follows those only. */
export function useTimeline(key: string): readonly TimelineEvent[] {
  return useTimelineStore((state) => state.timelines[key] ?? NO_EVENTS);
}
