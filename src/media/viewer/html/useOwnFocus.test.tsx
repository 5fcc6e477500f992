/*
 * Plays a page that takes the focus from a text field three times, and checks that useOwnFocus
 * gives it back each time and calls end once, at the third.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useOwnFocus } from "./useOwnFocus.ts";

const frame = { current: Object.assign(document.createElement("iframe"), { srcdoc: "<input>" }) };
const end = vi.fn();

function Viewer() {
  useOwnFocus(frame, end);
  return null;
}

test("the keys that a page takes go back, also where the browser says only after the event who has them", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const box = document.createElement("textarea");
  document.body.append(frame.current, box);
  // Awaiting act lets the hook's effect run, so its listeners exist before the box gets the focus.
  await act(async () => createRoot(document.createElement("div")).render(<Viewer />));
  box.focus();
  for (const thefts of [1, 2, 3]) {
    expect(end).not.toHaveBeenCalled();
    // The test's window calls itself by another name there.
    window.dispatchEvent(Object.defineProperty(new Event("blur"), "target", { value: window }));
    // Focus moves only after the blur event, so a check made within the event would still find the
    // box focused.
    frame.current.focus();
    await vi.waitFor(() => expect(document.activeElement, `After theft ${thefts}`).toBe(box));
  }
  expect(end).toHaveBeenCalledOnce();
});
