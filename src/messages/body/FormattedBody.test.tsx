/*
 * Renders formatted messages into a detached element and checks that a long one is drawn in part
 * until opened, and that copying code takes in the folded rest.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { beforeEach, expect, it, vi } from "vitest";
import { boundedBeginning } from "../../app/markup/boundedHtml.ts";
import { FormattedBody } from "./FormattedBody.tsx";

// React expects this flag wherever `act` is used, and warns without it.
beforeEach(() => vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true));

async function draw(html: string): Promise<HTMLElement> {
  // `whole` gives the full markup and `beginning` a bounded part of it, so the component can draw
  // the fold without the rest.
  const formatted = { whole: () => html, beginning: () => boundedBeginning(html, "") };
  const container = document.createElement("div");
  const around = { members: [], references: [], roomId: "!a", inThread: false, large: false };
  const body = <FormattedBody formatted={formatted} {...around} />;
  await act(async () => createRoot(container).render(<MemoryRouter>{body}</MemoryRouter>));
  return container;
}

// Each source is long by another measure: 4000 elements, 4000 lines or 60,000 characters. The
// short paragraph in front shows that the beginning is still drawn.
it.each([
  ["elements", `<p>a</p>${"<b>a</b>".repeat(4000)}`],
  ["lines", `<p>a</p>${"a\n".repeat(4000)}`],
  ["letters", `<p>a</p>${"a ".repeat(30_000)}`],
])("draws a text of thousands of %s only as far as its fold shows, until it is opened", async (_, source) => {
  const container = await draw(source);
  expect(container.innerHTML.length).toBeLessThan(source.length / 2);
  expect(container.querySelector("p")?.textContent).toBe("a");
  await act(async () => container.querySelector("button")?.click());
  // Once opened, the markup must equal the source exactly, so nothing may be lost or doubled where
  // the fold was.
  expect(container.querySelector(".message-body")?.innerHTML).toBe(source);
});

it("copies a block of code whole, also one that goes on in the fold", async () => {
  const copy = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  const code = "ls -l\n".repeat(5000);
  const container = await draw(`<pre><code>${code}</code></pre>`);
  await act(async () => container.querySelector<HTMLElement>(".copy-button")?.click());
  // Both sides are trimmed, so a line break at the end makes no difference.
  expect(copy.mock.lastCall?.[0].trim()).toBe(code.trim());
});
