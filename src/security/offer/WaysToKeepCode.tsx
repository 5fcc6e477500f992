import type { ReactNode } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { translate } from "../../text/translate.ts";
import { canSaveCode } from "./keepCode.ts";
import type { CodeKeeping } from "./useCodeKeeping.ts";

interface WaysToKeepCodeProps {
  keeping: CodeKeeping;
  /** The user needs no other way any more. */
  done: boolean;
  /** Stands between the words and the buttons. */
  children?: ReactNode;
}

/** What the backup code is good for, the lesser ways to keep it, and how the last try went. */
export function WaysToKeepCode({ keeping, done, children }: WaysToKeepCodeProps) {
  const { note, failure, backedUp, keep } = keeping;
  return (
    <>
      <p>{translate(canSaveCode() ? "chats.backup.bodySave" : "chats.backup.bodyKeep")}</p>
      {children}
      {note && (
        <div role="status" className="mt-3 text-text">
          <p data-testid="text-backup-offer-note">{note}</p>
          {backedUp && <p data-testid="text-backed-up">{translate("chats.backup.backedUp")}</p>}
        </div>
      )}
      {!done && <OtherWays keep={keep} />}
      {failure && (
        <p role="alert" className="mt-2 text-danger" data-testid="text-backup-offer-failed">
          {failure}
        </p>
      )}
    </>
  );
}

function OtherWays({ keep }: Pick<CodeKeeping, "keep">) {
  return (
    <div className="-mx-3.5 mt-2 flex flex-wrap">
      <button
        type="button"
        className="text-button"
        onClick={() => void keep("copy")}
        data-testid="button-backup-offer-copy"
      >
        {translate("chats.backup.copyCode")}
      </button>
      {canSaveCode() && (
        <button
          type="button"
          className="text-button"
          onClick={() => void keep("download")}
          data-testid="button-backup-offer-file"
        >
          {translate("chats.backup.download")}
        </button>
      )}
    </div>
  );
}

/** The best way to keep the backup code that this device has. */
export function KeepCodeButton({ keeping: { keep } }: { keeping: CodeKeeping }) {
  const way = canSaveCode() ? "save" : "download";
  return (
    <ActionButton tone="primary" onClick={() => void keep(way)} data-testid={`button-backup-offer-${way}`}>
      {translate(way === "save" ? "chats.save" : "chats.backup.download")}
    </ActionButton>
  );
}
