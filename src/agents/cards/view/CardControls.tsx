/*
 * Turns presses and typed text into answers for one card, and hands them to tryToAnswer together
 * with that card. CardControls serves approvals and choices and also shows whom the card waits for
 * or that sending failed, while AnswerForm serves questions and is placed separately by the card.
 * Both test the session's user against the request's asks. Drafts and failed attempts live in the
 * attempts store under the card's event ID, so they don't depend on a component staying mounted.
 */
import type { KeyboardEvent, SubmitEvent } from "react";
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { AutoGrowTextarea } from "../../../app/ui/AutoGrowTextarea.tsx";
import { TooLongNote } from "../../../app/ui/TooLongNote.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { isSendKey, useEnterKeyStore } from "../../../media/composer/enterKey.ts";
import { type AgentRequest, MAX_ANSWER_TEXT_LENGTH, type RequestAnswer } from "../../../model/cards/agentRequest.ts";
import { describeAnswer } from "../../../model/cards/describeCard.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { useLoadedMembers } from "../../../model/people/useLoadedMembers.ts";
import { joinNames } from "../../../text/nameList.ts";
import { translate } from "../../../text/translate.ts";
import { tryToAnswer, typeAnswer, useAnswerAttemptsStore, useTypedAnswer } from "../answerAttemptsStore.ts";

interface ControlsProps {
  view: RequestCardView;
  /**
   * Already bound to the card by CardControls, so a button supplies nothing but its answer.
   */
  answer: (answer: RequestAnswer) => void;
}

/** What answers a waiting card, for those whom it asks; the others see whom it waits for. */
export function CardControls({ view }: { view: RequestCardView }) {
  const { card, request } = view;
  const asked = useIsAsked(request);
  const failed = useAnswerAttemptsStore((attempts) => attempts.failed[card.eventId] === "answer");
  // A copied card gets neither buttons nor notes. The return stands below the hooks because React
  // needs them called in the same order on every render.
  if (view.isCopy) return null;
  const controls = { view, answer: (answer: RequestAnswer) => void tryToAnswer(card, answer) };
  return (
    <>
      {request.kind === "choice" && <Options {...controls} asked={asked} />}
      {request.kind === "approval" && asked && <AllowOrDeny {...controls} />}
      {!asked && <CardWaitingFor view={view} />}
      {failed && <CardSendFailed />}
    </>
  );
}

/**
 * Without a signed-in user nobody is asked, and the card shows whom it waits for instead.
 */
const useIsAsked = ({ asks }: AgentRequest): boolean =>
  useSessionStore(({ userId }) => userId !== null && asks.includes(userId));

function AllowOrDeny({ answer }: ControlsProps) {
  return (
    <div className="answers">
      <ActionButton onClick={() => answer("deny")}>{translate("widgets.agentCard.deny")}</ActionButton>
      <ActionButton tone="primary" onClick={() => answer("allow")}>
        {translate("widgets.agentCard.allow")}
      </ActionButton>
    </div>
  );
}

function Options({ view, answer, asked }: ControlsProps & { asked: boolean }) {
  // The answer is the option's index from zero, whereas typed answers count from one: pressing the
  // second option gives { choice: 1 }, just as typing "2" does in resolveTypedAnswer. Users who
  // aren't asked still see the options, but disabled.
  return view.request.options?.map((option, choice) => (
    <button
      // oxlint-disable-next-line react/no-array-index-key -- two options may read the same, and their order is their meaning
      key={choice}
      type="button"
      className="option"
      disabled={!asked}
      onClick={() => answer({ choice })}
      data-testid="agent-card-option"
    >
      {option}
    </button>
  ));
}

/** For a question. Its agent can stop waiting at any moment: what the user has written by then stays until they remove it. */
export function AnswerForm({ view }: { view: RequestCardView }) {
  const { card, request, state, pendingAnswer, isCopy } = view;
  const mayAnswer = useIsAsked(request) && state === "waiting" && !isCopy;
  const enterKey = useEnterKeyStore(({ mode }) => mode);
  const text = useTypedAnswer(card.eventId);
  const trimmed = text.trim();
  // An answer still pending goes before the one that the request itself carries.
  const given = pendingAnswer ?? request.answer;
  // Compared with the trimmed draft, since that is what submit sends: " blue " goes out as { text:
  // "blue" }, and counts as sent once the given answer is described as "blue". Answers that are
  // plain strings, such as "allow", never match a draft.
  const wasSent = typeof given === "object" && describeAnswer(request, given) === trimmed;
  // While the user may answer, the form stays even when empty. Afterwards it stays only for a
  // draft that differs from the given answer; one of nothing but blanks counts as empty.
  if (!mayAnswer && (!trimmed || wasSent)) return null;
  // An agent takes a longer one for no answer.
  const canSend = mayAnswer && trimmed !== "" && !isTooLong(text, MAX_ANSWER_TEXT_LENGTH);

  // Checks canSend again, because requestSubmit from the Enter key raises this event even when the
  // send button is disabled. Without preventDefault the browser would submit the form itself and
  // load a page.
  function submit(event: SubmitEvent): void {
    event.preventDefault();
    if (canSend) void tryToAnswer(card, { text: trimmed });
  }
  function submitOnEnter(event: KeyboardEvent<HTMLTextAreaElement>): void {
    if (!isSendKey(event.nativeEvent, enterKey)) return;
    event.preventDefault();
    // A held key repeats. The default is prevented before this check, so the repeats neither send
    // again nor add line breaks.
    if (!event.repeat) event.currentTarget.form?.requestSubmit();
  }
  return (
    <form className="answer" onSubmit={submit}>
      <AutoGrowTextarea
        value={text}
        onChange={({ target }) => typeAnswer(card.eventId, target.value)}
        onKeyDown={submitOnEnter}
        aria-invalid={isTooLong(text, MAX_ANSWER_TEXT_LENGTH)}
        placeholder={translate("widgets.agentCard.answerPlaceholder")}
        aria-label={translate("widgets.agentCard.answerLabel")}
        data-testid="agent-card-answer-field"
      />
      <ActionButton type="submit" tone="primary" disabled={!canSend}>
        {translate("widgets.agentCard.send")}
      </ActionButton>
      <TooLongNote text={text} max={MAX_ANSWER_TEXT_LENGTH} />
    </form>
  );
}

function CardWaitingFor({ view: { card, request } }: { view: RequestCardView }) {
  useLoadedMembers(card.roomId);
  // Joined within the callback, so that it returns a string, which compares by value; the mapped
  // array would be a new one on each call.
  const names = useFromMembers(() => joinNames(request.asks.map((userId) => getRoomMemberName(card.roomId, userId))));
  return <p className="waits-for">{translate("widgets.agentCard.waitingFor", { names })}</p>;
}

function CardSendFailed() {
  return (
    <p className="send-failed" role="alert">
      {translate("widgets.agentCard.sendFailed")}
    </p>
  );
}
