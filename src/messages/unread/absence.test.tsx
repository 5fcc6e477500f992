import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { type Absence, useEventfulAbsence } from "./absence.ts";

function Chat({ times, absence }: { times: number[]; absence?: Absence }) {
  const rows = times.map((timestamp) => ({ sender: "@bo:hs", timestamp }) as TimelineEvent);
  return useEventfulAbsence(rows, absence)?.until ?? "never away";
}

test("only an absence in which something came begins a new visit, be it that the device hears of it later", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const page = document.createElement("div");
  const root = createRoot(page);
  const shown = async (times: number[], absence?: Absence) => {
    await act(async () => root.render(<Chat times={times} absence={absence} />));
    return page.textContent;
  };
  const [first, second] = [
    { from: 10, until: 20 },
    { from: 15, until: 40 },
  ];
  expect(await shown([10])).toBe("never away");
  expect(await shown([10, 15], first)).toBe("20");
  expect(await shown([10, 15], second)).toBe("20");
  expect(await shown([10, 15, 41], second)).toBe("20");
  expect(await shown([10, 15, 30, 41], second)).toBe("40");
});
