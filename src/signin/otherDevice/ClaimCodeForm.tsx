/*
 * Offers two ways to claim what a signed-in device shows: scanning its code, or typing it. The
 * scan button appears where canScanWithCamera finds a camera API and a coarse pointer, and it just
 * moves `signin` to the camera step, while the typed code goes to claimByCode. The last button
 * leads to the form that asks for a user name instead.
 */
import { QrCode } from "lucide-react";
import type { FormEvent } from "react";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { AuthField } from "../../app/ui/auth/AuthField.tsx";
import { translate } from "../../text/translate.ts";
import { AuthTitle } from "../frame/AuthTitle.tsx";
import { OrDivider } from "../frame/OrDivider.tsx";
import { canScanWithCamera } from "./scanCamera.ts";
import type { PhoneSignin } from "./usePhoneSignin.ts";

interface ClaimCodeFormProps {
  signin: PhoneSignin;
  /**
   * Kept as typed, so spaces or wide digits may be in it; claimByCode cleans it, and "123 456"
   * becomes 123456.
   */
  code: string;
  onChange: (code: string) => void;
}

/** Takes the code that the other device shows, typed or scanned. */
export function ClaimCodeForm({ signin, code, onChange }: ClaimCodeFormProps) {
  const { busy, error } = signin;

  function onSubmit(event: FormEvent) {
    event.preventDefault();
    // Nothing awaits this: a failure ends up in the error of `signin`, which comes back as the
    // field's note.
    void signin.claimByCode(code);
  }

  return (
    <>
      <AuthTitle title={translate("auth.login.withPhone")} subtitle={translate("auth.other.hint")} />
      {canScanWithCamera() && (
        <>
          <AuthButton disabled={busy} onClick={() => signin.show("camera")}>
            <QrCode className="icon" aria-hidden />
            {translate("auth.other.scan")}
          </AuthButton>
          <OrDivider />
        </>
      )}
      <form className="grid gap-3" onSubmit={onSubmit} noValidate>
        <AuthField
          id="code"
          label={translate("auth.other.codeLabel")}
          placeholder={translate("auth.other.codePlaceholder")}
          inputMode="numeric"
          autoComplete="one-time-code"
          disabled={busy}
          value={code}
          onChange={(event) => onChange(event.target.value)}
          note={error ? { tone: "error", text: error } : undefined}
          noteTestId="text-phone-signin-error"
          data-testid="input-phone-signin-code"
        />
        <AuthButton type="submit" tone="secondary" busy={busy} data-testid="button-phone-signin-claim">
          {translate("auth.continue")}
        </AuthButton>
      </form>
      <button type="button" className="text-button" disabled={busy} onClick={() => signin.show("ask")}>
        {translate("auth.other.useUsername")}
      </button>
    </>
  );
}
