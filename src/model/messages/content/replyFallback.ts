import { readContent } from "./readContent.ts";

/** Clients begin the quote with the name of whom they quote. One without it is part of what was written. */
const REAL_FALLBACK = /^> (?:\* )?(?:<@[^:\s]+:[^>\s]+>|@[^:\s]+:\S+:)/;

/** A body without its leading quote lines. One that is nothing but a quote stays whole. */
function stripReplyFallback(body: string): string {
  if (!body.startsWith(">")) return body;
  const quoteEnd = body.search(/\n(?!>)/);
  // The first line may be code, with an indent.
  return quoteEnd < 0
    ? body
    : body
        .slice(quoteEnd)
        .replace(/^(?:[^\S\n]*\n)+/, "")
        .trimEnd();
}

/** A formatted body without the quote that a reply carries for older clients. */
export function stripReplyHtml(html: string): string {
  const closing = "</mx-reply>";
  const start = html.indexOf("<mx-reply");
  const end = start < 0 ? -1 : html.indexOf(closing, start);
  return (end < 0 ? html : html.slice(0, start) + html.slice(end + closing.length)).trim();
}

/** The words of a message itself. Many clients send no quote with a reply, and an edit seldom has one. */
export function bodyWithoutFallback(content: Readonly<Record<string, unknown>>, body?: string): string {
  const { "m.relates_to": relation, body: sentBody = "" } = readContent(content);
  const text = body ?? sentBody;
  return relation?.["m.in_reply_to"]?.event_id && REAL_FALLBACK.test(text) ? stripReplyFallback(text) : text;
}
