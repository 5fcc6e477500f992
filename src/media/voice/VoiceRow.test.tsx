/*
 * Renders the record button and then the voice row into one root, so that two quick clicks meet
 * first the one and then the other.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { RecordButton } from "./RecordButton.tsx";
import { createVoiceRecorder } from "./voiceRecorder.ts";
import { VoiceRow } from "./VoiceRow.tsx";

test("the second click on the record button doesn't send the recording that the first began", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  // Both clicks happen at 1000 until the test moves the time on.
  const now = vi.spyOn(Event.prototype, "timeStamp", "get").mockReturnValue(1000);
  // The mocked start leaves the phase idle, so the test sets "recording" itself.
  const recorder = { ...createVoiceRecorder(), start: vi.fn(), send: vi.fn() };
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  const click = (testId: string) => {
    const button = container.querySelector(`[data-testid=${testId}]`);
    button?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    // With a detail of 0 the record button would take this for a key press.
    button?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1 }));
  };

  await act(async () => root.render(<RecordButton recorder={recorder} disabled={false} />));
  click("button-start-voice");
  recorder.store.setState({ phase: "recording" });
  await act(async () => root.render(<VoiceRow recorder={recorder} />));
  click("button-stop-recording");
  expect(recorder.send).not.toHaveBeenCalled();

  // A click 1000 ms later must get through.
  now.mockReturnValue(2000);
  click("button-stop-recording");
  expect(recorder.send).toHaveBeenCalledOnce();
});
