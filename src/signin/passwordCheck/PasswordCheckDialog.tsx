/*
 * Shows the password check that is pending in the store, and nothing while there is none. If
 * providerSessionOf finds a session in the request's auth data, ProviderCheck takes over;
 * otherwise a form asks for the password and sends it with submitPasswordCheck. Error and
 * cancelling go through the store: once no request is pending there, the form unmounts and its
 * typed password goes with it.
 */
import { CircleExclamationPoint, X } from "lucide-react";
import { type FormEvent, useEffect, useRef, useState } from "react";
import { providerSessionOf, submitPasswordCheck } from "../../app/session/passwordCheck/passwordCheck.ts";
import {
  cancelPasswordCheck,
  clearPasswordCheckError,
  usePasswordCheckStore,
} from "../../app/session/passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { translate } from "../../text/translate.ts";
import { ProviderCheck } from "./ProviderCheck.tsx";

/** Asks for the account's password when the server wants it for something protected. Shows itself then. */
export function PasswordCheckDialog() {
  const request = usePasswordCheckStore((state) => state.pendingRequest);
  if (!request) return null;
  const session = providerSessionOf(request.authData);
  return session ? <ProviderCheck userId={request.userId} session={session} /> : <PasswordForm />;
}

/**
 * The password lives in local state and is emptied after each try, refused or not; the error is
 * read from the store.
 */
function PasswordForm() {
  const [password, setPassword] = useState("");
  const [busy, setBusy] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const error = usePasswordCheckStore((state) => state.error);
  const inSetup = useSessionStore((state) => state.loginSetupActive);

  // A refused password is typed again.
  useEffect(() => {
    // Runs on opening and each time busy falls. It has to be an effect: a disabled field can't
    // take focus, and inside submit the render that enables it again is still to come.
    if (!busy) field.current?.focus();
  }, [busy]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // Guards the handler itself: an empty password, or a second submit during a running check,
    // does nothing.
    if (!password || busy) return;
    setBusy(true);
    // A failure for good has closed the dialog, and reached whoever waits for the answer.
    await submitPasswordCheck(password).catch(() => undefined);
    // React batches this with the next line, so the field comes back empty and enabled in one
    // render.
    setPassword("");
    setBusy(false);
  }

  const title = translate("widgets.uia.title");
  return (
    <Overlay
      open
      onClose={cancelPasswordCheck}
      title={title}
      variant="confirm"
      visibleTitle
      className={inSetup ? "dark" : undefined}
      washTestId="dialog-uia-overlay"
    >
      <form className="dialog" onSubmit={(event) => void submit(event)} data-testid="dialog-uia-password">
        <IconButton
          icon={X}
          label={translate("widgets.uia.close")}
          className="float-right -mt-2 -mr-2"
          onClick={cancelPasswordCheck}
        />
        <OverlayTitle>{title}</OverlayTitle>
        <p className="words">{translate("widgets.uia.body")}</p>
        <div className="field mt-4">
          <label htmlFor="uia-password">{translate("widgets.uia.password")}</label>
          <div className="box">
            <input
              id="uia-password"
              type="password"
              ref={field}
              required
              autoComplete="current-password"
              placeholder={translate("widgets.uia.placeholder")}
              aria-invalid={Boolean(error)}
              disabled={busy}
              value={password}
              onChange={(event) => {
                setPassword(event.target.value);
                // The old refusal doesn't fit the new text, so it goes at the first keystroke.
                // Emptying the field in submit doesn't pass through here, which keeps the refusal
                // readable until then.
                clearPasswordCheckError();
              }}
              data-testid="input-uia-password"
            />
          </div>
          {error && (
            <p role="alert" className="note error" data-testid="text-uia-error">
              <CircleExclamationPoint className="icon s14" aria-hidden />
              {error}
            </p>
          )}
        </div>
        <DialogActions>
          <ActionButton onClick={cancelPasswordCheck} data-testid="button-uia-cancel">
            {translate("widgets.uia.cancel")}
          </ActionButton>
          <ActionButton type="submit" tone="primary" busy={busy} disabled={!password} data-testid="button-uia-submit">
            {translate(busy ? "widgets.uia.submitting" : "widgets.uia.submit")}
          </ActionButton>
        </DialogActions>
      </form>
    </Overlay>
  );
}
