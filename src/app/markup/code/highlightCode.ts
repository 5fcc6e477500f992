import { timedWorker } from "../../waiting/timedWorker.ts";
import type { HighlightRequest } from "./highlightWorker.ts";

const ask = timedWorker<HighlightRequest>(
  () => new Worker(new URL("./highlightWorker.ts", import.meta.url), { type: "module" }),
);

/**
 * Code as coloured markup. Nothing for an unknown language, for code that takes too long, and while the highlighter can't
 * be loaded: the code then stays plain. A request that is no longer wanted when its turn comes is skipped.
 */
export function highlightCode(code: string, language: string, isWanted = () => true): Promise<string | undefined> {
  return ask({ code, language: language.toLowerCase() }, isWanted);
}
