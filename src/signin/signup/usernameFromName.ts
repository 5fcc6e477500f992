import { translate } from "../../text/translate.ts";
import { parseJsonRecord } from "../fetchJsonWithTimeout.ts";
import { hanToPinyin, type PinyinTable, pinyinTableFor } from "./hanPinyin.ts";

const USERNAME_MAX_LENGTH = 30;
const LAST_SUFFIX = 999;
const FALLBACK = "user";

const RESERVED_USERNAMES = [
  "abuse",
  "admin",
  "administrator",
  "wyndlark",
  "wyndlark-system",
  "feedback",
  "help",
  "noreply",
  "postmaster",
  "root",
  "security",
  "support",
  "system",
];

/** A username made of a person's name, or null when the name gives none. */
export function usernameSlug(name: string, table: PinyinTable): string | null {
  const slug = hanToPinyin(name, table)
    .normalize("NFKD")
    .replace(/\p{M}/gu, "")
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-/, "")
    .slice(0, USERNAME_MAX_LENGTH)
    .replace(/-$/, "");
  // Homeservers keep names of digits only for their guests.
  const refused = /^(?:u-|\d*$)/.test(slug) || RESERVED_USERNAMES.includes(slug);
  return slug.length < 2 || refused ? null : slug;
}

/** The slug, then the slug with a number, none longer than a username may be. */
export function* usernameCandidates(slug: string): Generator<string> {
  yield slug;
  for (let number = 2; number <= LAST_SUFFIX; number += 1) {
    const suffix = `-${number}`;
    yield slug.slice(0, USERNAME_MAX_LENGTH - suffix.length).replace(/-+$/, "") + suffix;
  }
}

/** The first username of this name that nobody has. What the server objects to otherwise, the registration reports. */
export async function findFreeUsername(baseUrl: string, name: string): Promise<string> {
  const slug = usernameSlug(name, await pinyinTableFor(name)) ?? FALLBACK;
  for (const candidate of usernameCandidates(slug)) {
    const reply = await askForUsername(baseUrl, candidate);
    if (reply.free || reply.errcode !== "M_USER_IN_USE") return candidate;
  }
  throw new Error(translate("auth.register.noFreeUsername"));
}

export async function askForUsername(baseUrl: string, username: string): Promise<{ free: boolean; errcode: unknown }> {
  const query = new URLSearchParams({ username });
  const response = await fetch(`${baseUrl}/_matrix/client/v3/register/available?${query}`);
  if (response.ok) return { free: true, errcode: undefined };
  return { free: false, errcode: parseJsonRecord(await response.text()).errcode };
}
