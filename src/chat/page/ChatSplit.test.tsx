/*
 * Renders the split in a simulated page and changes the window's width under it. The input in the
 * side pane stands for a half-written message: finding the same DOM node again shows that React
 * kept it mounted.
 */
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { beforeEach, expect, test, vi } from "vitest";
import { ChatSplit } from "./ChatSplit.tsx";

let page: HTMLElement;
let root: Root;

const setWidth = (width: number) =>
  act(async () => {
    // The mocked offsetWidth follows this value, so the parts and the window agree on the size.
    vi.stubGlobal("innerWidth", width);
    dispatchEvent(new Event("resize"));
  });

const draw = (wide = false) =>
  act(async () =>
    root.render(
      <MemoryRouter>
        <ChatSplit chat="Chat" renderSide={(beside) => <input data-beside={beside} />} wide={wide} />
      </MemoryRouter>,
    ),
  );

beforeEach(async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  // The split doesn't work with parts that have no size.
  vi.spyOn(HTMLElement.prototype, "offsetWidth", "get").mockImplementation(() => innerWidth);
  page = document.body.appendChild(document.createElement("div"));
  root = createRoot(page);
  await setWidth(1280);
});

test("what is being written in the side pane outlives a window that is made narrow, and wide again", async () => {
  await draw();
  const box = page.querySelector("input");
  expect(box?.dataset.beside).toBe("true");
  await draw(true);

  // 700 is above the 640 px where the split itself turns narrow, so the phone layout makes the
  // pane cover the chat here.
  await setWidth(700);
  expect(page.querySelector('[data-testid="side-panel-cover"] input')).toBe(box);
  expect(box?.dataset.beside).toBe("false");
  await setWidth(1280);
  expect(page.querySelector("input")).toBe(box);
  expect(page.querySelector('[data-testid="side-panel-cover"]')).toBeNull();
});

test("a page that is left with a wide pane doesn't take the app down", async () => {
  await draw();
  await draw(true);
  // The wide pane's cleanup resizes a panel whose group has gone, and that error must stay inside.
  await act(async () => root.render("Contacts"));
  expect(page.textContent).toBe("Contacts");
});
