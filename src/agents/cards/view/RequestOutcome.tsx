/*
 * Draws the line that tells how a request card ended. RequestOutcome picks the case from the
 * view's state, and hands a given answer to GivenAnswer, which works out who answered, when and
 * what. Every path ends in Outcome, which holds the shared markup.
 */
import { Check, Clock, type LucideIcon, MonitorSmartphone, X } from "lucide-react";
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { classNames } from "../../../app/ui/classNames.ts";
import { formatRowTime } from "../../../app/values/formatRowTime.ts";
import { describeAnswer } from "../../../model/cards/describeCard.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { translate } from "../../../text/translate.ts";

interface RequestOutcomeProps {
  view: RequestCardView;
  roomId: string;
}

/** Who has answered a card and how, or why nobody did. */
export function RequestOutcome({ view, roomId }: RequestOutcomeProps) {
  const { request, state, isAbandoned } = view;
  if (state === "answered") return <GivenAnswer view={view} roomId={roomId} />;
  if (state === "expired") return <Outcome icon={Clock} text={translate("widgets.agentCard.expired")} />;
  // Any state but answered and expired gets here, so a card that still waits would also be given
  // one of these two texts.
  return isAbandoned || request.withdrawn_reason === "stopped" ? (
    <Outcome icon={Clock} text={translate("widgets.agentCard.stoppedWaiting")} />
  ) : (
    <Outcome icon={MonitorSmartphone} text={translate("widgets.agentCard.answeredElsewhere")} />
  );
}

function GivenAnswer({ view: { request, pendingAnswer, pendingSince }, roomId }: RequestOutcomeProps) {
  const me = useSessionStore((state) => state.userId);
  // An answer still pending is the user's own, so it is credited to them even if the request
  // already names somebody else.
  const answeredBy = (!pendingAnswer && request.answered_by) || me;
  const name = useFromMembers(() => (answeredBy ? getRoomMemberName(roomId, answeredBy) : ""));
  const byMe = answeredBy === me;
  const who = byMe ? translate("widgets.agentCard.you") : name;
  const answeredAt = pendingSince ?? request.answered_at;
  // The separator belongs to the time, so that a text without a time doesn't end in a stray dot.
  const time = answeredAt === undefined ? "" : ` · ${formatRowTime(answeredAt)}`;

  const answer = pendingAnswer ?? request.answer;
  if (answer === "pass") return <Outcome icon={X} text={translate("widgets.agentCard.passedBy", { who, time })} />;
  if (answer === "allow") {
    return <Outcome icon={Check} tone="agreed" text={translate("widgets.agentCard.allowedBy", { who, time })} />;
  }
  // Relies on "pass" and "allow" having returned above: any other plain value reads as a denial,
  // and below this the answer is an object that "in" can test.
  if (typeof answer !== "object") {
    return <Outcome icon={X} tone="denied" text={translate("widgets.agentCard.deniedBy", { who, time })} />;
  }

  const label = describeAnswer(request, answer);
  if ("choice" in answer) {
    const text = byMe
      ? translate("widgets.agentCard.youChose", { label, time })
      : translate("widgets.agentCard.chose", { who, label, time });
    return <Outcome icon={Check} tone="agreed" text={text} />;
  }
  return (
    <>
      <p className="given" data-testid="agent-card-answer">
        {translate("widgets.agentCard.answerQuote", { label })}
      </p>
      <Outcome icon={Check} tone="agreed" text={translate("widgets.agentCard.answeredBy", { who, time })} />
    </>
  );
}

interface OutcomeProps {
  icon: LucideIcon;
  text: string;
  /**
   * The default tone also covers a passed request, which shares its icon with a denial but not its
   * tone.
   */
  tone?: "agreed" | "denied" | "lapsed";
}

function Outcome({ icon: Icon, text, tone = "lapsed" }: OutcomeProps) {
  return (
    <p className={classNames("outcome", tone)} data-testid="agent-card-outcome">
      <Icon className="icon s14" aria-hidden />
      <span>{text}</span>
    </p>
  );
}
