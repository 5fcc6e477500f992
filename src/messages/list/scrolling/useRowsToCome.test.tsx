/*
 * Runs `useRowsToCome` and `useDrawnFrom` together on fake timers, the second handing the rows it
 * reaches back for to the first, and reads from the page's text which rows are drawn.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useDrawnFrom } from "./useDrawnFrom.ts";
import { useRowsToCome } from "./useRowsToCome.ts";

const rows = Array.from({ length: 500 }, (_, index) => ({ eventId: `$${index}`, timestamp: index }) as TimelineEvent);

/**
 * Outlasts one animation frame and the 20 ms pause, so a step draws one batch of 20.
 */
const step = () => act(() => vi.advanceTimersByTimeAsync(50));

function List({ wanted }: { wanted: string }) {
  // The last row seen stays `$300`, so waiting rows are drawn outward from there.
  const { toCome, postpone } = useRowsToCome(rows, [wanted], () => "$300");
  const { firstDrawn } = useDrawnFrom(rows, [wanted], false, postpone);
  return rows
    .slice(firstDrawn)
    .flatMap(({ eventId }) => (toCome.has(eventId) ? [] : eventId))
    .join(" ");
}

test("a list that opens far up draws that place and its end at once, then the rest from where the user looks", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const page = document.createElement("div");
  const root = createRoot(page);
  const drawn = () => page.textContent.split(" ");
  const drawnOf = (...ids: string[]) => ids.filter((id) => drawn().includes(id));

  await act(async () => root.render(<List wanted="$20" />));
  // Drawn are 5 to 49 around `$20` and the latest 40, from 460 on.
  expect(drawnOf("$10", "$40", "$100", "$300", "$499")).toEqual(["$10", "$40", "$499"]);
  await step();
  expect(drawnOf("$100", "$200", "$300")).toEqual(["$300"]);
  await act(async () => root.render(<List wanted="$200" />));
  expect(drawnOf("$20", "$100", "$190", "$210")).toEqual(["$20", "$190", "$210"]);
  for (let count = 0; count < 25; count++) await step();
  // The 330 rows left after `$200` take 17 batches; rows 0 to 4 lie before `firstDrawn`.
  expect(drawn()).toHaveLength(495);
});
