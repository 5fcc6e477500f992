import { Link } from "react-router";
import { leftLink } from "../../app/session/signIn/awaitedLink.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { RichText } from "../../text/RichText.tsx";

const FORMS = { signUp: "/register", newPassword: "/login/forgot" };

interface LeftLinkNoteProps {
  purpose: keyof typeof FORMS;
  onItsForm?: boolean;
  className?: string;
}

/** Says how to go on with what an earlier page was waiting for when the phone dropped it. */
export function LeftLinkNote({ purpose, onItsForm = false, className }: LeftLinkNoteProps) {
  const email = leftLink(purpose)?.email;
  if (!email) return null;
  const go = onItsForm ? <span /> : <Link to={FORMS[purpose]} />;
  return (
    <p
      role="status"
      className={classNames("mb-2 text-dimmed wrap-anywhere", className)}
      data-testid={`left-link-${purpose}`}
    >
      <RichText textKey="auth.checkEmail.goOn" tags={{ go }} values={{ email }} escapeValues />
    </p>
  );
}
