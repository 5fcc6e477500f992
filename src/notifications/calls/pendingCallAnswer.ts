const ANSWER_LIFETIME_MS = 60_000;

/** A tap on "answer" on the phone's own call screen, made before the page knew the call. */
let pendingCallAnswer: { callId: string; until: number } | undefined;

/** Without a call ID (an empty text) the answer is for whichever call comes next. */
export function rememberCallAnswer(callId: string): void {
  pendingCallAnswer = { callId, until: Date.now() + ANSWER_LIFETIME_MS };
}

/** Whether the user has already answered this call; true only once. */
export function takePendingCallAnswer(callId: string): boolean {
  if (!pendingCallAnswer || Date.now() > pendingCallAnswer.until) return false;
  if (pendingCallAnswer.callId && pendingCallAnswer.callId !== callId) return false;
  pendingCallAnswer = undefined;
  return true;
}
