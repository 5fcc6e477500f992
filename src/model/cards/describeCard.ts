import type { AgentRequest, RequestAnswer, RequestState } from "./agentRequest.ts";

const ANSWER_WORDS = { allow: "Allowed", deny: "Denied", pass: "Passed" } as const;

/** A request runs out by the clock, also when its agent never says so. */
export function effectiveRequestState(request: AgentRequest, now: number): RequestState {
  return request.state === "waiting" && now >= request.expires_at ? "expired" : request.state;
}

/** A card as one line. English for everyone, as the agents' own titles are. */
export function describeRequestCard(request: AgentRequest, now: number): string {
  const [present, past] = request.kind === "approval" ? ["Wants to", "Wanted to"] : ["Asks", "Asked"];
  return `${effectiveRequestState(request, now) === "waiting" ? present : past}: ${request.title}`;
}

export function describeAnswer({ options }: Pick<AgentRequest, "options">, answer: RequestAnswer): string {
  if (typeof answer === "string") return ANSWER_WORDS[answer];
  return "choice" in answer ? (options?.[answer.choice] ?? "") : answer.text;
}
