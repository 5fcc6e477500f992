import { isRecord } from "../../app/values/isRecord.ts";
import { replyTargetOf } from "../messages/content/eventContent.ts";
import { type AgentRequest, parseRequestAnswer, REQUEST_RESPONSE_CONTENT_KEY } from "./agentRequest.ts";
import { describeAnswer } from "./describeCard.ts";
import { useRequestCardsStore } from "./requestCardsStore.ts";
import { resolveRequestCard } from "./waitingCards.ts";

/** The answer that a message gives to a card, as one line: its own text is a code for the agent. */
export function describeResponse(content: Readonly<Record<string, unknown>>): string | undefined {
  const response = content[REQUEST_RESPONSE_CONTENT_KEY];
  if (!isRecord(response)) return undefined;
  const filed = resolveRequestCard(useRequestCardsStore.getState(), replyTargetOf(content) ?? "", Date.now());
  const request: Pick<AgentRequest, "kind" | "options"> = filed?.request ?? {
    kind: "text" in response ? "question" : "approval",
  };
  const answer = parseRequestAnswer(response.answer ?? response, request);
  return answer ? describeAnswer(request, answer) : undefined;
}
