import type { PointerEvent } from "react";
import { expect, test, vi } from "vitest";
import { guardPresses } from "./guardPresses.ts";

test.each([
  ["an answered row is gone, impatient presses answer no other", 1000, undefined, ["first"]],
  ["somebody picks a list apart, one press is held back", 5000, 1, ["first", "third", "fourth"]],
])("where %s", (_where, start, most, counted) => {
  const target = document.createElement("button");
  const counts = ["first", "second", "third", "fourth"].filter((entry, index) => {
    const stopPropagation = vi.fn();
    const press = {
      target,
      clientX: 0,
      clientY: 0,
      timeStamp: start + index * 200,
      preventDefault() {},
      stopPropagation,
    };
    guardPresses(entry, most).onPointerDownCapture(press as unknown as PointerEvent);
    return stopPropagation.mock.calls.length === 0;
  });
  expect(counts).toEqual(counted);
});
