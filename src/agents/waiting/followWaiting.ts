import { ClientEvent, type IEvent, type MatrixClient, type MatrixEvent, Method } from "matrix-js-sdk";
import { answers } from "../../app/client/answers.ts";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { hasSynced } from "../../app/client/waitForInitialSync.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { waitForBackgroundFetchGate } from "../../app/waiting/backgroundFetchGate.ts";
import { useWaitingFound } from "../../model/cards/useIsLooking.ts";
import { followThreads } from "../threads/followThreads.ts";
import { workThrough } from "../threads/workThrough.ts";

const NOTES_EVENT_TYPE = "com.wyndlark.waiting_requests";
/** Anybody can ask for something, and a start looks each of them up. */
const NOTED_LIMIT = 100;
/** The most that the server gives at once. In a busy account, a hundred are from the last few minutes. */
const NOTIFICATIONS = 500;

type Kind = "cards" | "topics";
/** The rooms, by the event IDs of what waits in them. */
export type Waiting = Readonly<Record<string, string>>;

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [NOTES_EVENT_TYPE]: { [kind in Kind]?: Waiting };
  }
}

/** What the device knows of one kind of thing that can wait for the user. */
interface WaitingThings {
  kind: Kind;
  store: { subscribe(changed: () => void): () => void };
  list(): Waiting;
  /** Surely so: neither unknown nor only answered on this device. */
  isOver(eventId: string, roomId: string): boolean;
  /** Finds out how it stands with one that waited here or on another device. It never fails. */
  lookUp(eventId: string, roomId: string): Promise<unknown>;
  /** The user was notified of this message. */
  take(event: MatrixEvent): unknown;
}

interface WaitingFollower {
  /** Finds again what the account notes. */
  recall(): Promise<void>;
  stop(): void;
}

/**
 * Finds what waits for the user where the sync has left it out: among what they were notified of, and in the notes of their
 * account. The server forgets notifications that were read, so each device notes there what it knows to wait.
 */
export function followWaiting(client: MatrixClient, things: WaitingThings): WaitingFollower {
  const { kind, store, list, isOver, lookUp, take } = things;
  let stopped = false;
  /** Before that, a kept copy may say that something waits which is long over. */
  let recalled = false;
  let planned = false;
  let noting = Promise.resolve();

  function readNotes(content: unknown = client.getAccountData(NOTES_EVENT_TYPE)?.getContent()): Waiting {
    // Any client of the user writes this record.
    const notes = isRecord(content) && isRecord(content[kind]) ? Object.entries(content[kind]) : [];
    return Object.fromEntries(notes.filter((note): note is [string, string] => typeof note[1] === "string"));
  }

  /**
   * The notes as they should be, or nothing to leave them. What is over goes only along with something new, or when a device
   * starts: two that disagree about it would write for ever.
   */
  function updateNotes(notes: Waiting, tidy: boolean): Waiting | undefined {
    const left = Object.entries(notes).filter((note) => !isOver(...note));
    const added = Object.entries(list())
      .filter(([eventId]) => !notes[eventId])
      .slice(0, Math.max(0, NOTED_LIMIT - left.length));
    const isTidy = !tidy || left.length === Object.keys(notes).length;
    return added.length === 0 && isTidy ? undefined : Object.fromEntries([...left, ...added]);
  }

  async function note(tidy: boolean): Promise<void> {
    if (stopped || !recalled || !updateNotes(readNotes(), tidy)) return;
    try {
      await changeAccountData(client, NOTES_EVENT_TYPE, (content) => {
        const notes = updateNotes(readNotes(content), tidy);
        return notes && { ...content, [kind]: notes };
      });
    } catch (error) {
      // The next change brings another try.
      console.warn("[waiting] Couldn't note what waits:", error);
    }
  }

  /** Changes come by the hundred when a client starts. */
  function noteSoon(): void {
    if (planned) return;
    planned = true;
    noting = noting.then(() => {
      planned = false;
      return note(false);
    });
  }

  async function recall(): Promise<void> {
    await waitForBackgroundFetchGate();
    const waiting = Object.entries({ ...readNotes(), ...list() });
    await workThrough(waiting, async (one) => !stopped && (await lookUp(...one)));
    recalled = true;
    await note(true);
  }

  async function readNotifications(): Promise<void> {
    try {
      const events = await fetchNotifiedMessages();
      if (!stopped) await Promise.all(events.map(take));
    } catch (error) {
      // The next gap asks again, and so does the next start.
      console.warn("[waiting] Couldn't read the notifications:", error);
    }
  }

  async function findAll(): Promise<void> {
    await Promise.all([readNotifications(), recall()]);
    if (!stopped) useWaitingFound.setState({ [kind]: true });
  }

  const onSync = () => {
    if (!hasSynced(client)) return;
    client.off(ClientEvent.Sync, onSync);
    void findAll();
  };
  // Another device may have written its notes over this one's.
  const onAccountData = (event: MatrixEvent) => {
    if (event.getType() === NOTES_EVENT_TYPE) noteSoon();
  };
  client.on(ClientEvent.Sync, onSync).on(ClientEvent.AccountData, onAccountData);
  onSync();
  const stopFollowing = [store.subscribe(noteSoon), followThreads(client, { onGaps: () => void findAll() })];
  return {
    recall,
    stop() {
      stopped = true;
      useWaitingFound.setState({ [kind]: false });
      client.off(ClientEvent.Sync, onSync).off(ClientEvent.AccountData, onAccountData);
      for (const stop of stopFollowing) stop();
    },
  };
}

interface NotificationsPage {
  notifications?: { room_id: string; event: Partial<IEvent>; read?: boolean }[];
  next_token?: string;
}

/** Those who want them at the same moment share one request. */
const fetchNotifiedMessages = (): Promise<readonly MatrixEvent[]> =>
  answers.query({
    queryKey: ["notified"],
    staleTime: 0,
    gcTime: 0,
    structuralSharing: false,
    async queryFn() {
      const client = requireClient();
      const ask = (more?: { from: string; only: "highlight" }) =>
        client.http.authedRequest<NotificationsPage>(Method.Get, "/notifications", {
          limit: String(NOTIFICATIONS),
          ...more,
        });
      const { notifications = [], next_token: from } = await ask();
      if (from && notifications.length >= NOTIFICATIONS) {
        // Further back, only what names the user is worth reading. What they have read of it is in the notes.
        const { notifications: older = [] } = await ask({ from, only: "highlight" });
        notifications.push(...older.filter(({ read }) => !read));
      }
      const events: MatrixEvent[] = [];
      for (const { room_id: roomId, event } of notifications) {
        // What was asked in a chat that the user has left is still among them, and would show until all are read.
        if (client.getRoom(roomId)) events.push(await toClearEvent(client, roomId, event));
      }
      return events;
    },
  });
