/*
 * Checks where the focus goes when one Overlay replaces another, with the first either kept
 * mounted while closed or removed. TwoDialogs holds the state, and the test presses its buttons by
 * their ids. Both ways out run in the same root, so what the first round leaves behind would show
 * in the second.
 */
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { Overlay } from "./Overlay.tsx";

/**
 * A dialog that gives way to another, and stays mounted for its next time or doesn't. A question over the second leads
 * back to the first.
 */
function TwoDialogs({ firstStays }: { firstStays: boolean }) {
  const [shown, setShown] = useState<"first" | "second">();
  const [asking, setAsking] = useState(false);
  const close = () => setShown(undefined);
  // Both updates land in one render: the second dialog goes together with its question, and the
  // first opens.
  function goBack(): void {
    setAsking(false);
    setShown("first");
  }
  return (
    <>
      <button id="open" type="button" onClick={() => setShown("first")} />
      {(firstStays || shown === "first") && (
        <Overlay open={shown === "first"} title="First" onClose={close}>
          <button id="next" type="button" onClick={() => setShown("second")} />
          <button id="leave" type="button" onClick={close} />
        </Overlay>
      )}
      {shown === "second" && (
        <Overlay open title="Second" onClose={close}>
          <input id="field" autoFocus />
          <button id="close" type="button" onClick={close} />
          <button id="ask" type="button" onClick={() => setAsking(true)} />
          <Overlay open={asking} title="Question" onClose={goBack}>
            <button id="back" type="button" onClick={goBack} />
          </Overlay>
        </Overlay>
      )}
    </>
  );
}

const press = (id: string) =>
  act(async () => {
    const button = document.getElementById(id);
    // A click from a script doesn't move the focus, and Overlay takes the focused element for its
    // opener.
    button?.focus();
    button?.click();
  });

test.each([true, false])(
  "the second of two dialogs has the focus, which then goes back to where the first was opened (which stays mounted: %s)",
  async (firstStays) => {
    // React warns about act() unless this flag is set.
    vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
    const page = document.body.appendChild(document.createElement("div"));
    const root = createRoot(page);
    await act(async () => root.render(<TwoDialogs firstStays={firstStays} />));
    // One way closes the second dialog directly. The other goes through the question back to the
    // first dialog and leaves from there.
    for (const wayOut of [["close"], ["ask", "back", "leave"]]) {
      for (const id of ["open", "next"]) await press(id);
      // Time for the first to give the focus back.
      await act(() => new Promise((resolve) => setTimeout(resolve, 20)));
      expect(document.activeElement?.id).toBe("field");
      for (const id of wayOut) await press(id);
      // Polls, because the focus may come back some time after the last press.
      await vi.waitFor(() => expect(document.activeElement?.id).toBe("open"));
    }
    await act(async () => root.unmount());
  },
);
