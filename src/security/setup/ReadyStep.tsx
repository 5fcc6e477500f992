/*
 * Ends the set-up with a tick, a status text picked by the store's readyKind, and a button into
 * the chats. The screen leaves by one function, goToChats, reached in two ways: the button calls
 * it at once, while an effect calls it after a short pause once two separate stores agree that
 * leaving is possible.
 */
import { Check } from "lucide-react";
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { BrandHeader } from "../../app/ui/auth/BrandHeader.tsx";
import { useWideLayout } from "../../app/ui/auth/useWideLayout.ts";
import { translate } from "../../text/translate.ts";
import { goToChats } from "./leaveSetup.ts";
import { useSetupStore } from "./setupStore.ts";

const READ_MS = 700;

/** The chats open by themselves after a moment. */
export function ReadyStep() {
  const wide = useWideLayout();
  const navigate = useNavigate();
  const readyKind = useSetupStore((state) => state.readyKind);
  const readyToLeave = useSetupStore((state) => state.readyToLeave);
  const clientReady = useSessionStore((state) => state.clientReady);

  useEffect(() => {
    // Either flag may turn true last. The effect runs again when one changes, so the pause counts
    // from the moment when both hold.
    if (!readyToLeave || !clientReady) return undefined;
    const timer = setTimeout(() => goToChats(navigate), READ_MS);
    // Unmounting clears the timer, so a press on the button that takes this screen away isn't
    // followed by a second goToChats.
    return () => clearTimeout(timer);
  }, [readyToLeave, clientReady, navigate]);

  return (
    <div className="grid justify-items-center gap-4 text-center" data-testid="secure-session-ready">
      {!wide && <BrandHeader />}
      <div className="flex gap-2" aria-hidden="true">
        {[1, 2, 3].map((row) => (
          <span key={row} className="h-1 w-8 rounded-full bg-accent" />
        ))}
      </div>
      <span className="step-tile mb-0">
        <Check className="icon s24" aria-hidden />
      </span>
      <div role="status">
        <h2 className="type-title">{translate("auth.setup.ready.title")}</h2>
        <p className="mt-1 text-dimmed">{translate(`auth.setup.ready.${readyKind}`)}</p>
      </div>
      <AuthButton onClick={() => goToChats(navigate)} data-testid="button-go-to-chats">
        {translate("auth.setup.ready.go")}
      </AuthButton>
    </div>
  );
}
