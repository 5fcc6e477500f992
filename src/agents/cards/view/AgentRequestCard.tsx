/*
 * Draws one agent request as an article: a head, the title, and below it either the controls that
 * answer it or its outcome. The view's state picks between them, and the head follows the same
 * state. A question's form stands outside that choice, because AnswerForm decides for itself
 * whether a draft must stay on screen after the request has settled.
 */
import { ListChecks, MessageCircleQuestionMark, ShieldCheck } from "lucide-react";
import type { ReactNode } from "react";
import { breakEndlessWords } from "../../../app/markup/breakEndlessWords.ts";
import { classNames } from "../../../app/ui/classNames.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";
import { AnswerForm, CardControls } from "./CardControls.tsx";
import { AGENT_CARD_HEADERS, formatTimeLeft } from "./cardTexts.ts";
import { guardCardPresses } from "./guardCardPresses.ts";
import { RequestDetails } from "./RequestDetails.tsx";
import { RequestOutcome } from "./RequestOutcome.tsx";
import { TimeLeft } from "./TimeLeft.tsx";

interface AgentRequestCardProps {
  view: RequestCardView;
  /** In place of the kind and the time left. */
  header?: ReactNode;
}

/** What an agent asks, with the buttons that answer it, or with what became of it. */
export function AgentRequestCard({ view, header }: AgentRequestCardProps) {
  const { card, request, state } = view;
  // Every state but "waiting" is drawn as settled: the details go, and RequestOutcome takes the
  // place of CardControls.
  const waits = state === "waiting";
  return (
    <article
      className={classNames("request", waits ? "waiting" : "settled")}
      data-testid="agent-card"
      data-state={state}
      {...guardCardPresses(view)}
    >
      {header ?? <CardHead view={view} />}
      <div className="inside">
        <p className="ask">{breakEndlessWords(request.title)}</p>
        {waits && request.details && <RequestDetails markdown={request.details} />}
        {request.kind === "question" && <AnswerForm view={view} />}
        {waits ? <CardControls view={view} /> : <RequestOutcome view={view} roomId={card.roomId} />}
      </div>
    </article>
  );
}

/**
 * Keyed by request kind, as AGENT_CARD_HEADERS is: a new kind needs an entry in both. Only a
 * waiting card shows its icon.
 */
const AGENT_CARD_ICONS = { approval: ShieldCheck, choice: ListChecks, question: MessageCircleQuestionMark };

function CardHead({ view: { request, state } }: { view: RequestCardView }) {
  const { waiting, settled } = AGENT_CARD_HEADERS[request.kind];
  // A settled head is text alone, so no time left is shown for a request that no longer waits.
  if (state !== "waiting") return <header className="head">{settled}</header>;
  const Icon = AGENT_CARD_ICONS[request.kind];
  return (
    <header className="head">
      <Icon className="icon s14" aria-hidden />
      {waiting}
      <TimeLeft expiresAt={request.expires_at} format={formatTimeLeft} />
    </header>
  );
}
