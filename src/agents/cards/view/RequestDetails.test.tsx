/*
 * Renders a list of a thousand items and counts those in the DOM, first folded and then opened, to
 * show that folding limits what is drawn and not just its height.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, it, vi } from "vitest";
import { RequestDetails } from "./RequestDetails.tsx";

it("draws no more of heavy details than their fold shows, until they are opened", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  // Markdown that takes too long shows as its source.
  vi.useFakeTimers({ toFake: ["performance"] });
  const container = document.createElement("div");
  const details = <RequestDetails markdown={"- a\n".repeat(1000)} />;
  await act(async () => createRoot(container).render(<MemoryRouter>{details}</MemoryRouter>));
  expect(container.querySelectorAll("li").length).toBeLessThan(200);
  // The details hold no button of their own, so the first one found is the fold's.
  await act(async () => container.querySelector("button")?.click());
  expect(container.querySelectorAll("li")).toHaveLength(1000);
});
