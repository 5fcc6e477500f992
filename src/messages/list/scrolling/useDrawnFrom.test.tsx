/*
 * Checks how many rows a list draws once its history arrives, with and without a cover over it, by
 * rendering `count` minus `firstDrawn` as the page's text.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useDrawnFrom } from "./useDrawnFrom.ts";

function List({ count, covered, wanted }: { count: number; covered: boolean; wanted?: string }) {
  const rows = Array.from({ length: count }, (_, index) => {
    // Ages run from `count` down to 1, so `$1` is the latest row, and a row keeps its ID and time
    // when older ones join.
    const age = count - index;
    return { eventId: `$${age}`, timestamp: 1000 - age } as TimelineEvent;
  });
  return count - useDrawnFrom(rows, [wanted], covered, () => {}).firstDrawn;
}

test.each([
  { covered: false, wanted: undefined, drawn: 500 },
  { covered: true, wanted: undefined, drawn: 20 },
  { covered: true, wanted: "$100", drawn: 115 },
])("a short list that gets its history draws $drawn rows (covered: $covered, wanted: $wanted)", async (known) => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const page = document.createElement("div");
  const root = createRoot(page);
  await act(async () => root.render(<List count={20} covered={known.covered} />));
  await act(async () => root.render(<List count={500} covered={known.covered} />));
  // `$100` stands at index 400 of 500, and 15 rows above it are drawn too: 500 - 385 = 115.
  await act(async () => root.render(<List count={500} covered={false} wanted={known.wanted} />));
  expect(page.textContent).toBe(String(known.drawn));
});
