import type { MatrixClient, Room } from "matrix-js-sdk";
import { createStore, type StoreApi } from "zustand";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { Stretch } from "./jump/stretches.ts";

/** What is known of a room for as long as its chat is on screen. Every step of the chat's work takes it first. */
export interface OpenChat {
  readonly client: MatrixClient;
  readonly room: Room;
  readonly roomId: string;
  readonly progress: StoreApi<ChatProgress>;
  /** Aborted when the chat leaves the screen. Work that has waited asks before it goes on. */
  readonly closed: AbortSignal;
  /** Rows of messages that the room doesn't hold: around one that was jumped to, or the target of an edit. */
  readonly contextRows: Map<string, TimelineEvent>;
  /** What was loaded around messages that were jumped to. Others may be missing on both sides of each. */
  readonly stretches: Stretch[];
  /** Asked for once: targets of edits (of a deleted one, by its own ID), roots of threads, reactions to a message. */
  readonly lookedUp: { editTargets: Set<string>; threadRoots: Set<string>; reactions: Set<string> };
  /** Asks for a rebuild in a moment; a burst of requests makes one. */
  readonly rebuildSoon: () => void;
  /** Asks the server for the room's threads in a moment: something is gone of which only it knows what it was. */
  readonly listThreadsSoon: () => void;
  /** The start of the room is loaded. */
  historyExhausted: boolean;
  /** The running load of older messages. */
  olderLoad?: Promise<HistoryOutcome>;
}

export type HistoryOutcome = "more" | "ended" | "failed";

/** How far the opening of a chat has come: what its view follows. */
export interface ChatProgress {
  /** From the moment the client knows the room. */
  chat?: OpenChat;
  /** There are no rows to show yet. */
  loading: boolean;
  roomNotFound: boolean;
  attaching: boolean;
  /** Older messages are loaded to fill the first screen, not because the user scrolled. */
  filling: boolean;
  isLoadingMore: boolean;
  /** How often messages were missed. A gap may have been left below what is being read. */
  repairs: number;
}

/** Rooms whose rows were built in this page. The store alone doesn't tell: unsent messages stand in it before that. */
export const builtRoomIds = new Set<string>();

export function createChatProgress(roomId: string): StoreApi<ChatProgress> {
  return createStore<ChatProgress>(() => ({
    loading: !builtRoomIds.has(roomId),
    roomNotFound: false,
    attaching: false,
    filling: false,
    isLoadingMore: false,
    repairs: 0,
  }));
}

/** Runs `work` when the calls have stopped for a while, unless the chat has closed by then. */
export function afterLastCall(closed: AbortSignal, milliseconds: number, work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  closed.addEventListener("abort", () => clearTimeout(timer));
  return () => {
    clearTimeout(timer);
    if (!closed.aborted) timer = setTimeout(work, milliseconds);
  };
}
