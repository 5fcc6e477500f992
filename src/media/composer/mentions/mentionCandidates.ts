import type { RoomMember } from "matrix-js-sdk";
import { displayNameOrShortId } from "../../../model/people/shortUserId.ts";

const MENTION_CANDIDATE_LIMIT = 100;

export interface MentionCandidate {
  userId: string;
  displayName: string;
  avatarUrl?: string;
}

/** The whole room. Its word in the text is all there is to it. */
export const ALL_MENTION: MentionCandidate = { userId: "@all", displayName: "all" };

/** What is being typed behind an at sign. */
export interface MentionQuery {
  /** Where the at sign stands. */
  start: number;
  typed: string;
}

type Member = Pick<RoomMember, "userId" | "name" | "membership" | "getMxcAvatarUrl">;

const byName = new Intl.Collator(undefined, { sensitivity: "base" });

export function toMentionCandidate(member: Member): MentionCandidate {
  const displayName = displayNameOrShortId(member.name, member.userId).replace(/^@/, "");
  return { userId: member.userId, displayName, avatarUrl: member.getMxcAvatarUrl() };
}

export function listMentionCandidates(members: Member[], ownUserId: string | null): MentionCandidate[] {
  return members
    .filter(({ userId, membership }) => userId !== ownUserId && (membership === "join" || membership === "invite"))
    .map(toMentionCandidate)
    .toSorted((one, other) => byName.compare(one.displayName, other.displayName));
}

const searchable = new WeakMap<MentionCandidate[], { candidate: MentionCandidate; name: string; id: string }[]>();

/** Once for a list of members, not at every key. */
function inSmallLetters(candidates: MentionCandidate[]) {
  const list =
    searchable.get(candidates) ??
    candidates.map((candidate) => ({
      candidate,
      name: candidate.displayName.toLowerCase(),
      id: candidate.userId.toLowerCase(),
    }));
  searchable.set(candidates, list);
  return list;
}

/** Those whose name fits come before those whose ID does. */
export function filterMentionCandidates(
  candidates: MentionCandidate[],
  typed: string,
  offerAll: boolean,
): MentionCandidate[] {
  const query = typed.toLowerCase();
  const first = offerAll && ALL_MENTION.displayName.startsWith(query) ? [ALL_MENTION] : [];
  const last: MentionCandidate[] = [];
  for (const { candidate, name, id } of inSmallLetters(candidates)) {
    if (first.length === MENTION_CANDIDATE_LIMIT) break;
    if (name.includes(query)) first.push(candidate);
    else if (id.includes(query)) last.push(candidate);
  }
  return [...first, ...last].slice(0, MENTION_CANDIDATE_LIMIT);
}

/** What an e-mail address has before its at sign. Languages without spaces mention people right behind a word. */
const ADDRESS_SIGN = /[\p{Script=Latin}\d._+-]/u;

export function findMentionQuery(text: string, caret: number): MentionQuery | undefined {
  const start = text.slice(0, caret).lastIndexOf("@");
  const typed = text.slice(start + 1, caret);
  if (start < 0 || typed.includes(" ") || ADDRESS_SIGN.test(text.charAt(start - 1))) return undefined;
  return { start, typed };
}
