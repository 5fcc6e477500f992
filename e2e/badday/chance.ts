/** Gives numbers from 0 to below 1, always the same for a seed. */
export type Chance = () => number;

export function seededChance(seed: number): Chance {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** A whole number, both ends included. */
export const between = (chance: Chance, least: number, most: number): number =>
  least + Math.floor(chance() * (most - least + 1));

export function pickFrom<Item>(chance: Chance, items: readonly [Item, ...Item[]]): Item {
  return items[between(chance, 0, items.length - 1)] ?? items[0];
}

/** The greater its weight, the more often a kind comes. */
export function drawKind<Kind>(chance: Chance, kinds: readonly [[number, Kind], ...[number, Kind][]]): Kind {
  let luck = chance() * kinds.reduce((sum, [weight]) => sum + weight, 0);
  const [, kind] = kinds.find(([weight]) => (luck -= weight) < 0) ?? kinds[0];
  return kind;
}
