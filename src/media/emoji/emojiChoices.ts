import { deviceStorage } from "../../app/storage/quietStorage.ts";

/* Kept for the device, whoever signs in. */
const RECENT_EMOJIS_KEY = "wyndlark_recent_emojis";
const EMOJI_SKIN_TONE_KEY = "wyndlark_emoji_skin_tone";

const MAX_RECENT_EMOJIS = 18;
const DEFAULT_RECENT_EMOJIS = ["👍", "❤️", "😂", "🙏", "🎉", "😊", "🔥", "👀", "✅"];

/** Without the variation selectors that change nothing: with them, one reaction would count as two. */
export function normalizeEmoji(text: string): string {
  return text.replace(/(\p{Emoji_Presentation})\uFE0F/gu, "$1");
}

/** The newest first. */
export function readRecentEmojis(): string[] {
  const stored = deviceStorage.readJSON(RECENT_EMOJIS_KEY);
  const emojis = Array.isArray(stored) ? stored.filter((emoji) => typeof emoji === "string") : [];
  return emojis.length > 0 ? [...new Set(emojis.map(normalizeEmoji))] : DEFAULT_RECENT_EMOJIS;
}

export function recordRecentEmoji(emoji: string): void {
  deviceStorage.writeJSON(RECENT_EMOJIS_KEY, [...new Set([emoji, ...readRecentEmojis()])].slice(0, MAX_RECENT_EMOJIS));
}

/** 0 for none, then from the lightest to 5 for the darkest. */
export function readSkinTone(): number {
  const stored = deviceStorage.read(EMOJI_SKIN_TONE_KEY) ?? "";
  return /^[0-5]$/.test(stored) ? Number(stored) : 0;
}

export function saveSkinTone(tone: number): void {
  deviceStorage.write(EMOJI_SKIN_TONE_KEY, String(tone));
}
