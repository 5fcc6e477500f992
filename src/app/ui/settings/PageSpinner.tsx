import { LoaderCircle } from "lucide-react";
import { translate } from "../../../text/translate.ts";

/** Stands for a page that loads. It comes late, so that a quick answer doesn't flicker. */
export function PageSpinner() {
  return (
    <div className="page-spinner" role="status" aria-label={translate("settings.loading")}>
      <LoaderCircle className="icon s24 spin" aria-hidden />
    </div>
  );
}
