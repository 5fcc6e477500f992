/*
 * Shows a password form while the key request store holds a pending request and the session
 * store's cryptoModalOpen flag is off. The form keeps the typed text, the error and the busy flag
 * to itself and hands the text to answerKeyRequest, which either resolves the request or throws. A
 * failure ends up as text in the form, which then takes another try. Closing, by any of its
 * controls, cancels the request in the store.
 */
import { X } from "lucide-react";
import { type FormEvent, useEffect, useRef, useState } from "react";
import {
  cancelSecretStorageKeyRequest,
  type SecretStorageKeyRequest,
  useSecretStorageKeyStore,
} from "../app/client/keyRequestStore.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { ActionButton } from "../app/ui/ActionButton.tsx";
import { DialogActions } from "../app/ui/DialogActions.tsx";
import { IconButton } from "../app/ui/IconButton.tsx";
import { Overlay, OverlayTitle } from "../app/ui/Overlay.tsx";
import { translate } from "../text/translate.ts";
import { answerKeyRequest } from "./answerKeyRequest.ts";

/** Asks for the backup password when the crypto module needs a secret. Shows itself then. */
export function SecretStorageKeyPrompt() {
  const request = useSecretStorageKeyStore((state) => state.pendingRequest);
  const hidden = useSessionStore((state) => state.cryptoModalOpen);
  // The key gives each request a fresh form, so text or an error from one request never shows up
  // in the next. Hiding the prompt unmounts the form too: the request stays in the store, but what
  // was typed is lost.
  return request && !hidden && <KeyForm key={request.id} request={request} />;
}

function KeyForm({ request }: { request: SecretStorageKeyRequest }) {
  const [text, setText] = useState("");
  const [error, setError] = useState("");
  const [busy, setBusy] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const inSetup = useSessionStore((state) => state.loginSetupActive);

  useEffect(() => {
    // Runs on opening and again after a failed try. The input is disabled while busy, and a
    // disabled input can't hold the focus.
    if (!busy) field.current?.focus();
  }, [busy]);

  function close(): void {
    // While a key is being derived, closing does nothing, or the request could be cancelled and
    // then still be answered.
    if (!busy) cancelSecretStorageKeyRequest();
  }

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // Trimming only serves this check. The text goes on as typed, because spaces at its ends may
    // belong to the password.
    if (!text.trim()) {
      setError(translate("widgets.passphrase.empty"));
      return;
    }
    setBusy(true);
    setError("");
    try {
      await answerKeyRequest(request, text);
    } catch (failure) {
      console.error("[SecretStorageKeyPrompt] Error deriving key:", failure);
      setError(failure instanceof Error ? failure.message : translate("widgets.passphrase.deriveFailed"));
      // Only a failure ends the busy state. After a success the form stays locked for as long as
      // it is mounted, so the same request can't be answered twice.
      setBusy(false);
    }
  }

  const title = translate("widgets.passphrase.title");
  return (
    <Overlay open onClose={close} title={title} variant="confirm" visibleTitle className={inSetup ? "dark" : undefined}>
      <form className="dialog" onSubmit={(event) => void submit(event)} data-testid="dialog-secret-storage-key">
        <IconButton
          icon={X}
          label={translate("widgets.passphrase.close")}
          className="float-right -mt-2 -mr-2"
          disabled={busy}
          onClick={close}
          data-testid="button-close"
        />
        <OverlayTitle data-testid="text-prompt-title">{title}</OverlayTitle>
        <p className="words" data-testid="text-prompt-description">
          {translate("widgets.passphrase.body")}
        </p>
        {error && (
          <p role="alert" className="alert mt-4" data-testid="alert-error">
            {error}
          </p>
        )}
        <div className="field mt-4">
          <label htmlFor="passphrase">{translate("widgets.passphrase.label")}</label>
          <div className="box">
            <input
              id="passphrase"
              type="password"
              ref={field}
              autoComplete="off"
              placeholder={translate("widgets.passphrase.placeholder")}
              disabled={busy}
              value={text}
              onChange={(event) => setText(event.target.value)}
              data-testid="input-passphrase"
            />
          </div>
          <p className="note">{translate("widgets.passphrase.hint")}</p>
        </div>
        <DialogActions>
          <ActionButton disabled={busy} onClick={close} data-testid="button-cancel">
            {translate("widgets.passphrase.cancel")}
          </ActionButton>
          <ActionButton type="submit" tone="primary" busy={busy} disabled={!text.trim()} data-testid="button-submit">
            {translate(busy ? "widgets.passphrase.submitting" : "widgets.passphrase.submit")}
          </ActionButton>
        </DialogActions>
      </form>
    </Overlay>
  );
}
