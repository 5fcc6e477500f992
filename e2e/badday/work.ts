/*
 * Sends random changes of topics, goals and requests to a room through three peers, and keeps a
 * model of what these must add up to. A step draws its target from the model, sends through a
 * peer, and records the result once the send has come back. Where a thread stands is not stored
 * but worked out from the changes that still count, so an edit or a deletion only has to alter its
 * record. The public steps share the model, the counter and the source of chance, so one must be
 * awaited before the next begins. In the end listed() gives the expected entries in the same form
 * as readWork reads them from a page.
 */
import { isDeepStrictEqual } from "node:util";
import {
  buildGoalDescriptionContent,
  buildGoalNotesContent,
  buildGoalSavedContent,
  buildGoalStatusContent,
} from "../../src/model/goals/buildGoalContent.ts";
import type { Waiting } from "../../src/agents/waiting/followWaiting.ts";
import type { GoalStatus } from "../../src/model/goals/goalContent.ts";
import type { TopicStatus } from "../../src/model/topics/topicContent.ts";
import type { Page } from "@playwright/test";
import { buildTopicUpdate, type TopicUpdate } from "../../src/model/topics/topicUpdate.ts";
import { type Asked, cardOf, request } from "../cards/cards.ts";
import { reply, startGoal, writeBrief } from "../goals/steps.ts";
import { expect } from "../harness/journey.ts";
import type { Peer, ReadEvent } from "../harness/peer.ts";
import { changeTopic, startTopic } from "../topics/topics.ts";
import { between, type Chance, drawKind, pickFrom } from "./chance.ts";
import { openChat } from "./readings.ts";
import { type Listed, openTopics } from "./workReadings.ts";

const IN_PAGE: readonly ["open", "working", "done"] = ["open", "working", "done"];

/** Whoever changes something, the first of them on another device than the one that is watched. */
type Workers = readonly [ann: Peer, bo: Peer, heron: Peer];

/**
 * One event sent into a thread. Without a title or status, as for a new owner or a goal's notes,
 * it moves nothing but can still be drawn for deletion.
 */
interface Change {
  id: string;
  /**
   * A place among the workers, not a user ID. Edits and deletions are sent by this same worker, as
   * Matrix lets nobody edit another's message.
   */
  writer: number;
  title?: string;
  status?: TopicStatus | GoalStatus;
  /**
   * The place of whoever is needed. Ann's is 0, so compare it with === and don't test whether it
   * is truthy.
   */
  needs?: number;
  deleted?: boolean;
}

type State = Pick<Change, "title" | "status" | "needs">;

/** A topic or a goal. */
interface Thread {
  /**
   * A plain message is kept as a "topic" without a title, so that a later change can make a topic
   * of it.
   */
  kind: "topic" | "goal";
  rootId: string;
  starter: number;
  /** Nothing while it is only a message. */
  title?: string;
  /**
   * In the order of sending, on which stateOf relies. Deleted changes stay in as marked records.
   */
  changes: Change[];
  deleted?: boolean;
}

interface Card {
  id: string;
  asked: Asked;
  open: boolean;
}

/** So many messages in between that nothing before them is loaded with the chat. */
const STRETCH = 40;
/**
 * Counts the living threads only, so a deletion makes room for a new one.
 */
const MAX_THREADS = 9;
const ANN = 0;
const HERON = 2;
const GOAL_STATUSES: readonly [GoalStatus, ...GoalStatus[]] = ["done", "dropped", "working"];
/**
 * Two of the seven are "needs", to draw it more often. "title" and "owner" are no statuses, and
 * newTopicChange handles them first.
 */
const TOPIC_CHANGES = ["open", "working", "needs", "needs", "done", "title", "owner"] as const;

/** Topics, goals and requests that two people and an agent change at random, and what must be listed in the end. */
export class Work {
  private readonly threads: Thread[] = [];
  private readonly cards: Card[] = [];
  /**
   * How many cards there were at the last chatter. Cards are only ever appended, so those before
   * this index are the older ones.
   */
  private cardsBeforeStretch = 0;
  private count = 0;
  private noted: { cards: Waiting; topics: Waiting } = { cards: {}, topics: {} };
  private readonly chance: Chance;
  private readonly workers: Workers;
  private readonly roomId: string;

  constructor(chance: Chance, workers: Workers, roomId: string) {
    this.chance = chance;
    this.workers = workers;
    this.roomId = roomId;
  }

