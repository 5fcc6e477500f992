const AVATAR_COLORS = ["#ec4899", "#f59e0b", "#0ea5e9", "#059669", "#14b8a6", "#f97316", "#06b6d4"] as const;
const DEFAULT_AVATAR_COLOR = "#6B7280";

const EAST_ASIAN_SCRIPT_PATTERN = /\p{Script=Han}|\p{Script=Hiragana}|\p{Script=Katakana}|\p{Script=Hangul}/u;

/** One or two characters that stand for a name or a user ID. */
function avatarInitials(name: string): string {
  const [localPart = ""] = name.replace(/^@/, "").split(":", 1);
  const [first, second] = localPart.split(/[^\p{L}\p{N}]+/u).filter(Boolean);
  if (!first) return "?";
  if (second) return (startOf(first, 1) + startOf(second, 1)).toUpperCase();
  const capitals = first.match(/[A-Z]/g) ?? [];
  return capitals.length >= 2 ? capitals.slice(0, 2).join("") : startOf(first, 2).toUpperCase();
}

/** Two wide characters don't fit into a small circle. */
export function avatarFallbackText(name: string, size: number): string {
  const initials = avatarInitials(name);
  return size <= 28 && EAST_ASIAN_SCRIPT_PATTERN.test(initials) ? startOf(initials, 1) : initials;
}

/** The same seed, usually a user ID, gets the same colour everywhere. */
export function avatarColorForSeed(seed: string | undefined): string {
  if (!seed) return DEFAULT_AVATAR_COLOR;
  let hash = 0;
  for (let index = 0; index < seed.length; index += 1) {
    hash = seed.charCodeAt(index) + (hash << 5) - hash;
  }
  return AVATAR_COLORS[Math.abs(hash) % AVATAR_COLORS.length] ?? DEFAULT_AVATAR_COLOR;
}

/** Whole characters, also those that take two code units. */
const startOf = (text: string, length: number): string => [...text].slice(0, length).join("");
