/*
 * Builds what the grid shows: a section for each category, or a single one with search results.
 * Both take the loaded entries and put them in the chosen skin tone. A search ranks each entry by
 * how well its name or tags fit, drops those that don't, and sorts the rest.
 */
import { applySkinTone, type EmojiEntry } from "./emojiData.ts";

const MAX_RESULTS = 180;

/**
 * The order of the tabs and of the sections. Group 2 is absent because the loader leaves it out,
 * and the recents have no group.
 */
export const EMOJI_CATEGORIES = [
  { id: "recent", icon: "🕘", group: undefined },
  { id: "smileys", icon: "😀", group: 0 },
  { id: "people", icon: "👋", group: 1 },
  { id: "animals", icon: "🐶", group: 3 },
  { id: "food", icon: "🍕", group: 4 },
  { id: "travel", icon: "✈️", group: 5 },
  { id: "activities", icon: "⚽", group: 6 },
  { id: "objects", icon: "💡", group: 7 },
  { id: "symbols", icon: "❤️", group: 8 },
  { id: "flags", icon: "🏳️", group: 9 },
] as const;

export type EmojiCategory = (typeof EMOJI_CATEGORIES)[number]["id"];

export interface EmojiSection {
  id: EmojiCategory | "results";
  cells: { emoji: string; label: string }[];
}

const inTone = (entries: EmojiEntry[], tone: number) =>
  entries.map((entry) => ({ emoji: applySkinTone(entry, tone), label: entry.label }));

/** The recents stay as they were picked, whatever the tone is now. */
export function categorySections(entries: EmojiEntry[], recents: string[], tone: number): EmojiSection[] {
  // A recent emoji may be a toned variant, so the skins are searched too. One that is not in the
  // data is its own label.
  const labelOf = (emoji: string) =>
    entries.find(({ unicode, skins }) => unicode === emoji || skins?.includes(emoji))?.label ?? emoji;
  return EMOJI_CATEGORIES.map(({ id, group }) => ({
    id,
    cells:
      group === undefined
        ? recents.map((emoji) => ({ emoji, label: labelOf(emoji) }))
        : inTone(
            entries.filter((entry) => entry.group === group),
            tone,
          ),
  }));
}

export function resultSection(entries: EmojiEntry[], query: string, tone: number): EmojiSection {
  return { id: "results", cells: inTone(searchEmoji(entries, query), tone) };
}

/** The best match first; among equals, the picker's own order. */
export function searchEmoji(entries: EmojiEntry[], query: string): EmojiEntry[] {
  const wanted = query.trim().toLowerCase();
  // Cut only after sorting, so the weakest matches are the ones that go. A blank query would match
  // everything; the picker doesn't search with one.
  return entries
    .map((entry) => ({ entry, rank: rankOf(entry, wanted) }))
    .filter(({ rank }) => rank >= 0)
    .toSorted((one, other) => one.rank - other.rank)
    .slice(0, MAX_RESULTS)
    .map(({ entry }) => entry);
}

function rankOf({ label, tags }: EmojiEntry, wanted: string): number {
  const name = label.toLowerCase();
  const begins = (text: string) => text.startsWith(wanted);
  // The place of the first test that holds is the rank: for "cat", "catfish" gets 1 and "location"
  // 5. With none it is -1, which searchEmoji filters out.
  return [
    name === wanted,
    begins(name),
    tags.includes(wanted),
    name.split(/\s+/).some(begins),
    tags.some(begins),
    name.includes(wanted),
  ].indexOf(true);
}
