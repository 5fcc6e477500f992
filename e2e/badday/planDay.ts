import { between, type Chance, pickFrom, seededChance } from "./chance.ts";

export const ROOMS = 3;
export const THREADS_EACH = 2;

/** A chat, or one of its threads. */
export interface Place {
  room: number;
  thread?: number;
}

export type Step =
  | { kind: "text" | "file"; number: number; place: Place }
  | { kind: "edit"; number: number; place: Place; target: number }
  | { kind: "reload" }
  | { kind: "reopen" };

/** Something that goes wrong for a while, once so many messages are written. */
export interface Spell {
  kind: "no server" | "bad line" | "no network";
  after: number;
  forMs: number;
  /** Whose network goes. */
  writer: number;
  /** Of what happens to each request. */
  seed: number;
}

interface Day {
  /** What each writer does, in this order and whatever happens meanwhile. */
  writers: Step[][];
  spells: Spell[];
}

const WRITERS = 2;
const SPELLS = ["no server", "bad line", "bad line", "no network", "no network"] as const;
/** Older messages may have left the screen. */
const EDITED_AMONG_LAST = 6;

/** All that is left to chance on a bad day, settled beforehand. */
export function planDay(seed: number, messages: number): Day {
  const chance = seededChance(seed);
  const writers = Array.from({ length: WRITERS }, (_, writer) => {
    const count = Math.floor((messages + writer) / WRITERS);
    return planWriter(
      chance,
      Array.from({ length: count }, (_, index) => 1 + writer + index * WRITERS),
    );
  });
  return { writers, spells: planSpells(chance, messages) };
}

function planWriter(chance: Chance, numbers: number[]): Step[] {
  const steps: Step[] = [];
  const texts: { number: number; place: Place }[] = [];
  let place = planPlace(chance);
  for (const number of numbers) {
    if (chance() < 0.25) place = planPlace(chance);
    const here = texts.slice(-EDITED_AMONG_LAST).filter((text) => text.place === place);
    const [first, ...others] = here.map((text) => text.number);
    const kind = chance();
    if (kind < 0.2 && first !== undefined) {
      steps.push({ kind: "edit", number, place, target: pickFrom(chance, [first, ...others]) });
    } else if (kind < 0.35) {
      steps.push({ kind: "file", number, place });
    } else {
      steps.push({ kind: "text", number, place });
      texts.push({ number, place });
    }
    const luck = chance();
    if (luck < 0.05) steps.push({ kind: luck < 0.03 ? "reload" : "reopen" });
  }
  return steps;
}

function planPlace(chance: Chance): Place {
  const room = between(chance, 0, ROOMS - 1);
  return chance() < 0.5 ? { room } : { room, thread: between(chance, 0, THREADS_EACH - 1) };
}

function planSpells(chance: Chance, messages: number): Spell[] {
  const spells: Spell[] = [];
  for (let after = between(chance, 3, 10); after < messages; after += between(chance, 8, 30)) {
    const kind = pickFrom(chance, SPELLS);
    const [forMs, writer, seed] = [between(chance, 300, 5000), between(chance, 0, 1), between(chance, 1, 2 ** 30)];
    spells.push({ kind, after, forMs, writer, seed });
  }
  return spells;
}
