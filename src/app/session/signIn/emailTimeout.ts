const EMAIL_SEND_TIMEOUT_MS = 20_000;
export const EMAIL_SEND_TIMEOUT_MESSAGE = "Email send timed out";

/** Bounds a request that makes the server send an e-mail: mail servers can hang for minutes. */
async function raceEmailTimeout<Result>(sending: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expiry = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(EMAIL_SEND_TIMEOUT_MESSAGE)), EMAIL_SEND_TIMEOUT_MS);
  });
  try {
    return await Promise.race([sending, expiry]);
  } finally {
    clearTimeout(timer);
  }
}

/** Asks a second time after a time-out, and only then. Each call of `makeRequest` needs a send attempt number of its own. */
export async function withEmailTimeoutRetry<Result>(makeRequest: () => Promise<Result>): Promise<Result> {
  try {
    return await raceEmailTimeout(makeRequest());
  } catch (error) {
    if (!(error instanceof Error) || error.message !== EMAIL_SEND_TIMEOUT_MESSAGE) throw error;
    return await raceEmailTimeout(makeRequest());
  }
}
