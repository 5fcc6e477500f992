import { EventType } from "matrix-js-sdk";
import type { Peer } from "../harness/peer.ts";
import { replyTo } from "../bubble/bubbles.ts";
import { between, type Chance, drawKind, pickFrom } from "./chance.ts";

/** What a message must say in the end, everywhere. */
interface Said {
  id: string;
  writer: number;
  text: string;
  /** Without any edit. */
  firstText: string;
  edited: boolean;
  deleted: boolean;
  /** The first message of the thread that it belongs to. */
  rootId?: string;
  /** What it quotes, in the words of today. */
  answers?: Said;
  /** Shown as a copy from elsewhere, whatever becomes of its words. */
  forwarded?: boolean;
}

interface Manner extends Pick<Said, "rootId" | "answers" | "forwarded"> {
  /** What stands before the words for clients that know no replies. */
  quote?: string;
}

interface Edit {
  id: string;
  target: Said;
  text: string;
  deleted: boolean;
}

/** So many messages in between that nothing before them is loaded with the chat. */
const STRETCH = 60;
const EMOJI = ["👍", "🎉", "⛵", "🌊"] as const;
/** Threads beyond these would only take time. */
const MAX_THREADS = 6;

/** A chat that several people change at random, and what it must say in the end. */
export class Talk {
  readonly said: Said[] = [];
  /** The oldest pin first. */
  readonly pinned: Said[] = [];
  private readonly edits: Edit[] = [];
  private readonly reactions: { id: string; writer: number }[] = [];
  private count = 0;
  private readonly chance: Chance;
  private readonly writers: readonly [Peer, ...Peer[]];
  private readonly intruder: Peer;
  private readonly roomId: string;

  constructor(chance: Chance, writers: readonly [Peer, ...Peer[]], intruder: Peer, roomId: string) {
    this.chance = chance;
    this.writers = writers;
    this.intruder = intruder;
    this.roomId = roomId;
  }

  /** One change of any kind. Answers with its name, for whoever looks for the cause of a difference. */
  async change(): Promise<string> {
    const writer = between(this.chance, 0, this.writers.length - 1);
    const change = drawKind<() => Promise<string | undefined>>(this.chance, [
      [20, () => this.say(writer)],
      [10, () => this.answer(writer)],
      [22, () => this.sayInThread(writer)],
      [14, () => this.edit(writer)],
      [9, () => this.deleteMessage(writer)],
      [7, () => this.deleteEdit(writer)],
      [10, () => this.react(writer)],
      [3, () => this.takeReactionBack(writer)],
      [3, () => this.forward(writer)],
      [3, () => this.changePins()],
      [2, () => this.rename(writer)],
      [5, () => this.intrude()],
      [6, () => this.sendSomethingOdd(writer)],
    ]);
    return (await change()) ?? (await this.say(writer));
  }

  /** What was said before is no longer loaded with the chat. */
  async chatter(): Promise<string> {
    for (let number = 0; number < STRETCH; number += 1) {
      await this.peer(number % this.writers.length).sendInClear(this.roomId, {
        msgtype: "m.text",
        body: `Chatter ${(this.count += 1)}`,
      });
    }
    return "chatter";
  }

  /** Whom the first writer blocks at some time. From then on, nothing that they have said stands anywhere. */
  private async intrude(): Promise<string> {
    if (this.chance() < 0.3) return await this.blockIntruder();
    const text = `Buy boats ${(this.count += 1)}`;
    await this.intruder.say(this.roomId, text, this.chance() < 0.5 ? this.naming() : {});
    return `The intruder says ${text}`;
  }

  async blockIntruder(): Promise<string> {
    await this.peer(0).client.setIgnoredUsers([this.intruder.userId]);
    return "0 blocks the intruder";
  }

