import { isPassingFailure } from "../errors/isPassingFailure.ts";
import { pause } from "./pause.ts";

const ATTEMPTS = 4;
const LONGEST_WAIT_MS = 2000;

/**
 * Tries a request again while the connection or the server is in trouble: for a few seconds, or for as long as somebody
 * waits to hear of it.
 */
export async function repeatPassing<Result>(
  request: () => Promise<Result>,
  isAwaited = (attempts: number) => attempts < ATTEMPTS,
): Promise<Result> {
  for (let attempts = 1; ; attempts += 1) {
    try {
      return await request();
    } catch (error) {
      const reason = error instanceof Error ? (error.cause ?? error) : error;
      if (!isPassingFailure(reason) || !isAwaited(attempts)) throw error;
      await pause(Math.min(250 * 2 ** attempts, LONGEST_WAIT_MS));
    }
  }
}
