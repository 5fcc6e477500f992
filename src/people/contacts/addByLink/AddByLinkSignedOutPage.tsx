/*
 * Remembers whom an opened link names and offers the visitor to sign in or to create an account.
 * The localpart is stored once the page is shown, not on a press, so both ways on are plain links
 * and neither has to carry it in its address.
 */
import { UserRoundPlus } from "lucide-react";
import { useEffect } from "react";
import { Link, useParams } from "react-router";
import { rememberPendingAdd } from "../../../app/session/signIn/pendingLinks.ts";
import { AuthLayout } from "../../../app/ui/auth/AuthLayout.tsx";
import { translate } from "../../../text/translate.ts";

/** Somebody's link, opened by a visitor. It opens again once they have signed in. */
export function AddByLinkSignedOutPage() {
  const { localpart } = useParams();
  // Storing is a side effect, so it stays out of rendering; it runs again when the address changes
  // to another localpart. Without a localpart nothing is stored.
  useEffect(() => {
    if (localpart) rememberPendingAdd(localpart);
  }, [localpart]);
  return (
    <AuthLayout testId="add-by-link-signed-out">
      <div className="grid justify-items-center gap-3 text-center">
        <span className="step-tile mb-1">
          <UserRoundPlus className="icon s24" aria-hidden />
        </span>
        <h2 className="type-title">{translate("contacts.addByLink.signedOut.title")}</h2>
        <p className="mb-3 text-dimmed">{translate("contacts.addByLink.signedOut.body")}</p>
        <Link to="/login" className="wide-button">
          {translate("contacts.addByLink.signedOut.signIn")}
        </Link>
        <Link to="/register" className="wide-button secondary">
          {translate("contacts.addByLink.signedOut.createAccount")}
        </Link>
      </div>
    </AuthLayout>
  );
}