  /** Words that a deletion or an edit took back. They must stand nowhere. */
  takenBack(): string[] {
    const standing = new Set(this.said.flatMap(({ text, deleted }) => (deleted ? [] : text)));
    const written = [...this.said.map(({ firstText }) => firstText), ...this.edits.map(({ text }) => text)];
    return written.filter((text) => !standing.has(text));
  }

  private async say(writer: number, more?: object, { quote = "", ...manner }: Manner = {}): Promise<string> {
    const text = this.newText();
    const mentions = this.chance() < 0.1 && this.naming();
    const id = await this.peer(writer).say(this.roomId, `${quote}${text}${this.citation()}`, { ...more, ...mentions });
    this.said.push({ id, writer, text, firstText: text, edited: false, deleted: false, ...manner });
    return `${writer} says ${text}${mentions ? " to 0" : ""}`;
  }

  private naming(): object {
    return { "m.mentions": { user_ids: [this.peer(0).userId] } };
  }

  /** As agents refer to messages: by their ID, or the beginning of it. */
  private citation(): string {
    const cited = this.chance() < 0.08 && this.pick(this.said);
    return cited ? ` ${this.chance() < 0.5 ? cited.id : cited.id.slice(0, 13)}` : "";
  }

  private async answer(writer: number): Promise<string | undefined> {
    const target = this.pick(this.said.filter((message) => !message.rootId));
    if (!target) return undefined;
    const quoted = `> <${this.peer(target.writer).userId}> ${target.text.replaceAll("\n", "\n> ")}\n\n`;
    const quote = this.chance() < 0.5 ? quoted : "";
    return `${await this.say(writer, replyTo(target.id), { quote, answers: target })} to ${target.text}`;
  }

  private async sayInThread(writer: number): Promise<string | undefined> {
    const roots = new Set(this.said.flatMap(({ rootId }) => rootId ?? []));
    const possible = this.said.filter(({ id, rootId, deleted }) =>
      roots.size < MAX_THREADS ? !rootId && !deleted : roots.has(id),
    );
    const root = this.pick(possible);
    if (!root) return undefined;
    const fallback = { is_falling_back: true, "m.in_reply_to": { event_id: root.id } };
    const relation = { rel_type: "m.thread", event_id: root.id, ...fallback };
    return `${await this.say(writer, { "m.relates_to": relation }, { rootId: root.id })} in the thread of ${root.text}`;
  }

  private async edit(writer: number): Promise<string | undefined> {
    const target = this.pick(this.said.filter((message) => message.writer === writer && !message.deleted));
    if (!target) return undefined;
    const text = this.newText();
    const id = await this.peer(writer).edit(this.roomId, target.id, text);
    const told = `${writer} edits ${target.text} to ${text}`;
    this.edits.push({ id, target, text, deleted: false });
    this.settle(target);
    return told;
  }

  /** The first writer made the room, and may delete what others said. */
  private async deleteMessage(writer: number): Promise<string | undefined> {
    const mayDelete = (message: Said) => !message.deleted && (writer === 0 || message.writer === writer);
    const target = this.pick(this.said.filter(mayDelete));
    if (!target) return undefined;
    await this.peer(writer).delete(this.roomId, target.id);
    target.deleted = true;
    return `${writer} deletes ${target.text}`;
  }

  private async deleteEdit(writer: number): Promise<string | undefined> {
    const edit = this.pick(this.edits.filter(({ target, deleted }) => target.writer === writer && !deleted));
    if (!edit) return undefined;
    await this.peer(writer).delete(this.roomId, edit.id);
    edit.deleted = true;
    this.settle(edit.target);
    return `${writer} deletes the edit ${edit.text}`;
  }

  private async react(writer: number): Promise<string | undefined> {
    const target = this.pick(this.said.filter(({ deleted }) => !deleted));
    if (!target) return undefined;
    const key = pickFrom(this.chance, EMOJI);
    await this.reactOnce(writer, target.id, key);
    return `${writer} reacts to ${target.text} with ${key}`;
  }

