import type { ReactNode } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { useHasBeenRead } from "../../app/waiting/useHasBeenRead.ts";
import { translate } from "../../text/translate.ts";
import type { UnsavedText } from "./useUnsavedText.ts";

interface SavedMeanwhileProps {
  draft: UnsavedText;
  /** The text is the address of one. */
  isPhoto?: boolean;
  /** The other text, where its page shows it as more than plain words. */
  children?: ReactNode;
}

/** Stands below a text that is being written, while another one waits to be seen. Until then the page must not save. */
export function SavedMeanwhile({ draft, isPhoto, children }: SavedMeanwhileProps) {
  const { other } = draft;
  if (other === undefined) return null;
  return (
    <OtherText key={other} draft={draft} isPhoto={isPhoto}>
      {(other && children) || (
        <p className="whitespace-pre-wrap">{other || translate("common.savedMeanwhile.empty")}</p>
      )}
    </OtherText>
  );
}

function OtherText({ draft, isPhoto = false, children }: SavedMeanwhileProps) {
  const hasBeenRead = useHasBeenRead();
  return (
    <div
      className="stacked rounded-card border border-warning-border bg-warning-tint p-3"
      role="status"
      data-testid="saved-meanwhile"
    >
      <p className="type-label">
        {translate(isPhoto ? "common.savedMeanwhile.photoNotice" : "common.savedMeanwhile.notice")}
      </p>
      <div className="max-h-[40dvh] overflow-y-auto type-message wrap-anywhere">{children}</div>
      <DialogActions>
        <ActionButton disabled={!hasBeenRead} onClick={() => draft.write(undefined)}>
          {translate(isPhoto ? "common.savedMeanwhile.takePhoto" : "common.savedMeanwhile.take")}
        </ActionButton>
        <ActionButton disabled={!hasBeenRead} onClick={draft.keep}>
          {translate("common.savedMeanwhile.keep")}
        </ActionButton>
      </DialogActions>
    </div>
  );
}