  /** One change of any kind. Answers with its name, for whoever looks for the cause of a difference. */
  async change(): Promise<string> {
    const writer = between(this.chance, 0, this.workers.length - 1);
    const change = drawKind<() => Promise<string | undefined>>(this.chance, [
      [8, () => this.startThread(writer)],
      [26, () => this.changeTopic(writer)],
      [20, () => this.changeGoal(writer)],
      [8, () => this.talkInThread(writer)],
      [8, () => this.editChange()],
      [9, () => this.deleteChange()],
      [3, () => this.deleteThread()],
      [12, () => this.ask()],
      [8, () => this.answer()],
      [6, () => this.closeCard()],
    ]);
    // Undefined means that the drawn kind found nothing to work on. Then a thread is started, and
    // if there are nine already, a request is asked, which needs nothing to exist. An answer drawn
    // before any request thus starts a thread.
    const told = (await change()) ?? (await this.startThread(writer)) ?? (await this.ask());
    // Only change() calls this. What settle(), chatter() or changeInPage() alter in the model goes
    // out after the next change().
    await this.noteWaiting();
    return told;
  }

  /** As the app does on each device: the server forgets what the user was notified of and has read. */
  private async noteWaiting(): Promise<void> {
    const cards = this.cards.filter(({ open }) => open).map(({ id }) => [id, this.roomId]);
    const topics = this.living("topic").filter(waitsForAnn);
    const waiting = {
      cards: Object.fromEntries(cards),
      topics: Object.fromEntries(topics.map(({ rootId }) => [rootId, this.roomId])),
    };
    // Both objects are built anew each time, so they are compared by content. Account data is sent
    // only when something began or ceased to wait.
    if (isDeepStrictEqual(waiting, this.noted)) return;
    this.noted = waiting;
    await this.worker(ANN).client.setAccountDataRaw("com.wyndlark.waiting_requests", waiting);
  }

  /** Ann says in her page where a topic or a goal stands. */
  async changeInPage(page: Page): Promise<string> {
    // A goal's status counts only from its decider, so Ann is offered just the goals that she
    // decides. Topics are open to all.
    const decided = this.living().filter((thread) => thread.kind === "topic" || deciderOf(thread) === ANN);
    const thread = this.pick(decided.filter((each) => stateOf(each).title));
    if (!thread) return "Ann finds nothing to change";
    await openChat(page, this.roomId);
    const note = this.newText("Note");
    const change = await (thread.kind === "topic"
      ? this.setTopic(page, thread, note)
      : this.setGoal(page, thread, note));
    // The page doesn't tell the ID of the event it sends, so Ann's other device finds it by the
    // unique note. "Note 112." doesn't end with "Note 12.", so no other note is taken for it.
    const isChange = ({ content }: ReadEvent) => typeof content.body === "string" && content.body.endsWith(note);
    const { id } = await this.worker(ANN).waitFor(this.roomId, isChange);
    return this.note(thread, { ...change, id, writer: ANN });
  }

  private async setTopic(page: Page, { rootId }: Thread, note: string): Promise<State> {
    const status = pickFrom(this.chance, IN_PAGE);
    // A topic can still be moving to those that are done.
    await expect(async () => {
      const panel = await openTopics(page);
      // The short timeout ends a try whose row has moved away, and the next one opens the list
      // afresh.
      await panel.locator(`[data-root-id="${rootId}"]`).click({ timeout: 1000 });
    }).toPass();
    await page.getByTestId("button-topic-status").click();
    await page.getByTestId(`option-status-${status}`).click();
    await page.getByTestId("input-topic-note").fill(note);
    await page.getByTestId("button-set-topic-status").click();
    await page.getByTestId("topic-status-sheet").waitFor({ state: "detached" });
    return { status };
  }

  private async setGoal(page: Page, { rootId }: Thread, note: string): Promise<State> {
    const status = pickFrom(this.chance, GOAL_STATUSES);
    await page.getByTestId("tab-goals").click();
    await page.locator(`[data-goal-id="${rootId}"]`).getByRole("button").first().click();
    // The goal's thread can be open beside it, and has the same button.
    await page.getByTestId("goal-page").getByTestId("button-goal-status").click();
    await page.getByTestId(`option-goal-status-${status}`).click();
    await page.getByTestId("input-goal-status-note").fill(note);
    await page.getByTestId("button-save-goal-status").click();
    await page.getByTestId("goal-status-sheet").waitFor({ state: "detached" });
    // Leads back to the chat, so that the next step doesn't begin on the goal's page.
    await page.getByTestId("button-goal-back").click();
    await page.getByTestId("tab-chat").click();
    return { status };
  }

