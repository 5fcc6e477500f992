import type { Room } from "matrix-js-sdk";

export interface MentionMember {
  userId: string;
  name: string;
}

interface MentionMatch {
  start: number;
  end: number;
  userId: string;
  label: string;
}

type Recognised = Pick<MentionMatch, "userId" | "label"> & { length: number };

/** Of one message; further ones stay as they were written. Thousands would stop the page for seconds. */
export const MAX_MENTION_LINKS = 200;

/** No user ID is longer, so no "@" needs a look further ahead. */
const USER_ID_MAX_CHARS = 255;

/** An "@" after this is part of a word or of an e-mail address. */
const WORD_BEFORE = /[\p{L}\p{N}._-]$/u;
const FULL_ID = /^@[\w.=\-/+]+:[A-Za-z\d.-]+(?::\d+)?/;
const LOCAL_PART = /^@[\p{L}\p{N}._=\-/+]+/u;
const WORD_GOES_ON = /^(?:[\p{L}\p{N}_]|[-.=/+][\p{L}\p{N}])/u;

/** Who is mentioned where: by full user ID, by display name, or by the local part of the ID. */
export function findMentions(text: string, members: readonly MentionMember[]): MentionMatch[] {
  if (!text.includes("@")) return [];
  const index = indexOf(members);
  const mentions: MentionMatch[] = [];
  let end = 0;
  for (const { index: start } of text.matchAll(/@/g)) {
    if (start < end || WORD_BEFORE.test(text.slice(Math.max(0, start - 2), start))) continue;
    const ahead = text.slice(start, start + USER_ID_MAX_CHARS);
    const found = byFullId(ahead, index) ?? byName(text, start + 1, index) ?? byLocalPart(ahead, index);
    if (!found) continue;
    end = start + found.length;
    mentions.push({ start, end, userId: found.userId, label: found.label });
  }
  return mentions;
}

export function userPermalink(userId: string): string {
  return `https://matrix.to/#/${encodeURIComponent(userId)}`;
}

/** Everybody who can be mentioned in a room. */
export function mentionMembersOf(room: Room): MentionMember[] {
  return room
    .getMembers()
    .filter(({ membership }) => membership !== "leave" && membership !== "ban")
    .map(({ userId, name }) => ({ userId, name }));
}

interface MemberIndex {
  byId: Map<string, MentionMember>;
  byLowerName: Map<string, MentionMember>;
  byLocalPart: Map<string, MentionMember>;
  /** Longest first. */
  nameLengths: number[];
}

/** Formatted text asks once for each of its pieces, with the same members. */
const indexes = new WeakMap<readonly MentionMember[], MemberIndex>();

function indexOf(members: readonly MentionMember[]): MemberIndex {
  const known = indexes.get(members);
  if (known) return known;
  // In a map the last entry of a key wins, and it is the first member that should.
  const named = members.filter(({ name }) => name).toReversed();
  const index = {
    byId: new Map(named.map((member) => [member.userId, member])),
    byLowerName: new Map(named.map((member) => [member.name.toLowerCase(), member])),
    byLocalPart: new Map(named.map((member) => [member.userId.slice(1).replace(/:.*/, "").toLowerCase(), member])),
    nameLengths: [...new Set(named.map(({ name }) => name.length))].toSorted((one, other) => other - one),
  };
  indexes.set(members, index);
  return index;
}

/** A member without a display name goes by their ID, which has its "@" already. */
const labelOf = ({ userId, name }: MentionMember): string => (name === userId ? userId : `@${name}`);

function byFullId(ahead: string, index: MemberIndex): Recognised | undefined {
  const userId = FULL_ID.exec(ahead)?.[0].replace(/[.-]+$/, "");
  // "@ann:..." names no server.
  if (!userId || userId.endsWith(":")) return undefined;
  const member = index.byId.get(userId);
  return { userId, label: member ? labelOf(member) : userId, length: userId.length };
}

function byName(text: string, from: number, index: MemberIndex): Recognised | undefined {
  for (const length of index.nameLengths) {
    const end = from + length;
    const member = end <= text.length ? index.byLowerName.get(text.slice(from, end).toLowerCase()) : undefined;
    if (member && !WORD_GOES_ON.test(text.slice(end, end + 3))) {
      return { userId: member.userId, label: labelOf(member), length: length + 1 };
    }
  }
  return undefined;
}

function byLocalPart(ahead: string, index: MemberIndex): Recognised | undefined {
  const written = LOCAL_PART.exec(ahead)?.[0].replace(/[._-]+$/, "") ?? "";
  const member = index.byLocalPart.get(written.slice(1).toLowerCase());
  return member && { userId: member.userId, label: labelOf(member), length: written.length };
}
