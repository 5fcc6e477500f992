import datasetUrl from "emojibase-data/en/compact.json?url";
import { normalizeEmoji } from "./emojiChoices.ts";

/** Skin tones and hair by themselves. */
const COMPONENTS_GROUP = 2;

export interface EmojiEntry {
  unicode: string;
  /** In English. */
  label: string;
  tags: string[];
  group: number;
  /** In the five tones, from light to dark. */
  skins?: string[];
}

interface DatasetVariant {
  hexcode: string;
  unicode: string;
}

interface DatasetEmoji extends DatasetVariant {
  label: string;
  group?: number;
  order?: number;
  tags?: string[];
  skins?: DatasetVariant[];
}

/** Fetched as data when a picker first opens, so that a failed try can be repeated. */
export async function loadEmojiData(): Promise<EmojiEntry[]> {
  const response = await fetch(datasetUrl);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return toEmojiEntries(await response.json());
}

function toEmojiEntries(dataset: DatasetEmoji[]): EmojiEntry[] {
  return dataset
    .toSorted((one, other) => (one.order ?? 0) - (other.order ?? 0))
    .flatMap(({ unicode, label, group, tags = [], skins = [] }) =>
      group === undefined || group === COMPONENTS_GROUP
        ? []
        : [{ unicode: normalizeEmoji(unicode), label, tags, group, skins: uniformSkinVariants(skins) }],
    );
}

/** Leaves out the variants in which two people differ in tone. */
function uniformSkinVariants(variants: DatasetVariant[]): string[] | undefined {
  const uniform = variants.filter(({ hexcode }) => new Set(hexcode.match(/1F3F[B-F]/g)).size === 1);
  return uniform.length === 5 ? uniform.map(({ unicode }) => normalizeEmoji(unicode)) : undefined;
}

export function applySkinTone({ unicode, skins }: EmojiEntry, tone: number): string {
  return skins?.[tone - 1] ?? unicode;
}
