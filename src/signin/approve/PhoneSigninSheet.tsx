/*
 * Puts up an overlay with a waiting request's numbers and sends the server the one the user taps,
 * or a denial. The outer component follows the hook that picks the request; the inner one keeps
 * the state of a single answer. An answer holds the request, is sent, and then closes the sheet.
 * When sending fails, the sheet stays with the error and can only be closed.
 */
import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { useSheetOpenMark } from "../../app/ui/overlay/openSheets.ts";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { useHasBeenRead } from "../../app/waiting/useHasBeenRead.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { translate } from "../../text/translate.ts";
import { openPhoneSigninFollowOn } from "../otherDevice/phoneSigninMarks.ts";
import { answerSigninRequest } from "./approvalService.ts";
import type { PhoneSigninRequest } from "./phoneSigninRequests.ts";
import { usePhoneSigninRequest } from "./usePhoneSigninRequest.ts";

/** Asks to let another device sign in that gave this user's name. Shows itself when there is something to ask. */
export function PhoneSigninSheet() {
  const { request, hold, dismiss } = usePhoneSigninRequest();
  // Stands before the early return, since hooks must run in the same order on every render.
  useSheetOpenMark("phone-signin", Boolean(request));
  if (!request) return null;
  return (
    <Overlay open unasked onClose={() => dismiss(request.id)} title={translate("auth.approve.title")}>
      <PhoneSigninQuestion
        key={request.id}
        request={request}
        onAnswer={() => hold(request.id)}
        onClose={() => dismiss(request.id)}
      />
    </Overlay>
  );
}

/**
 * `onAnswer` is called before an answer is sent, `onClose` after it has succeeded or when the user
 * closes the sheet.
 */
interface PhoneSigninQuestionProps {
  request: PhoneSigninRequest;
  onAnswer: () => void;
  onClose: () => void;
}

function PhoneSigninQuestion({ request, onAnswer, onClose }: PhoneSigninQuestionProps) {
  // The answer on its way: it locks the buttons and also tells which one looks pressed or busy.
  // Tests compare it with `undefined`, so that even the number 0 would count as being sent.
  const [sending, setSending] = useState<number | "deny">();
  const [error, setError] = useState("");
  // Holds back the numbers only. Denying is possible at once.
  const hasBeenRead = useHasBeenRead();
  const displayName = useProfileStore((state) => state.displayName);
  const userId = useSessionStore((state) => state.userId);
  // `||` also skips empty strings: with an empty display name, the user ID is shown.
  const name = displayName || userId || translate("auth.approve.you");

  async function answer(choice: number | "deny") {
    const client = getClient();
    // Leaves before `onAnswer`, so a tap that sends nothing doesn't hold the request either.
    if (!client || sending !== undefined) return;
    // The news of an answer reaches all devices, this one too, and mustn't take the sheet away before its outcome shows.
    onAnswer();
    setSending(choice);
    setError("");
    try {
      // Tapping 47 sends `{ allow: true, number: 47 }`; denying sends `{ allow: false }` and no
      // number.
      await answerSigninRequest(
        client,
        request.id,
        choice === "deny" ? { allow: false } : { allow: true, number: choice },
      );
      // Reached only when the server has taken the answer, as a failure jumps to the `catch`.
      if (choice !== "deny") openPhoneSigninFollowOn();
      onClose();
    } catch (failure) {
      console.error("[PhoneSignIn] Answering failed:", failure);
      // The error also keeps the numbers disabled and swaps the denial for a close button, so one
      // sheet takes no second answer after a failure.
      setError(serverErrorText(failure, translate("auth.approve.failed")));
    }
    // Runs after success too, when closing may already have removed the component; React then
    // ignores the update.
    setSending(undefined);
  }

  return (
    <div className="dialog" data-testid="phone-signin-sheet">
      <h2>{translate("auth.approve.signInAs", { name, device: request.device })}</h2>
      <p className="words">{translate("auth.approve.tapNumber")}</p>
      <div role="group" aria-label={translate("auth.approve.numbersLabel")} className="grid grid-cols-3 gap-3 pt-4">
        {request.choices.map((number) => (
          <button
            key={number}
            type="button"
            className="wide-button secondary h-16 type-title tabular-nums aria-pressed:border-accent aria-pressed:bg-accent-tint"
            aria-pressed={sending === number}
            aria-disabled={!hasBeenRead}
            disabled={sending !== undefined || Boolean(error)}
            onClick={() => hasBeenRead && void answer(number)}
          >
            {number}
          </button>
        ))}
      </div>
      <div className="pt-4 empty:hidden">{error && <AuthAlert>{error}</AuthAlert>}</div>
      <DialogActions>
        {error ? (
          <ActionButton onClick={onClose}>{translate("auth.close")}</ActionButton>
        ) : (
          <ActionButton busy={sending === "deny"} disabled={sending !== undefined} onClick={() => void answer("deny")}>
            {translate("auth.approve.notMe")}
          </ActionButton>
        )}
      </DialogActions>
    </div>
  );
}
