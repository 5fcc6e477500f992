import { create } from "zustand";
import { onAppActiveChange } from "../../../app/native/appActive.ts";

/** Whether the user sees the phone app. In a browser every page counts as seen. */
export const usePhoneInFront = create<boolean>()(() => true);

export function followPhoneInFront(): void {
  usePhoneInFront.setState(!document.hidden);
  onAppActiveChange((isActive) => usePhoneInFront.setState(isActive));
}
