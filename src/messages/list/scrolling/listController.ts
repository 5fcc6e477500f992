import { createStore } from "zustand";
import { type LoadReason, loadOlderRowsFrom, type OlderRowsState } from "./olderRows.ts";
import { AUTO_LOAD_LIMIT } from "./savedPlaceSearch.ts";
import { scrollPlaces } from "./scrollPlaces.ts";
import { openScrollView, type ScrollView } from "./scrollView.ts";

/** What the list has drawn. */
interface ListInput {
  rowCount: number;
  loading: boolean;
  onLoadMore?(reason: LoadReason): Promise<boolean>;
  /** Draws more of the rows that are loaded already; absent when all are drawn. */
  drawOlder?(): void;
  /** The loaded rows don't reach back to where the user stopped reading. */
  lacksUnread: boolean;
}

export interface ListState extends OlderRowsState {
  atLatest: boolean;
  headsForLatest: boolean;
  firstSeen: string | null;
  lastSeen: string | null;
  /** Loads spent on reaching the first unread row. */
  unreadLoads: number;
  /** When the latest message was sent that the user was led to by the unread line, as long as that line is in view. */
  ledToUnread: number;
}

export type ListController = ReturnType<typeof createListController>;

/** One per open chat: it holds the scroll view, and decides when older rows are needed. */
export function createListController(roomId: string) {
  const store = createStore<ListState>(() => ({
    atLatest: scrollPlaces.get(roomId) === undefined,
    headsForLatest: false,
    firstSeen: null,
    lastSeen: null,
    unreadLoads: 0,
    ledToUnread: 0,
    announced: false,
    failed: false,
    startReached: false,
  }));
  const onChange = store.setState;
  let input: ListInput = { rowCount: 0, loading: false, lacksUnread: false };
  let frame: HTMLElement | undefined;
  let view: ScrollView | undefined;
  let older: ReturnType<typeof loadOlderRowsFrom> | undefined;
  const circumstances = () => ({ rows: input.rowCount, loading: input.loading });

  function load(reason: LoadReason): boolean {
    if (input.drawOlder && reason !== "search") {
      input.drawOlder();
      input = { ...input, loading: true, drawOlder: undefined };
      return true;
    }
    const started = older?.load(reason) ?? false;
    if (started) view?.logMove(`loadOlder atBottom=${view.position.follows}`);
    return started;
  }

  function loadWhatIsLacking(): void {
    view?.savedPlace.proceed(input.loading, () => load("search"));
    if (input.loading || !frame?.clientHeight) return;
    const { unreadLoads } = store.getState();
    if (!view || view.scroller.scrollHeight <= view.scroller.clientHeight) load("fill");
    else if (input.lacksUnread && unreadLoads < AUTO_LOAD_LIMIT) {
      if (load("search")) onChange({ unreadLoads: unreadLoads + 1 });
    } else if (view.position.isStarved) load(input.drawOlder ? "scroll" : "search");
  }

  return {
    store,
    view: () => view,

    /** The ref of the box around everything, which is there also without rows. */
    attachFrame(element: HTMLElement | null): (() => void) | undefined {
      if (!element) return undefined;
      frame = element;
      older = loadOlderRowsFrom({
        loader: () => (input.loading ? undefined : input.onLoadMore),
        rowCount: () => input.rowCount,
        isNearTop: () => view?.isNearTop() ?? false,
        onChange,
        onRetry: () => view?.logMove("retry"),
        onIdle: loadWhatIsLacking,
      });
      const sizes = new ResizeObserver(loadWhatIsLacking);
      sizes.observe(element);
      return () => {
        sizes.disconnect();
        older?.stop();
      };
    },

    attachScroller(scroller: HTMLElement | null): (() => void) | undefined {
      const rows = scroller?.querySelector<HTMLElement>(".timeline-rows");
      if (!scroller || !rows) return undefined;
      view = openScrollView(
        { scroller, rows },
        { roomId, circumstances, onChange, onWantsOlder: () => load("scroll") },
      );
      return () => {
        view?.close();
        view = undefined;
      };
    },

    /** After each drawing, before the browser paints it. */
    drawn(next: ListInput): void {
      input = next;
      view?.rowsChanged();
    },

    loadWhatIsLacking,

    searchUnreadAnew(): void {
      onChange({ unreadLoads: 0 });
      loadWhatIsLacking();
    },
  };
}
