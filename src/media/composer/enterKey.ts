import { create } from "zustand";
import { persist } from "zustand/middleware";
import { isRecord } from "../../app/values/isRecord.ts";
import { translate } from "../../text/translate.ts";

export type EnterKeyMode = "send" | "newline";

/** The device is worked with a finger: its keyboard covers half the screen, and Enter makes a new line there. */
export const IS_COARSE_POINTER = matchMedia("(pointer: coarse)").matches;

/** What a plain Enter does in a composer. */
export const useEnterKeyStore = create<{ mode: EnterKeyMode; setMode(mode: EnterKeyMode): void }>()(
  persist((set) => ({ mode: "send", setMode: (mode) => set({ mode }) }), {
    name: "wyndlark-enter-key",
    partialize: ({ mode }) => ({ mode }),
    merge: (saved, current) =>
      isRecord(saved) && saved.mode === "newline" ? { ...current, mode: "newline" } : current,
  }),
);

type Key = Pick<KeyboardEvent, "key" | "keyCode" | "isComposing" | "shiftKey" | "altKey" | "ctrlKey" | "metaKey">;

/** The key belongs to an input method. Safari ends the composition before its last key, and tells only by the code. */
export const isComposingKey = (event: Pick<Key, "isComposing" | "keyCode">): boolean =>
  event.isComposing || event.keyCode === 229;

export function isSendKey(event: Key, mode: EnterKeyMode, coarse = IS_COARSE_POINTER): boolean {
  if (event.key !== "Enter" || isComposingKey(event) || coarse) return false;
  return event.metaKey || event.ctrlKey || (mode === "send" && !event.shiftKey && !event.altKey);
}

/** The placeholder, and behind it which key sends. */
export function withEnterHint(placeholder: string, mode: EnterKeyMode): string {
  if (IS_COARSE_POINTER) return placeholder;
  const withModifier = /Mac|iPhone|iPad/.test(navigator.platform) ? "cmdEnterToSend" : "ctrlEnterToSend";
  return `${placeholder}  ${translate(`widgets.composer.${mode === "send" ? "enterToSend" : withModifier}`)}`;
}
