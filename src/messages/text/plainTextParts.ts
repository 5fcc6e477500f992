import { findUrls } from "../../app/markup/urls.ts";
import type { HtmlMention } from "../../model/messages/mentions/htmlMentions.ts";
import { findMentions, MAX_MENTION_LINKS, type MentionMember } from "../../model/messages/mentions/mentions.ts";
import { type EventRef, scanEventRefs } from "./eventRefs.ts";

export type PlainTextPart =
  | string
  | { kind: "link"; url: string }
  | { kind: "mention"; userId: string; label: string }
  | { kind: "chip"; reference: EventRef };

const MAX_LINKS = 1000;

/** Cuts a plain text into its links, mentions, chips and the words between them. */
export function plainTextParts(
  text: string,
  members: readonly MentionMember[],
  references: readonly EventRef[],
  known: readonly HtmlMention[] = [],
): PlainTextPart[] {
  const chipsIn = (stretch: string) =>
    scanEventRefs(stretch).flatMap(({ id, start, end }) => {
      const reference = references.find((known) => known.id === id);
      return reference ? [{ start, end, reference }] : [];
    });

  let room = MAX_MENTION_LINKS;
  const mentionsIn = (run: string) => findMentions(run, members).filter(() => room-- > 0);
  const told = cut(
    [text],
    () => known.filter(() => room-- > 0),
    ({ userId, start, end }) => ({ kind: "mention", userId, label: text.slice(start, end) }),
  );
  const linked = cut(told, urlsIn, ({ url }) => ({ kind: "link", url }));
  const mentioned = cut(linked, mentionsIn, ({ userId, label }) => ({ kind: "mention", userId, label }));
  return cut(mentioned, chipsIn, ({ reference }) => ({ kind: "chip", reference }));
}

const urlsIn = (text: string) => findUrls(text).slice(0, MAX_LINKS);

/** Searches the parts that are still text. */
function cut<Found extends { start: number; end: number }>(
  parts: readonly PlainTextPart[],
  find: (text: string) => Found[],
  toPart: (found: Found) => PlainTextPart,
): PlainTextPart[] {
  return parts.flatMap((part) => {
    if (typeof part !== "string") return [part];
    const pieces: PlainTextPart[] = [];
    let at = 0;
    for (const found of find(part)) {
      pieces.push(part.slice(at, found.start), toPart(found));
      at = found.end;
    }
    return [...pieces, part.slice(at)].filter(Boolean);
  });
}
