/*
 * Draws a busy placeholder whose visible word is hidden from screen readers; they get the
 * translated text instead.
 */
import { AppLogo } from "../app/ui/auth/AppLogo.tsx";
import { translate } from "../text/translate.ts";

/** Shown while the saved session loads. */
export function OpeningScreen() {
  return (
    <div className="opening" aria-busy data-testid="app-opening">
      <AppLogo />
      <span className="word" aria-hidden>
        wyndlark
      </span>
      <span className="sr-only">{translate("auth.app.opening")}</span>
    </div>
  );
}
