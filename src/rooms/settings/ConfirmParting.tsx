import { useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { translate } from "../../text/translate.ts";

interface ConfirmPartingProps {
  title: string;
  body: string;
  label: string;
  /** Of the last try, for a question that stays open after one. */
  failure?: string;
  /** Tells the user itself when it fails. */
  onConfirm(): Promise<void>;
  onClose(): void;
}

/** The question before somebody goes out of a room: the user, or a member whom they remove. */
export function ConfirmParting({ title, body, label, failure, onConfirm, onClose }: ConfirmPartingProps) {
  const [busy, setBusy] = useState(false);
  function confirm(): void {
    setBusy(true);
    void onConfirm().finally(() => setBusy(false));
  }
  const actions = (
    <>
      <ActionButton disabled={busy} onClick={onClose}>
        {translate("chats.cancel")}
      </ActionButton>
      <ActionButton tone="danger" busy={busy} onClick={confirm}>
        {label}
      </ActionButton>
    </>
  );
  return (
    <ConfirmDialog open onClose={() => busy || onClose()} title={title} actions={actions} className="wrap-anywhere">
      <div className="grid gap-3">
        {body}
        {failure && !busy && <AlertText>{failure}</AlertText>}
      </div>
    </ConfirmDialog>
  );
}
