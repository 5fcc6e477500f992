import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { usePromptDue } from "./usePromptDue.ts";

const useCard = lazyModule(() => import("./PromptCard.tsx"));

/** Asks once whether the user wants alerts. Shows itself when it is time. */
export function NotificationPrompt() {
  return usePromptDue() ? <LoadedCard /> : null;
}

function LoadedCard() {
  const { loaded } = useCard();
  return loaded ? <loaded.PromptCard /> : null;
}
