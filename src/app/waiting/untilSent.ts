import { isPassingFailure } from "../errors/isPassingFailure.ts";
import { pause } from "./pause.ts";

const NEXT_TRY_MS = 2000;

/** Sends again after each failure that passes, for as long as somebody waits to hear of it. */
export async function untilSent<Answer>(send: () => Promise<Answer>, isAwaited = () => true): Promise<Answer> {
  for (;;) {
    try {
      return await send();
    } catch (error) {
      const reason = error instanceof Error ? (error.cause ?? error) : error;
      if (!isPassingFailure(reason) || !isAwaited()) throw error;
    }
    await pause(NEXT_TRY_MS);
  }
}
