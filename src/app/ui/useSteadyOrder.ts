import { useMemo } from "react";

/**
 * A list in which nothing moves while somebody is about to press: each item stays in the place that it had first, and what
 * comes later stands below. Another list, by its ID, has an order of its own.
 */
export function useSteadyOrder<Item>(items: readonly Item[], idOf: (item: Item) => string, listId = ""): Item[] {
  const { places } = useMemo(() => ({ listId, places: new Map<string, number>() }), [listId]);
  for (const id of items.map(idOf)) if (!places.has(id)) places.set(id, places.size);
  const placeOf = (item: Item) => places.get(idOf(item)) ?? places.size;
  return items.toSorted((one, other) => placeOf(one) - placeOf(other));
}
