import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, it, vi } from "vitest";
import { FormattedBody } from "./FormattedBody.tsx";

it.each([
  ["elements", `<p>a</p>${"<b>a</b>".repeat(4000)}`],
  ["lines", `<p>a</p>${"a\n".repeat(4000)}`],
  ["letters", `<p>a</p>${"a ".repeat(30_000)}`],
])("reads a text of thousands of %s only as far as its fold shows, until it is opened", async (_, source) => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const container = document.createElement("div");
  const render = vi.fn((html: string) => html);
  const around = { members: [], references: [], roomId: "!a", inThread: false, large: false };
  const body = <FormattedBody source={source} render={render} {...around} />;
  await act(async () => createRoot(container).render(<MemoryRouter>{body}</MemoryRouter>));
  expect(Math.max(...render.mock.calls.map(([read]) => read.length))).toBeLessThan(source.length / 2);
  expect(container.querySelector("p")?.textContent).toBe("a");
  await act(async () => container.querySelector("button")?.click());
  expect(container.querySelector(".message-body")?.innerHTML).toBe(source);
});