  /** What was done before is no longer loaded with the chat. */
  async chatter(): Promise<string> {
    // A new device looks for requests among the last hundred notifications.
    const old = this.cards.slice(0, this.cardsBeforeStretch).filter(({ open }) => open);
    // A request outlives one chatter but not two. With 5 cards at the first, none is withdrawn and
    // 5 is kept. With 8 at the second, those still open among the first 5 are withdrawn.
    for (const card of old) await this.withdraw(card);
    this.cardsBeforeStretch = this.cards.length;
    for (let number = 0; number < STRETCH; number += 1) {
      const content = { msgtype: "m.text", body: this.newText("Chatter") };
      await this.worker(number % this.workers.length).sendInClear(this.roomId, content);
    }
    return `chatter, and ${old.length} old requests are withdrawn`;
  }

  /** The watched page has answered it. An answer that a broken line keeps back leaves the request waiting, so it must get there. */
  async settle(title: string): Promise<void> {
    const card = this.cards.find(({ asked }) => asked.title === title);
    if (!card) throw new Error(`Nobody has asked ${title}`);
    // The request's ID stays the same when it is asked anew under another title, and the sender
    // rules out an answer by somebody who wasn't asked.
    const isAnswer = ({ sender, content }: ReadEvent) =>
      sender === this.worker(ANN).userId && content["com.wyndlark.response"]?.request_id === card.asked.id;
    await this.worker(HERON).waitFor(this.roomId, isAnswer);
    card.open = false;
  }

  /** As Ann's devices must list it. */
  listed(): Listed {
    const listed: Listed = { topics: {}, goals: {}, waiting: [] };
    for (const thread of this.threads) {
      const state = stateOf(thread);
      if (thread.deleted || !state.title) continue;
      const { title, status } = state;
      // The form must match readWork to the letter, as in "Goal 4.: working".
      listed[thread.kind === "topic" ? "topics" : "goals"][thread.rootId] = `${title}: ${status}`;
      if (waitsForAnn(thread)) listed.waiting.push(title);
    }
    listed.waiting.push(...this.cards.filter(({ open }) => open).map(({ asked }) => asked.title));
    // listWaiting sorts in the same default order, so the two lists can be compared entry by
    // entry.
    listed.waiting.sort();
    return listed;
  }

  private async startThread(writer: number): Promise<string | undefined> {
    if (this.living().length >= MAX_THREADS) return undefined;
    const worker = this.worker(writer);
    const kind = pickFrom(this.chance, ["topic", "topic", "message", "goal"]);
    // A message uses up a number here too, though it gets no title. After "Topic 7." its text is
    // "Message 8.", and the answer says 8.
    const title = this.newText(kind === "goal" ? "Goal" : "Topic");
    if (kind === "goal") {
      const rootId = await startGoal(worker, this.roomId, { title, keeper: this.worker(HERON).userId });
      this.threads.push({ kind, rootId, starter: writer, title, changes: [] });
    } else if (kind === "topic") {
      const rootId = await startTopic(worker, this.roomId, title);
      // What nobody has replied to is in no list of threads, and only the app keeps a list of its own topics.
      await worker.sayInThread(this.roomId, rootId, this.newText("Reply"));
      this.threads.push({ kind, rootId, starter: writer, title, changes: [] });
    } else {
      const rootId = await worker.say(this.roomId, this.newText("Message"));
      this.threads.push({ kind: "topic", rootId, starter: writer, changes: [] });
      return `${writer} says ${this.count}`;
    }
    return `${writer} starts ${title}`;
  }

  private async changeTopic(writer: number): Promise<string | undefined> {
    const topic = this.pick(this.living("topic"));
    if (!topic) return undefined;
    const { update, change } = this.newTopicChange();
    const id = await changeTopic(this.worker(writer), this.roomId, topic.rootId, update);
    return this.note(topic, { ...change, id, writer });
  }

