/*
 * Checks that a row which throws while being drawn leaves its neighbours standing, and that a new
 * reset key brings it back.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, it, vi } from "vitest";
import { RowBoundary } from "./RowBoundary.tsx";

// Mocked so that the error provoked here isn't really reported.
vi.mock("../../app/errors/clientErrorReports.ts");

/**
 * Throws during drawing when the text isn't valid JSON, as "{" is not; "1" draws as 1.
 */
const Words = ({ json }: { json: string }) => String(JSON.parse(json));

it("spoils only the row that can't be drawn, and tries again after an edit", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const page = document.createElement("div");
  // The error is expected, so React's own logging of it is silenced.
  const root = createRoot(page, { onCaughtError: () => {} });
  const draw = (json: string) =>
    act(async () =>
      root.render(
        <>
          <RowBoundary resetKey={json}>
            <Words json={json} />
          </RowBoundary>
          {" and on"}
        </>,
      ),
    );

  await draw("{");
  expect(page.querySelector('[data-testid="broken-row"]')?.nextSibling?.textContent).toBe(" and on");
  // The new text is also the new reset key, which is what makes the boundary try again.
  await draw("1");
  expect(page.textContent).toBe("1 and on");
});
