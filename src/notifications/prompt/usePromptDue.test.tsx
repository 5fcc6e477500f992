/*
 * Runs usePromptDue in a tiny component against the real stores, with fake timers in place of the
 * waiting. One test goes through the states in order, and each step builds on what the one before
 * left in the stores.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useOnboardingStore } from "../../agents/onboarding/onboardingStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { clearSheetOpenMark, useOpenSheetsStore } from "../../app/ui/overlay/openSheets.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import { usePromptDue } from "./usePromptDue.ts";

const Prompt = () => usePromptDue() && "Turn on alerts";

test("the question for the permission waits for the tour and for sheets, and never comes again", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.stubGlobal("Notification", { permission: "default" });
  vi.useFakeTimers();
  const page = document.createElement("div");
  // The first act applies the change and lets effects start their timer. The second moves the
  // clock by 2000 ms, past the hook's delay of 1500, and awaits the asynchronous callback.
  const after = async (change: () => void) => {
    await act(async () => change());
    await act(() => vi.advanceTimersByTimeAsync(2000));
    return page.textContent;
  };
  useSessionStore.getState().setClientReady(true);
  useOnboardingStore.getState().setStep("welcome");
  useOpenSheetsStore.setState({ open: ["device-approval"] });
  expect(await after(() => createRoot(page).render(<Prompt />))).toBe("");
  expect(await after(() => useOnboardingStore.getState().setStep(undefined))).toBe("");
  // The delay ran out while tour and sheet were in the way, so closing the sheet is all that was
  // still needed.
  expect(await after(() => clearSheetOpenMark("device-approval"))).toBe("Turn on alerts");
  expect(await after(() => useOnboardingStore.getState().setStep("welcome"))).toBe("");
  // Ends the tour again, so that the empty page below can come from the dismissal alone.
  useOnboardingStore.getState().setStep(undefined);
  expect(await after(() => useNotificationSettingsStore.getState().dismissPrompt())).toBe("");
});