  /**
   * Draws a change in two forms: the update to send, with user IDs, and what the model keeps of
   * it, with places. A new owner leaves an empty change, as no list shows it.
   */
  private newTopicChange(): { update: TopicUpdate; change: State } {
    const kind = pickFrom(this.chance, TOPIC_CHANGES);
    const whom = between(this.chance, 0, this.workers.length - 1);
    const { userId } = this.worker(whom);
    if (kind === "owner") return { update: { owner: userId }, change: {} };
    if (kind === "title") {
      const title = this.newText("Topic");
      return { update: { title }, change: { title } };
    }
    const note = this.chance() < 0.3 ? this.newText("Note") : undefined;
    if (kind !== "needs") return { update: { status: kind, note }, change: { status: kind } };
    return { update: { status: kind, needs: userId, note }, change: { status: kind, needs: whom } };
  }

  /** Only who decides a goal says where it stands. Others are free to try. */
  private async changeGoal(writer: number): Promise<string | undefined> {
    const goal = this.pick(this.living("goal"));
    if (!goal) return undefined;
    const worker = this.worker(writer);
    const send = (content: object) => reply(worker, this.roomId, goal.rootId, content);
    const status = pickFrom(this.chance, GOAL_STATUSES);
    const text = this.newText("Text");
    // Only the first kind carries a status. The others are recorded by ID alone and leave the goal
    // where it stands.
    const change = await drawKind<() => Promise<State & { id: string }>>(this.chance, [
      [6, async () => ({ status, id: await send(buildGoalStatusContent(status)) })],
      [3, async () => ({ id: await send(buildGoalNotesContent(text)) })],
      [2, async () => ({ id: await send(buildGoalDescriptionContent(text)) })],
      [2, async () => ({ id: await writeBrief(worker, this.roomId, goal.rootId, text) })],
      [2, async () => ({ id: await send(buildGoalSavedContent(await worker.say(this.roomId, text), text)) })],
    ])();
    return this.note(goal, { ...change, writer });
  }

  private async talkInThread(writer: number): Promise<string | undefined> {
    const thread = this.pick(this.living());
    if (!thread) return undefined;
    await this.worker(writer).sayInThread(this.roomId, thread.rootId, this.newText("Reply"));
    return `${writer} talks in ${nameOf(thread)}`;
  }

  private async editChange(): Promise<string | undefined> {
    // Topics only, because the replacement is always a topic update.
    const found = this.pickChange("topic");
    if (!found) return undefined;
    const { thread, change } = found;
    const { update, change: to } = this.newTopicChange();
    await this.worker(change.writer).edit(this.roomId, change.id, buildTopicUpdate(update));
    // An edit replaces the whole change, so the old values are cleared first, or a title edited
    // into a status would still count. The record keeps its place: if "working" is followed by
    // "done", editing the first leaves the topic done.
    Object.assign(change, { title: undefined, status: undefined, needs: undefined }, to);
    return `${change.writer} edits a change of ${nameOf(thread)} to ${JSON.stringify(to)}`;
  }

  private async deleteChange(): Promise<string | undefined> {
    const found = this.pickChange();
    if (!found) return undefined;
    const { thread, change } = found;
    await this.worker(change.writer).delete(this.roomId, change.id);
    // The thread falls back to what counted before. Without its "done", a topic with an earlier
    // "working" is working again, and with neither it is open.
    change.deleted = true;
    return `${change.writer} deletes of ${nameOf(thread)} ${JSON.stringify(change)}`;
  }

  private async deleteThread(): Promise<string | undefined> {
    const thread = this.pick(this.living());
    if (!thread) return undefined;
    await this.worker(thread.starter).delete(this.roomId, thread.rootId);
    // Its changes can no longer be drawn, but requests asked in it stay open in the model.
    thread.deleted = true;
    return `${thread.starter} deletes ${nameOf(thread)}`;
  }

  private async ask(): Promise<string> {
    const asked = request(this.newText("Request"), this.worker(ANN));
    // With no living topic, pick gives undefined and the request goes to the main chat.
    const thread = this.chance() < 0.3 ? this.pick(this.living("topic")) : undefined;
    const relation = thread && { "m.relates_to": { rel_type: "m.thread", event_id: thread.rootId } };
    const id = await this.worker(HERON).send(this.roomId, cardOf(asked, relation));
    this.cards.push({ id, asked, open: true });
    return `${HERON} asks ${asked.title}${thread ? ` in ${nameOf(thread)}` : ""}`;
  }

