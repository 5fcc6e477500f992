import { isDate } from "../../app/values/isDate.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { withoutDirectionControls } from "../../app/values/withoutDirectionControls.ts";
import { withoutEmptyFields } from "../../app/values/withoutEmptyFields.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";

/** Marks a message in which an agent asks people for something. */
export const REQUEST_CARD_CONTENT_KEY = "com.wyndlark.request";
/** Marks a message that answers one. */
export const REQUEST_RESPONSE_CONTENT_KEY = "com.wyndlark.response";

/** Short enough to be typed, and without the letter that looks like a 1. */
export const REQUEST_ID_PATTERN = /^[a-km-z]{5}$/;
const MAX_CHOICE_OPTIONS = 6;
const MAX_CHOICE_OPTION_LENGTH = 200;
export const MAX_ANSWER_TEXT_LENGTH = 2000;
const REQUEST_KINDS = ["approval", "choice", "question"] as const;
const REQUEST_STATES = ["waiting", "answered", "expired", "withdrawn"] as const;
const WITHDRAWN_REASONS = ["elsewhere", "stopped"] as const;

export type RequestState = (typeof REQUEST_STATES)[number];
export type RequestAnswer = "allow" | "deny" | "pass" | { choice: number } | { text: string };

export interface AgentRequest {
  v: 1;
  kind: (typeof REQUEST_KINDS)[number];
  /** Of a choice only. */
  options?: string[];
  id: string;
  title: string;
  /** Markdown. */
  details?: string;
  /** Whose answer it waits for. */
  asks: string[];
  expires_at: number;
  state: RequestState;
  answer?: RequestAnswer;
  answered_by?: string;
  answered_at?: number;
  withdrawn_reason?: (typeof WITHDRAWN_REASONS)[number];
}

type Content = Readonly<Record<string, unknown>>;

const isFilled = (value: unknown): value is string =>
  typeof value === "string" && withoutDirectionControls(value).trim() !== "";
const isOption = (value: unknown): value is string => isFilled(value) && value.length <= MAX_CHOICE_OPTION_LENGTH;
const isAsked = (value: unknown): value is string => typeof value === "string" && value.startsWith("@");

function readOptions(value: unknown): string[] | undefined {
  const fits = Array.isArray(value) && value.length >= 2 && value.length <= MAX_CHOICE_OPTIONS;
  return fits && value.every(isOption) ? value.map(withoutDirectionControls) : undefined;
}

/**
 * The request that a message carries. One that breaks a rule is none: the message is an ordinary one then. Its words stand
 * in the order in which the agent has them, since nobody is to allow anything else than what they read.
 */
export function parseAgentRequest(content: unknown): AgentRequest | null {
  const raw = isRecord(content) ? content[REQUEST_CARD_CONTENT_KEY] : undefined;
  if (!isRecord(raw) || raw.v !== 1) return null;
  const { id, title, details, asks, expires_at } = raw;
  const kind = REQUEST_KINDS.find((known) => known === raw.kind);
  const options = kind === "choice" ? readOptions(raw.options) : undefined;
  if (!kind || (kind === "choice" && !options)) return null;
  if (typeof id !== "string" || !REQUEST_ID_PATTERN.test(id) || !isFilled(title)) return null;
  if (details !== undefined && typeof details !== "string") return null;
  if (!Array.isArray(asks) || asks.length === 0 || !asks.every(isAsked)) return null;
  if (typeof expires_at !== "number" || !Number.isFinite(expires_at)) return null;
  return withoutEmptyFields<AgentRequest>({
    v: 1,
    kind,
    options,
    id,
    title: withoutDirectionControls(title),
    details: details && withoutDirectionControls(details),
    asks,
    expires_at,
    state: REQUEST_STATES.find((known) => known === raw.state) ?? "waiting",
    answer: parseRequestAnswer(raw.answer, { kind, options }) ?? undefined,
    answered_by: typeof raw.answered_by === "string" ? raw.answered_by : undefined,
    answered_at: isDate(raw.answered_at) ? raw.answered_at : undefined,
    withdrawn_reason: WITHDRAWN_REASONS.find((known) => known === raw.withdrawn_reason),
  });
}

/**
 * The content of an edited message, which asks for what it says now. But an edit never makes a message a card, as nobody
 * would file it, and one without a sound request leaves the card as it was.
 */
export function keepRequest(content: Content, firstContent: Content): Content {
  if (firstContent === content) return content;
  const wasCard = parseAgentRequest(firstContent) !== null;
  if (wasCard ? parseAgentRequest(content) : !(REQUEST_CARD_CONTENT_KEY in content)) return content;
  if (!wasCard) return withoutKey(content, REQUEST_CARD_CONTENT_KEY);
  return { ...content, [REQUEST_CARD_CONTENT_KEY]: firstContent[REQUEST_CARD_CONTENT_KEY] };
}

/** The value as an answer, where it fits what was asked. */
export function parseRequestAnswer(
  value: unknown,
  { kind, options = [] }: Pick<AgentRequest, "kind" | "options">,
): RequestAnswer | null {
  if (value === "pass") return value;
  if (kind === "approval") return value === "allow" || value === "deny" ? value : null;
  if (!isRecord(value)) return null;
  if (kind === "choice") {
    const { choice } = value;
    return typeof choice === "number" && options[choice] !== undefined ? { choice } : null;
  }
  const text = typeof value.text === "string" ? value.text.trim() : "";
  return text && text.length <= MAX_ANSWER_TEXT_LENGTH ? { text } : null;
}
