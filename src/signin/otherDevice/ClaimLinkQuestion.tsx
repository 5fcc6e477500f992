import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { useHasBeenReadInFront } from "../../app/waiting/useHasBeenRead.ts";
import { translate } from "../../text/translate.ts";
import { AuthTitle } from "../frame/AuthTitle.tsx";

interface ClaimLinkQuestionProps {
  busy: boolean;
  onContinue: () => void;
}

/**
 * Stands before a code that came by a link. Its offer can be a stranger's, who would read all that is written in their
 * account.
 */
export function ClaimLinkQuestion({ busy, onContinue }: ClaimLinkQuestionProps) {
  const hasBeenRead = useHasBeenReadInFront();
  return (
    <>
      <AuthTitle title={translate("auth.other.linkTitle")} subtitle={translate("auth.other.linkHint")} />
      <AuthButton
        busy={busy}
        aria-disabled={!hasBeenRead}
        onClick={() => hasBeenRead && onContinue()}
        data-testid="button-continue-by-link"
      >
        {translate("auth.continue")}
      </AuthButton>
    </>
  );
}
