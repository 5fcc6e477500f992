import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { Overlay } from "./Overlay.tsx";

/** A dialog that gives way to another, and stays mounted for its next time or doesn't. */
function TwoDialogs({ firstStays }: { firstStays: boolean }) {
  const [shown, setShown] = useState<"first" | "second">();
  const close = () => setShown(undefined);
  return (
    <>
      <button id="open" type="button" onClick={() => setShown("first")} />
      {(firstStays || shown === "first") && (
        <Overlay open={shown === "first"} title="First" onClose={close}>
          <button id="next" type="button" onClick={() => setShown("second")} />
        </Overlay>
      )}
      <Overlay open={shown === "second"} title="Second" onClose={close}>
        <button id="close" type="button" onClick={close} />
      </Overlay>
    </>
  );
}

const press = (id: string) =>
  act(async () => {
    const button = document.getElementById(id);
    button?.focus();
    button?.click();
  });

test.each([true, false])(
  "after two dialogs the focus is back where the first was opened (which stays mounted: %s)",
  async (firstStays) => {
    vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
    const page = document.body.appendChild(document.createElement("div"));
    const root = createRoot(page);
    await act(async () => root.render(<TwoDialogs firstStays={firstStays} />));
    for (const id of ["open", "next", "close"]) await press(id);
    await vi.waitFor(() => expect(document.activeElement?.id).toBe("open"));
    await act(async () => root.unmount());
  },
);