  /** The server refuses the same reaction twice. */
  private async reactOnce(writer: number, eventId: string, key: string): Promise<void> {
    const reaction = this.peer(writer).react(this.roomId, eventId, key);
    const id = await reaction.catch(() => undefined);
    if (id) this.reactions.push({ id, writer });
  }

  private async takeReactionBack(writer: number): Promise<string | undefined> {
    const reaction = this.pick(this.reactions.filter((each) => each.writer === writer));
    if (!reaction) return undefined;
    await this.peer(writer).delete(this.roomId, reaction.id);
    this.reactions.splice(this.reactions.indexOf(reaction), 1);
    return `${writer} takes a reaction back`;
  }

  private async forward(writer: number): Promise<string> {
    const copied = { "com.wyndlark.forwarded": { sender: this.peer(0).userId } };
    return `${await this.say(writer, copied, { forwarded: true })}, forwarded`;
  }

  private async changePins(): Promise<string | undefined> {
    const target = this.pick(this.chance() < 0.3 ? this.pinned : this.said);
    if (!target) return undefined;
    const place = this.pinned.indexOf(target);
    if (place < 0) this.pinned.push(target);
    else this.pinned.splice(place, 1);
    const pinned = this.pinned.map(({ id }) => id);
    await this.peer(0).client.sendStateEvent(this.roomId, EventType.RoomPinnedEvents, { pinned });
    return `${target.text} is ${place < 0 ? "pinned" : "unpinned"}`;
  }

  private async rename(writer: number): Promise<string> {
    const name = `Sailor ${(this.count += 1)}`;
    await this.peer(writer).client.setDisplayName(name);
    return `${writer} is called ${name}`;
  }

  /** As other clients, or somebody who means no good, may send it. None of it changes what a message says. */
  private async sendSomethingOdd(writer: number): Promise<string | undefined> {
    const target = this.pick(this.said.filter((message) => message.writer !== writer));
    if (!target) return undefined;
    const peer = this.peer(writer);
    const ownEdit = this.pick(this.edits.filter((edit) => edit.target.writer === writer)) ?? target;
    const text = { msgtype: "m.text", body: "Odd" };
    const odd: [() => Promise<unknown>, ...(() => Promise<unknown>)[]] = [
      () => peer.edit(this.roomId, target.id, "Not my message"),
      () => peer.send(this.roomId, { ...text, "m.relates_to": { rel_type: "m.thread", event_id: 5 } }),
      () => peer.sendInClear(this.roomId, { "m.relates_to": { rel_type: "m.annotation" } }, "m.reaction"),
      () => peer.edit(this.roomId, target.id, { body: ["?"] }),
      () => peer.edit(this.roomId, ownEdit.id, "Not the message itself"),
      () => this.reactOnce(writer, ownEdit.id, "🎉"),
      () => peer.say(this.roomId, ""),
      async () => peer.edit(this.roomId, await peer.say(this.roomId, "Odd"), ""),
    ];
    const which = between(this.chance, 0, odd.length - 1);
    await (odd[which] ?? odd[0])();
    return `${writer} sends something odd (${which}) about ${target.text}`;
  }

  /** The newest edit that is left counts. */
  private settle(message: Said): void {
    const last = this.edits.findLast(({ target, deleted }) => target === message && !deleted);
    message.edited = last !== undefined;
    message.text = last?.text ?? message.firstText;
  }

  private newText(): string {
    this.count += 1;
    // A line that begins like a quote is none.
    return this.chance() < 0.1 ? `>Boat ${this.count}.\nAnd one more` : `No. ${this.count}.`;
  }

  private peer(writer: number): Peer {
    return this.writers[writer] ?? this.writers[0];
  }

  private pick<Item>(items: readonly Item[]): Item | undefined {
    return items[between(this.chance, 0, Math.max(0, items.length - 1))];
  }
}
