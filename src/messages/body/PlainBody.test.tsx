/*
 * Checks that a huge plain text is drawn in part until its fold is opened, and then in full with
 * its mention linked.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, it, vi } from "vitest";
import { PlainBody } from "./PlainBody.tsx";

// The pieces test two limits: 40,000 characters of words, and 8,000 line breaks, which stay below
// 10,000 characters and so can fail only the line count.
it.each(["word ", "\n"])("draws no more of a huge text than its fold shows, until it is opened", async (piece) => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const text = `${piece.repeat(8000)}@Ann`;
  // The mention covers the last four characters, far beyond the cut.
  const mentions = [{ start: text.length - 4, end: text.length, userId: "@ann:a.test" }];
  const container = document.createElement("div");
  const around = { members: [], references: [], roomId: "!a", inThread: false, large: false };
  const body = <PlainBody text={text} mentions={mentions} {...around} />;
  await act(async () => createRoot(container).render(<MemoryRouter>{body}</MemoryRouter>));
  expect(container.textContent.length).toBeLessThan(10_000);
  expect(container.textContent.split("\n").length).toBeLessThan(200);
  await act(async () => container.querySelector("button")?.click());
  expect(container.querySelector(".message-body")?.textContent).toBe(text);
  expect(container.querySelector("a")?.textContent).toBe("@Ann");
});
