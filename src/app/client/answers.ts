import { QueryClient, type QueryKey, useQuery, type UseQueryOptions, type UseQueryResult } from "@tanstack/react-query";
import { isPassingFailure } from "../errors/isPassingFailure.ts";
import { rateLimitWait } from "./rateLimit.ts";
import { isRefusal } from "./sending/isRefusal.ts";

const ATTEMPTS = 20;

const waitUpTo = (longest: number) => (failures: number, error: Error) =>
  rateLimitWait(error) ?? Math.min(500 * 2 ** failures, longest);

/**
 * What the sync doesn't bring, asked of the server once for however many views and commands want it. What is known stays
 * when a new request fails. A failure that passes is tried again, and whatever is still lacking when there is a line again
 * or the user looks at the page is asked for then. Without a word from whoever keeps an answer, it holds for good.
 */
export const answers = new QueryClient({
  defaultOptions: {
    queries: {
      // Much of it is at hand without a line, and what isn't fails by itself.
      networkMode: "offlineFirst",
      staleTime: Infinity,
      gcTime: Infinity,
      retry: (failures, error) => failures < ATTEMPTS && isPassingFailure(error),
      retryDelay: waitUpTo(5000),
    },
  },
});
// Without this it hears neither of the line nor of whether the page is looked at.
answers.mount();

/** An answer for a view, which draws again whenever that changes. */
export const useAnswer = <Answer, Shown = Answer, Key extends QueryKey = QueryKey>(
  question: UseQueryOptions<Answer, Error, Shown, Key>,
): UseQueryResult<Shown> => useQuery(question, answers);

let questions = 0;

/**
 * For what is kept elsewhere: asks until there is an answer, also over a lost line. Nothing when the server refuses it, or
 * once nobody waits any more.
 */
export async function untilAnswered<Answer>(
  ask: () => Promise<Answer>,
  unwanted?: AbortSignal,
): Promise<Answer | undefined> {
  try {
    const { answer } = await answers.query({
      queryKey: ["once", (questions += 1)],
      async queryFn() {
        unwanted?.throwIfAborted();
        return { answer: await ask() };
      },
      retry: (_failures, error) => !unwanted?.aborted && !isRefusal(error),
      retryDelay: waitUpTo(30_000),
      gcTime: 0,
    });
    return answer;
  } catch (error) {
    if (!unwanted?.aborted) console.warn("[answers] The server refuses to answer:", error);
    return undefined;
  }
}
