/*
 * Checks that finish clears a text only while it is still the one that was saved, both in the
 * mounted hook and in the draft that a later mount reads.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useUnsavedText } from "./useUnsavedText.ts";

const drawn = vi.fn<(notes: ReturnType<typeof useUnsavedText>) => null>(() => null);
const Notes = () => drawn(useUnsavedText("$goal notes", ""));
/**
 * Reads the latest render, which after open() is that of the newly mounted hook.
 */
const notes = () => drawn.mock.lastCall![0];

/** As after the page was closed and opened again. */
async function open(): Promise<void> {
  await act(async () => createRoot(document.createElement("div")).render(<Notes />));
}

test("what is written while a save is under way outlives that save", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  await open();
  await act(async () => notes().write("First"));
  await act(async () => notes().write("First and second"));
  await act(async () => notes().finish("First"));
  expect(notes().writing?.text).toBe("First and second");

  await open();
  // Found is true because this text came from the draft, not from write.
  expect(notes().writing).toEqual({ text: "First and second", found: true });
  await act(async () => notes().finish("First and second"));
  expect(notes().writing).toBeUndefined();
  await open();
  expect(notes().writing).toBeUndefined();
});
