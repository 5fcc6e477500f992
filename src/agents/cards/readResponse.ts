import { isRecord } from "../../app/values/isRecord.ts";
import { REQUEST_ID_PATTERN, REQUEST_RESPONSE_CONTENT_KEY } from "../../model/cards/agentRequest.ts";

export const YES_NO_PATTERN = /^(?:y|yes|n|no)$/i;
const TYPED_ANSWER_PREFIX_PATTERN = /^([a-km-z]{5}):([^]+)$/;
const ID_LENGTH = 5;

/** A message of the user, read as an answer: to which card, and either what an app sent or what they typed. */
export interface ParsedResponse {
  requestId: string | null;
  inReplyTo: string | null;
  answer?: unknown;
  typed?: string;
}

export function getInReplyToId(content: unknown): string | null {
  const relation = isRecord(content) ? content["m.relates_to"] : undefined;
  const reply = isRecord(relation) ? relation["m.in_reply_to"] : undefined;
  return isRecord(reply) && typeof reply.event_id === "string" ? reply.event_id : null;
}

/** An edit answers nothing: the agent has read the message as it was. */
export function parseResponseContent(content: unknown): ParsedResponse | null {
  if (!isRecord(content) || "m.new_content" in content) return null;
  const inReplyTo = getInReplyToId(content);
  const response = content[REQUEST_RESPONSE_CONTENT_KEY];
  if (isRecord(response)) return readResponse(response, inReplyTo);
  return content.msgtype === "m.text" && typeof content.body === "string" ? readTyped(content.body, inReplyTo) : null;
}

function readResponse(response: Record<string, unknown>, inReplyTo: string | null): ParsedResponse | null {
  const { v, request_id: requestId, answer, choice, text } = response;
  if (v !== 1 || typeof requestId !== "string" || !REQUEST_ID_PATTERN.test(requestId)) return null;
  if (answer === "allow" || answer === "deny" || answer === "pass") return { requestId, inReplyTo, answer };
  if (typeof choice === "number") return { requestId, inReplyTo, answer: { choice } };
  return typeof text === "string" ? { requestId, inReplyTo, answer: { text } } : null;
}

function readTyped(body: string, inReplyTo: string | null): ParsedResponse | null {
  const text = withoutQuote(body);
  if (!text) return null;
  const [, named = null, rest = ""] = TYPED_ANSWER_PREFIX_PATTERN.exec(text) ?? [];
  if (named) return { requestId: named, inReplyTo, typed: rest.trim() };

  // Not with one pattern: on a long run of blanks that takes seconds.
  const requestId = text.slice(-ID_LENGTH);
  const before = text.slice(0, -ID_LENGTH);
  const typed = before.trimEnd();
  if (REQUEST_ID_PATTERN.test(requestId) && typed !== before && (YES_NO_PATTERN.test(typed) || /^\d$/.test(typed))) {
    return { requestId, inReplyTo, typed };
  }
  return inReplyTo ? { requestId: null, inReplyTo, typed: text } : null;
}

/** Other clients repeat the message that a reply answers, line by line. */
function withoutQuote(body: string): string {
  const lines = body.split("\n").filter((line) => !line.startsWith(">"));
  return lines.join("\n").trim();
}
