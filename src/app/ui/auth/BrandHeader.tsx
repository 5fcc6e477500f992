import { translate } from "../../../text/translate.ts";
import { AppLogo } from "./AppLogo.tsx";

/** Stands above the form where the window has no room for the brand panel. */
export function BrandHeader() {
  return (
    <header className="brand-head">
      <AppLogo />
      <h1 className="word">wyndlark</h1>
      <p className="line">{translate("auth.brand.tagline")}</p>
    </header>
  );
}
