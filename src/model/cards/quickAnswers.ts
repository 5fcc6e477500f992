/*
 * Turns a request into notification buttons and an action ID back into an answer, so the strings
 * that one function builds must stay readable to the other.
 */
import type { AgentRequest, RequestAnswer } from "./agentRequest.ts";

/** A notification has room for no more. */
const MAX_QUICK_OPTIONS = 3;

interface QuickAnswerAction {
  title: string;
  answer: string;
}

/** The buttons of a card's notification. */
export function quickAnswerActions({ kind, options = [] }: AgentRequest): QuickAnswerAction[] {
  if (kind === "approval") {
    return [
      { title: "Deny", answer: "deny" },
      { title: "Allow", answer: "allow" },
    ];
  }
  // A question has no options, so it gets no buttons either.
  return options.length > MAX_QUICK_OPTIONS
    ? []
    : options.map((title, index) => ({ title, answer: `choice:${index}` }));
}

export function parseQuickAnswer(actionId: string): RequestAnswer | null {
  if (actionId === "allow" || actionId === "deny") return actionId;
  const digit = /^choice:(\d)$/.exec(actionId)?.[1];
  // The digit is still a string here, so "0" is truthy and "choice:0" gives { choice: 0 }.
  return digit ? { choice: Number(digit) } : null;
}
