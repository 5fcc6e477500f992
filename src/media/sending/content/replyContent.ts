import { escapeHtml } from "../../../app/markup/escapeHtml.ts";
import type { MessageContent } from "../../../model/messages/content/readContent.ts";
import { bodyWithoutFallback, stripReplyHtml } from "../../../model/messages/content/replyFallback.ts";

const PERMALINK = "https://matrix.to/#/";

interface Quote {
  roomId: string;
  sender: string;
  text: string;
  /** Sanitised: what closes the quote early would pass for the words of the one who replies. */
  safeHtml?: string;
}

const link = (path: string, label: string) => `<a href="${PERMALINK}${escapeHtml(path)}">${escapeHtml(label)}</a>`;
const textToHtml = (text: string): string => escapeHtml(text).replaceAll("\n", "<br/>");

/** With the replied message quoted in front, for clients that don't follow the relation. */
export function replyContent(content: MessageContent, eventId: string, quoted?: Quote): MessageContent {
  const reply = { ...content, "m.relates_to": { "m.in_reply_to": { event_id: eventId } } };
  if (!quoted) return reply;
  const { roomId, text, safeHtml, sender } = quoted;
  const { body = "" } = content;
  const name = sender || "Unknown";
  const heading = `${link(`${roomId}/${eventId}`, "In reply to")} ${link(name, name)}`;
  const quote = `<mx-reply><blockquote>${heading}<br>${safeHtml || textToHtml(text)}</blockquote></mx-reply>`;
  return {
    ...reply,
    body: `> ${name}: ${text.replaceAll("\n", "\n> ")}\n\n${body}`,
    format: "org.matrix.custom.html",
    formatted_body: quote + (content.formatted_body ?? textToHtml(body)),
  };
}

/** A reply to a message that was unsent itself, once that one has its ID. */
export function withRepliedId(content: MessageContent, txnId: string, eventId: string): MessageContent {
  const html = content.formatted_body?.replace(
    `/${txnId}">In reply to<`,
    () => `/${escapeHtml(eventId)}">In reply to<`,
  );
  return {
    ...content,
    ...(html && { formatted_body: html }),
    "m.relates_to": { ...content["m.relates_to"], "m.in_reply_to": { event_id: eventId } },
  };
}

/** What is left of a reply to a message that nobody will ever get: its own words. */
export function withoutReply(content: MessageContent): MessageContent {
  const { "m.relates_to": relation = {}, ...own } = content;
  const { "m.in_reply_to": _replied, ...thread } = relation;
  return {
    ...own,
    body: bodyWithoutFallback(content),
    ...(own.formatted_body && { formatted_body: stripReplyHtml(own.formatted_body) }),
    ...(thread.rel_type && { "m.relates_to": thread }),
  };
}
