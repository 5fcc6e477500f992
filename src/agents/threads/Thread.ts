import { type IEvent, type MatrixClient, type MatrixEvent, MatrixEventEvent, type Room } from "matrix-js-sdk";
import { decryptAgain } from "../../app/client/events/decryptAgain.ts";
import { type EventPage, fetchEditPage, fetchEventPage, placeAfter } from "../../app/client/events/eventPages.ts";
import { decryptWithEdit, toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { waitForBackgroundFetchGate } from "../../app/waiting/backgroundFetchGate.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { compareThreadEvents } from "../../model/threads/compareThreadEvents.ts";
import { threadReplies } from "../../model/threads/threadReplies.ts";
import { wasDeleted } from "./deletedEvents.ts";
import { countedThread, isUndecrypted, type ThreadEvent, toThreadEvent } from "./threadEvent.ts";
import { workThrough } from "./workThrough.ts";

const PAGE_SIZE = 50;
/** For what came since the last look, mostly one reply. */
const NEWS_PAGE_SIZE = 10;
const TOPIC_PAGES = 10;
const EDIT_PAGES = 5;
/** A whole page in one go would block the page for longer than a user should notice. */
export const DECRYPTED_AT_ONCE = 5;

const inTurn = oneAfterAnother();

/** What a later page needs of a thread that was read as a whole. */
export interface ThreadCopy {
  root: ThreadEvent;
  replies: readonly ThreadEvent[];
  newest?: string;
}

/** Which of its events a thread is to hold; "newest" for whatever is new. */
export type WantedEvent = string | "newest";

/**
 * One thread, read from its newest reply towards its oldest. What was read is kept for as long as the page lives, so
 * that a new reply costs one small request and a known one none.
 */
export class Thread {
  readonly rootId: string;
  /** Nothing when it can't be read. */
  root: ThreadEvent | undefined;
  private rootState: "unread" | "read" | "unknown" | "deleted" = "unread";
  private readonly replies = new Map<string, ThreadEvent>();
  /** The user's own replies that the server has taken. The room lacks them until a sync brings them. */
  private readonly sent = new Map<string, ThreadEvent>();
  /** Events whose keys this device lacks. The library tries them again when a key arrives. */
  private readonly undecrypted = new Map<string, MatrixEvent>();
  /** Events that were edited since they were read. */
  private readonly outdated = new Set<string>();
  private newest: string | undefined;
  /** Where the older replies go on. */
  private rest: "from the start" | { from: string } | "all read" = "from the start";
  private pagesRead = 0;
  private readonly been = new Set<string>();
  /** It was made from a copy, and nobody has looked yet at what became of it since. */
  private isCopy = false;
  /** The history from before the user joined: the server doesn't give it out, and sync brings only what is new. */
  private isHidden = false;
  private readonly client: MatrixClient;
  private readonly room: Room;

  constructor(client: MatrixClient, room: Room, rootId: string) {
    this.client = client;
    this.room = room;
    this.rootId = rootId;
  }

  /** The root was deleted, or the server knows neither it nor a reply. */
  get isGone(): boolean {
    const isUnknown = this.rootState === "unknown" && !this.isHidden;
    return this.rootState === "deleted" || (isUnknown && this.replies.size === 0 && !this.hasUndecrypted);
  }

  /** Nothing of it was asked for yet, or nothing since a gap in the sync. */
  get isUnread(): boolean {
    return (this.rest === "from the start" || this.isCopy) && !this.isHidden;
  }

  /** Nothing of it is left unread. */
  get isWhole(): boolean {
    return this.rest === "all read" && !this.isHidden && !this.hasUndecrypted;
  }

  get hasUndecrypted(): boolean {
    return this.undecrypted.size > 0;
  }

  /** The root itself while nobody has replied. */
  get newestId(): string {
    return this.newest ?? this.rootId;
  }

  /** For a later page; nothing while some of it is missing. */
  toCopy(): ThreadCopy | undefined {
    if (!this.root || !this.isWhole || this.isUnread) return undefined;
    return { root: this.root, replies: [...this.replies.values()], newest: this.newest };
  }

  /** Answers whether that told anything: what was read in this page is newer. */
  takeCopy({ root, replies, newest }: ThreadCopy): boolean {
    if (this.rest !== "from the start" || this.isHidden) return false;
    if (wasDeleted(this.client, this.rootId)) this.remove(this.rootId);
    this.root ??= root;
    if (this.rootState === "unread") this.rootState = "read";
    for (const reply of replies) this.replies.set(reply.id, reply);
    this.newest = newest;
    this.rest = "all read";
    this.isCopy = true;
    return true;
  }

  listReplies(): ThreadEvent[] {
    return [...this.replies.values(), ...this.sent.values()];
  }

  holds(eventId: string): boolean {
    return (
      this.replies.has(eventId) ||
      this.undecrypted.has(eventId) ||
      (eventId === this.rootId && this.rootState !== "unread")
    );
  }

  /** Whether this very copy of an event waits here for its key. */
  awaits(event: MatrixEvent): boolean {
    return this.undecrypted.get(event.getId() ?? "") === event;
  }

  /** Spares a request when the root is at hand already. */
  async takeRoot(event: MatrixEvent): Promise<void> {
    await decryptWithEdit(this.client, event);
    this.setRoot(event);
  }

  /** It counts at once, as the last reply. Its true time comes with the sync. */
  takeSent(event: MatrixEvent): void {
    const eventId = event.getId() ?? "";
    if (this.holds(eventId)) return;
    const last = this.listReplies().reduce((latest, { ts }) => Math.max(latest, ts), this.root?.ts ?? 0);
    this.sent.set(eventId, { ...toThreadEvent(event), ts: last + 1 });
  }

  /** One of its events was edited. */
  outdate(eventId: string): void {
    this.outdated.add(eventId);
  }

  /** One of its events was deleted. */
  remove(eventId: string): void {
    this.undecrypted.delete(eventId);
    this.outdated.delete(eventId);
    this.replies.delete(eventId);
    this.sent.delete(eventId);
    if (eventId === this.rootId) this.rootState = "deleted";
    if (eventId === this.newest) this.newest = [...this.replies.values()].toSorted(compareThreadEvents).at(-1)?.id;
  }

  /** For keys that only the backup may have by now. */
  async decryptAgain(): Promise<void> {
    for (const event of this.undecrypted.values()) {
      if (isUndecrypted(event)) await decryptAgain(this.client, event).catch(() => undefined);
    }
  }

  /** Fails when the server can't be asked; what was read until then stays. Older replies are read in part, unless all are wanted. */
  async read(wanted: Iterable<WantedEvent>, { toEnd }: { toEnd: boolean }): Promise<void> {
    await inTurn(`${this.room.roomId} ${this.rootId}`, async () => {
      if (this.isCopy) await this.catchUp();
      if (this.rootState === "unread") await this.readRoot();
      if (this.rootState === "deleted") return;
      const wantsNews = this.rest !== "from the start" && [...wanted].some((eventId) => !this.holds(eventId));
      if (wantsNews && !this.isHidden) await this.readNews();
      const pages = toEnd ? Infinity : TOPIC_PAGES;
      while (!this.isHidden && this.rest !== "all read" && this.pagesRead < pages) await this.readOlder();
      if (this.isHidden) this.add(threadReplies(this.room, this.rootId).filter((event) => !event.status));
      for (const eventId of this.outdated) await this.readAgain(eventId);
      this.sortOut();
    });
  }

  /** Few requests, where little has happened. What can't be told from them is read anew. */
  private async catchUp(): Promise<void> {
    const { roomId } = this.room;
    await waitForBackgroundFetchGate();
    const askForRoot = () => this.unlessRefused(this.client.fetchRoomEvent(roomId, this.rootId));
    const edits = await this.fetchNewEdits();
    // Where the line is lost now, the next try sees later edits first, and goes no further.
    if (edits) this.outdateEdited(edits);
    let root = await askForRoot();
    if (root && !this.holds(countedThread(root).latestId)) {
      await this.readNews();
      root = await askForRoot();
    }
    if (root) this.setRoot(await toClearEvent(this.client, roomId, root, { quiet: true }));
    const count = [...this.replies.keys(), ...this.undecrypted.keys()].filter((id) => id !== this.rootId).length;
    if (!root || !edits || count !== countedThread(root).count) this.forget();
    // While one of them is missing, nothing may be kept: the next start would go no further than later edits either.
    for (const eventId of this.outdated) await this.readAgain(eventId);
    this.isCopy = false;
  }

  /** From the newest down to one that is known. Nothing when they are more than a look at the whole thread would cost. */
  private async fetchNewEdits(): Promise<{ edits: Partial<IEvent>[]; isWhole: boolean } | undefined> {
    const edits: Partial<IEvent>[] = [];
    const been = new Set<string>();
    let from: string | undefined;
    for (let pages = 0; pages < EDIT_PAGES; pages += 1) {
      const page = await this.unlessRefused(fetchEditPage(this.client, this.room.roomId, this.rootId, from));
      if (!page?.recursion_depth) return undefined;
      edits.push(...eventsOf(page));
      from = placeAfter(page, been);
      const isKnown = (edit: Partial<IEvent>) => this.replies.get(editedIdOf(edit) ?? "")?.edit === edit.event_id;
      if (!from || eventsOf(page).some(isKnown)) return { edits, isWhole: !from };
    }
    return undefined;
  }

  private outdateEdited({ edits, isWhole }: { edits: Partial<IEvent>[]; isWhole: boolean }): void {
    // Anybody can send an edit of anything.
    const newest = new Map(edits.toReversed().map((edit) => [`${editedIdOf(edit)} ${edit.sender}`, edit.event_id]));
    for (const { id, sender, edit } of this.replies.values()) {
      const now = newest.get(`${id} ${sender}`);
      if (now !== edit && (now || isWhole)) this.outdate(id);
    }
  }

  private forget(): void {
    this.root = undefined;
    if (this.rootState !== "deleted") this.rootState = "unread";
    this.replies.clear();
    this.undecrypted.clear();
    this.outdated.clear();
    this.newest = undefined;
    this.rest = "from the start";
    this.pagesRead = 0;
    this.been.clear();
  }

  private async readRoot(): Promise<void> {
    const event = await this.findEvent(this.rootId);
    if (event) this.setRoot(event);
    else this.rootState = "unknown";
  }

  private setRoot(event: MatrixEvent): void {
    this.rootState = "read";
    this.undecrypted.delete(this.rootId);
    if (this.isDeleted(event)) this.remove(this.rootId);
    else if (isUndecrypted(event)) this.awaitKey(event);
    else this.root = toThreadEvent(event);
  }

  private async readAgain(eventId: string): Promise<void> {
    // Before the wait: another edit may come during it.
    this.outdated.delete(eventId);
    try {
      const event = await this.findEvent(eventId);
      if (event && eventId === this.rootId) this.setRoot(event);
      else if (event) this.add([event]);
    } catch (error) {
      this.outdated.add(eventId);
      throw error;
    }
  }

  /** The room's own copy, else the server's; nothing when there is none to be had. */
  private async findEvent(eventId: string): Promise<MatrixEvent | undefined> {
    // The copies from before a gap in the sync stay in the room, and know of no deletion or edit in it.
    const timeline = this.room.getUnfilteredTimelineSet().getTimelineForEvent(eventId);
    const held = timeline === this.room.getLiveTimeline() && this.room.findEventById(eventId);
    if (held) {
      await decryptWithEdit(this.client, held);
      return held;
    }
    await waitForBackgroundFetchGate();
    const raw = await this.unlessRefused(this.client.fetchRoomEvent(this.room.roomId, eventId));
    return raw && (await toClearEvent(this.client, this.room.roomId, raw, { quiet: true }));
  }

  /** From the newest down to one that is known. */
  private async readNews(): Promise<void> {
    const news: MatrixEvent[] = [];
    const been = new Set<string>();
    let newest: string | undefined;
    let from: string | undefined;
    do {
      const page = await this.fetchPage(from ? PAGE_SIZE : NEWS_PAGE_SIZE, from);
      const events = eventsOf(page);
      newest ??= events[0]?.event_id;
      const known = events.findIndex((event) => this.holds(event.event_id ?? ""));
      news.push(...(await this.toClear(known < 0 ? events : events.slice(0, known))));
      from = known < 0 ? placeAfter(page, been) : undefined;
    } while (from);
    this.newest = newest ?? this.newest;
    this.add(news);
  }

  private async readOlder(): Promise<void> {
    const from = typeof this.rest === "object" ? this.rest.from : undefined;
    const page = await this.fetchPage(PAGE_SIZE, from);
    const events = eventsOf(page);
    this.add(await this.toClear(events));
    // A copy that was taken meanwhile is older.
    if (!from) this.newest = events[0]?.event_id ?? this.newest;
    this.pagesRead += 1;
    const next = placeAfter(page, this.been);
    this.rest = next ? { from: next } : "all read";
  }

  private async fetchPage(limit: number, from: string | undefined): Promise<EventPage> {
    const { roomId } = this.room;
    return (
      (await this.unlessRefused(fetchEventPage(this.client, { roomId, rootId: this.rootId }, { limit, from }))) ?? {}
    );
  }

  /** The server's answer; nothing when it knows no such event, or keeps it from this user. */
  private async unlessRefused<Answer>(request: Promise<Answer>): Promise<Answer | undefined> {
    try {
      return await request;
    } catch (error) {
      const status = isRecord(error) ? error.httpStatus : undefined;
      if (status === 403) this.isHidden = true;
      else if (status !== 404) throw error;
      return undefined;
    }
  }

  private toClear(events: readonly Partial<IEvent>[]): Promise<MatrixEvent[]> {
    const read = (raw: Partial<IEvent>) => toClearEvent(this.client, this.room.roomId, raw, { quiet: true });
    return workThrough(events, read, DECRYPTED_AT_ONCE);
  }

  private add(events: readonly MatrixEvent[]): void {
    for (const event of events) {
      const eventId = event.getId() ?? "";
      this.replies.delete(eventId);
      this.sent.delete(eventId);
      this.undecrypted.delete(eventId);
      if (this.isDeleted(event)) continue;
      if (isUndecrypted(event)) this.awaitKey(event);
      else this.replies.set(eventId, toThreadEvent(event));
    }
  }

  private isDeleted(event: MatrixEvent): boolean {
    return event.isRedacted() || wasDeleted(this.client, event.getId() ?? "");
  }

  private awaitKey(event: MatrixEvent): void {
    this.undecrypted.set(event.getId() ?? "", event);
    this.client.reEmitter.reEmit(event, [MatrixEventEvent.Decrypted]);
  }

  /** Some may have become readable since. */
  private sortOut(): void {
    for (const [eventId, event] of this.undecrypted) {
      if (isUndecrypted(event)) continue;
      if (eventId === this.rootId) this.setRoot(event);
      else this.add([event]);
    }
  }
}

function editedIdOf({ content }: Partial<IEvent>): string | undefined {
  const relation: unknown = content?.["m.relates_to"];
  return isRecord(relation) && typeof relation.event_id === "string" ? relation.event_id : undefined;
}

function eventsOf(page: EventPage): Partial<IEvent>[] {
  return (page.chunk ?? []).filter((event) => event !== null);
}
