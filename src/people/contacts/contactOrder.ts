/*
 * Sorts contacts by the name shown for them, groups them under A to Z and #, and finds the section
 * for a pointed letter. The one alphabet below sets both the order of the sections and what "at or
 * after" means. Grouping does not sort, so the entries have to go through sortedByName first.
 */
import type { ContactEntry } from "../../model/people/contactEntry.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";

export const CONTACT_INDEX_LETTERS: readonly string[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZ#".split("");

interface LetterSection {
  letter: string;
  entries: ContactEntry[];
}

/**
 * Made at the first sort and kept, because building a collator costs far more than comparing with
 * it.
 */
let collator: Intl.Collator | undefined;

export function sortedByName<Entry extends ContactEntry>(entries: Iterable<Entry>): Entry[] {
  const { compare } = (collator ??= new Intl.Collator());
  // Names are worked out once per entry, not again at every comparison.
  return [...entries]
    .map((entry) => ({ entry, name: displayNameOrLocalpart(entry.userId, entry.displayName) }))
    .toSorted((one, other) => compare(one.name, other.name))
    .map(({ entry }) => entry);
}

/** Inside a section, the entries keep their order. */
export function groupContactsByLetter(entries: readonly ContactEntry[]): LetterSection[] {
  // A Map keeps the order of insertion, so setting up all 27 letters first puts the sections in
  // order, whatever entry comes first.
  const sections = new Map<string, ContactEntry[]>(CONTACT_INDEX_LETTERS.map((letter) => [letter, []]));
  for (const entry of entries) {
    const initial = (entry.displayName || entry.userId).replace(/^@/, "").charAt(0).toUpperCase();
    (sections.get(initial) ?? sections.get("#"))?.push(entry);
  }
  return [...sections].flatMap(([letter, entries]) => (entries.length > 0 ? { letter, entries } : []));
}

/** Of the letters that have a section, the first at or after the pointed one; else the last. */
export function letterToJumpTo(pointed: string, letters: readonly string[]): string | undefined {
  const place = CONTACT_INDEX_LETTERS.indexOf(pointed);
  // With sections B, M and #, pointing at C (place 2) finds M (place 12). With no sections the
  // result is undefined.
  return letters.find((letter) => CONTACT_INDEX_LETTERS.indexOf(letter) >= place) ?? letters.at(-1);
}
