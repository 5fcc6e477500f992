/*
 * Shows the welcome dialog in front of the page and handles the keyboard while it is open. Escape
 * and going back both count as skipping. Tab stays between the two buttons, so the focus can't get
 * to the page behind.
 */
import { useEffectEvent, useId, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { AppLogo } from "../../app/ui/auth/AppLogo.tsx";
import { translate } from "../../text/translate.ts";
import { TOUR_MARK, useForeignDialogOpen } from "./foreignDialogs.ts";

interface TourWelcomeProps {
  onSkip(): void;
  onStart(): void;
}

/** Asks a newcomer whether they want to be shown around, as soon as no other dialog has the word. */
export function TourWelcome(props: TourWelcomeProps) {
  // The dialog is unmounted while another one is open, and its key listener goes with it, so the
  // other one gets its keys.
  return useForeignDialogOpen(true) ? null : createPortal(<WelcomeDialog {...props} />, document.body);
}

function WelcomeDialog({ onSkip, onStart }: TourWelcomeProps) {
  const titleId = useId();
  const buttons = useRef<HTMLDivElement>(null);
  useCloseOnBack(true, onSkip);

  // An effect event, so the listener is added once and still calls the latest `onSkip`.
  const handleTourWelcomeKeys = useEffectEvent((event: KeyboardEvent) => {
    // Relies on there being exactly two buttons, skip and then start; a third would be left out of
    // the Tab order.
    const [first, last] = buttons.current?.querySelectorAll("button") ?? [];
    const focused = document.activeElement;
    // Tab on the first button and Shift+Tab on the last are left to the browser, which moves to
    // the other one. From anywhere else, Tab goes to the first and Shift+Tab to the last. Other
    // keys pass untouched.
    if (event.key === "Escape") onSkip();
    else if (event.key !== "Tab") return;
    else if (event.shiftKey ? focused === last : focused === first) return;
    else (event.shiftKey ? last : first)?.focus();
    event.preventDefault();
    event.stopPropagation();
  });
  useLayoutEffect(() => {
    // From the first focus on, and before the page behind it hears of the key.
    window.addEventListener("keydown", handleTourWelcomeKeys, true);
    // Needs the same capture flag as when adding, or the listener would stay.
    return () => window.removeEventListener("keydown", handleTourWelcomeKeys, true);
  }, []);

  return (
    <div className="tour-welcome" data-testid="tour-welcome" {...TOUR_MARK}>
      <div role="dialog" aria-modal aria-labelledby={titleId}>
        <AppLogo size={72} />
        <h2 id={titleId}>{translate("auth.onboarding.welcome.title")}</h2>
        <p>{translate("auth.onboarding.welcome.body")}</p>
        <div ref={buttons} className="answers">
          <ActionButton onClick={onSkip} data-testid="button-tour-skip">
            {translate("auth.onboarding.welcome.skip")}
          </ActionButton>
          <ActionButton tone="primary" autoFocus onClick={onStart} data-testid="button-tour-start">
            {translate("auth.onboarding.welcome.start")}
          </ActionButton>
        </div>
      </div>
    </div>
  );
}
