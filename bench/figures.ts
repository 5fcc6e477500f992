import { firstVisit } from "./firstVisit.ts";
import { keptSession } from "./keptSession.ts";
import type { Figure } from "./report.ts";
import type { Bench } from "./stage.ts";

/** What can be measured, under the names that `npm run bench -- <name>` takes. */
export const FIGURES: Record<string, (bench: Bench) => Promise<Figure[]>> = {
  "first-visit": firstVisit,
  start: keptSession,
};
