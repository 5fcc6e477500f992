import { create } from "zustand";

const ERROR_MAX_CHARS = 200;

/** How far the client's start has come, for whoever looks into a start that hangs. No view shows it. */
const useBootStepStore = create(() => ({ step: "", error: "" }));

export function setBootStep(step: string, error?: unknown): void {
  const text = error === undefined ? "" : error instanceof Error ? error.message : String(error);
  useBootStepStore.setState({ step, error: text.slice(0, ERROR_MAX_CHARS) });
}
