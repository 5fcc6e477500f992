import { useEffect, useEffectEvent } from "react";
import { SIGNIN_POLL_MS, type SigninTicket, type SigninWaitResult, waitForSignin } from "./signinService.ts";

/** Asks for the other device's answer until there is one. A newer ticket, or none, ends the questions for the old one. */
export function useSigninAnswer(ticket: SigninTicket | undefined, onAnswer: (answer: SigninWaitResult) => void): void {
  const tell = useEffectEvent(onAnswer);
  useEffect(() => {
    if (!ticket) return undefined;
    let live = true;
    let timer = setTimeout(() => void ask(ticket), SIGNIN_POLL_MS);

    async function ask(ticket: SigninTicket) {
      // Connections come and go while people look for their phone.
      const answer = await waitForSignin(ticket).catch(() => undefined);
      if (!live) return;
      if (answer && answer.status !== "waiting") tell(answer);
      else timer = setTimeout(() => void ask(ticket), SIGNIN_POLL_MS);
    }

    return () => {
      live = false;
      clearTimeout(timer);
    };
  }, [ticket]);
}
