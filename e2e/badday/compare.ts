import type { ReadEvent } from "../harness/peer.ts";
import type { Accepted } from "./writer.ts";

/** What is wrong with the events of a room, given what its writers saw accepted in it. Nothing, if all went well. */
export function compare(accepted: readonly Accepted[], events: readonly ReadEvent[]): string[] {
  const read = events.flatMap(readMessage);
  const faults: string[] = [];
  for (const message of accepted) {
    const copies = read.filter(({ number, sender }) => number === message.number && sender === message.sender);
    if (copies.length !== 1) faults.push(`${message.number} is there ${copies.length} times`);
    for (const copy of copies) {
      if (copy.text !== message.text) faults.push(`${message.number} says "${copy.text}", not "${message.text}"`);
      if (placeOf(copy) !== placeOf(message)) faults.push(`${message.number} is in another place`);
      if (!copy.encrypted) faults.push(`${message.number} was sent in clear`);
    }
  }
  for (const place of new Set(accepted.map(placeOf))) {
    const numbers = (messages: readonly Pick<Accepted, "number" | "sender" | "threadId" | "target">[]) =>
      messages.filter((message) => placeOf(message) === place).map(({ number }) => number);
    const [written, arrived] = [numbers(accepted), [...new Set(numbers(read))]];
    const inOrder = written.filter((number) => arrived.includes(number));
    if (inOrder.join() !== arrived.join())
      faults.push(`${place}: written ${written.join()}, arrived ${arrived.join()}`);
  }
  return faults;
}

const LATEST = 6;

/** The numbers of the last messages in the chat itself or in one of its threads. */
export function latestNumbers(events: readonly ReadEvent[], threadId?: string): number[] {
  const here = events.flatMap(readMessage).filter((read) => read.target === undefined && read.threadId === threadId);
  return here.slice(-LATEST).map(({ number }) => number);
}

/** Order counts for each sender in a chat or a thread, and among the edits of one message. */
const placeOf = ({ sender, threadId, target }: Pick<Accepted, "sender" | "threadId" | "target">): string =>
  `${sender} ${target === undefined ? (threadId ?? "chat") : `edits of ${target}`}`;

function readMessage({ sender, content, encrypted }: ReadEvent) {
  const relation = content["m.relates_to"];
  const edited = relation?.rel_type === "m.replace";
  const text = String((edited ? content["m.new_content"]?.body : content.body) ?? "");
  const [, number, edit] = /^No\. (\d+),(?:.*, edit (\d+)$)?/.exec(text) ?? [];
  if (!number) return [];
  const threadId = relation?.rel_type === "m.thread" ? String(relation.event_id) : undefined;
  return [
    {
      number: Number(edit ?? number),
      target: edited ? Number(number) : undefined,
      sender,
      text,
      threadId,
      encrypted,
    },
  ];
}