  /** On another device, by a button or typed. Somebody who isn't asked answers nothing. */
  private async answer(): Promise<string | undefined> {
    const card = this.pick(this.cards.filter(({ open }) => open));
    if (!card) return undefined;
    const writer = this.chance() < 0.8 ? ANN : 1;
    const answer = pickFrom(this.chance, ["allow", "deny", "pass"]);
    const { id, title } = card.asked;
    const pressed = { "com.wyndlark.response": { v: 1, request_id: id, answer } };
    // A pass is never typed. A typed answer is sent without the structured response, so its text
    // names the request by ID.
    const isTyped = answer !== "pass" && this.chance() < 0.5;
    const body = answer === "pass" ? `Passed (${id})` : `${answer === "allow" ? "yes" : "no"} ${id}`;
    await this.worker(writer).say(this.roomId, body, isTyped ? {} : pressed);
    // An answer by place 1 settles nothing, since the request is for Ann.
    card.open = writer !== ANN;
    return `${writer} answers ${title} with ${answer}${isTyped ? ", typed" : ""}`;
  }

  private async closeCard(): Promise<string | undefined> {
    const card = this.pick(this.cards.filter(({ open }) => open));
    if (!card) return undefined;
    const heron = this.worker(HERON);
    const { title } = card.asked;
    const kind = pickFrom(this.chance, ["delete", "withdraw", "ask anew"]);
    if (kind === "delete") await heron.delete(this.roomId, card.id);
    else if (kind === "withdraw") await this.withdraw(card);
    else {
      // Only the title is new. The ID is kept, so it remains the same request and stays open.
      card.asked = { ...card.asked, title: this.newText("Request") };
      await heron.edit(this.roomId, card.id, cardOf(card.asked));
    }
    card.open = kind === "ask anew";
    return `${HERON} does to ${title}: ${kind}${card.open ? ` ${card.asked.title}` : ""}`;
  }

  private async withdraw(card: Card): Promise<void> {
    await this.worker(HERON).edit(this.roomId, card.id, cardOf({ ...card.asked, state: "withdrawn" }));
    card.open = false;
  }

  private note(thread: Thread, change: Change): string {
    // Put into words before the change is added, so a renamed topic appears under its former name.
    const told = `${change.writer} changes ${nameOf(thread)}: ${JSON.stringify(change)}`;
    thread.changes.push(change);
    return told;
  }

  private pickChange(kind?: Thread["kind"]): { thread: Thread; change: Change } | undefined {
    // These are the model's own objects, not copies, so callers can alter what they are given.
    const changes = this.living(kind).flatMap((thread) => thread.changes.map((change) => ({ thread, change })));
    return this.pick(changes.filter(({ change }) => !change.deleted));
  }

  private living(kind?: Thread["kind"]): Thread[] {
    return this.threads.filter((thread) => !thread.deleted && (!kind || thread.kind === kind));
  }

  /** Each only once: it can be told from all others. */
  private newText(kind: string): string {
    // The closing full stop keeps "Topic 1." from being found within "Topic 12.".
    return `${kind} ${(this.count += 1)}.`;
  }

  private worker(place: number): Peer {
    return this.workers[place] ?? this.workers[ANN];
  }

  private pick<Item>(items: readonly Item[]): Item | undefined {
    // For an empty list the index is 0, which gives undefined. Callers take that as nothing to do.
    return items[between(this.chance, 0, Math.max(0, items.length - 1))];
  }
}

const STARTED: Record<Thread["kind"], State> = { topic: { status: "open" }, goal: { status: "working" } };

function waitsForAnn(thread: Thread): boolean {
  const { title, status, needs } = stateOf(thread);
  return title !== undefined && status === "needs" && needs === ANN;
}

const nameOf = (thread: Thread): string => stateOf(thread).title ?? "a message";

/** An agent's owner decides for it. */
const deciderOf = ({ starter }: Thread): number => (starter === HERON ? ANN : starter);

/** Where a thread stands after all changes that were left. */
function stateOf(thread: Thread): State {
  const { kind, title, changes } = thread;
  const decider = deciderOf(thread);
  // For topics everybody's changes count, for goals only the decider's. If Heron started a goal,
  // Ann's "done" counts and Heron's own doesn't.
  const counting = changes.filter(({ deleted, writer }) => !deleted && (kind === "topic" || writer === decider));
  // Status and needs come from the same change, so a later "working" also ends the waiting. The
  // title is looked up separately and outlasts later statuses.
  const { status, needs } = counting.findLast((change) => change.status) ?? STARTED[kind];
  return { title: counting.findLast((change) => change.title)?.title ?? title, status, needs };
}
