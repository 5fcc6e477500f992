import { fewAtATime } from "../../app/waiting/fewAtATime.ts";

const AT_ONCE = 3;

/** Works through a list, a few at a time: the connection and the page stay free for what the user is doing. */
export function workThrough<Item, Result>(
  items: Iterable<Item>,
  work: (item: Item) => Promise<Result>,
  atOnce = AT_ONCE,
): Promise<Result[]> {
  const inTurn = fewAtATime(atOnce);
  return Promise.all(Array.from(items, (item) => inTurn(() => work(item))));
}
