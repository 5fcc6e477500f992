import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { useSetupStore } from "./setupStore.ts";

/** On a small phone it would lie below the screen's edge, or under the button that stays there. */
const bringIntoSight = (alert: HTMLElement | null) => alert?.scrollIntoView({ block: "nearest" });

export function SetupError() {
  const errorText = useSetupStore((state) => state.errorText);
  return (
    errorText && (
      <div key={errorText} ref={bringIntoSight} className="scroll-mb-20">
        <AuthAlert testId="secure-session-error">{errorText}</AuthAlert>
      </div>
    )
  );
}
