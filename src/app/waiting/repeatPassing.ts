import { isPassingFailure } from "../errors/isPassingFailure.ts";
import { pause } from "./pause.ts";

const ATTEMPTS = 4;
const FIRST_WAIT_MS = 500;

/** Tries a request again for a few seconds while the connection or the server is in trouble. */
export async function repeatPassing<Result>(request: () => Promise<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await request();
    } catch (error) {
      if (attempt === ATTEMPTS || !isPassingFailure(error)) throw error;
      await pause(FIRST_WAIT_MS * 2 ** (attempt - 1));
    }
  }
}
